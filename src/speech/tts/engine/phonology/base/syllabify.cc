#include "speech/tts/engine/phonology/base/syllabify.h"

namespace speech::tts {

bool Syllabify::Run(const std::vector<std::string>& phones, bool allow_foreign,
                    LexicalPronunciation* pronunciation) const {
  const auto slice = [&phones](size_t begin, size_t end) {
    return std::vector<std::string>(phones.begin() + begin, phones.begin() + end);
  };
  size_t end = phones.size();  // of the phones that are in no syllable yet
  do {
    size_t coda = end;
    while (coda > 0 && !IsVowel(phones[coda - 1])) --coda;
    LexicalSyllable* syllable = pronunciation->add_syllable_to_front();
    syllable->set_coda(slice(coda, end));
    if (coda == 0) return false;

    const size_t nucleus = coda - 1;
    std::string vowel = phones[nucleus];
    int stress;
    StripStress(&vowel, &stress);
    syllable->set_vowel(vowel);
    syllable->set_stress(stress);
    end = OnsetStart(phones, nucleus, allow_foreign);
    syllable->set_onset(slice(end, nucleus));
  } while (end > 0);
  return true;
}

size_t Syllabify::OnsetStart(const std::vector<std::string>& phones, size_t nucleus,
                             bool allow_foreign) const {
  size_t start = nucleus;
  std::vector<std::string> cluster;
  for (size_t i = nucleus; i > 0 && !IsVowel(phones[i - 1]); --i) {
    cluster.insert(cluster.begin(), StripStress(phones[i - 1]));
    if (LegalOnset(cluster, allow_foreign)) start = i - 1;
  }
  return start;
}

std::vector<std::string> Syllabify::Legalize(const std::vector<std::string>& phones,
                                             bool allow_foreign) const {
  std::vector<std::string> legal = phones;
  // From the last phone to the first, the consonants between the phone and the next vowel, or
  // those of them that belong to the coda.
  std::vector<std::string> cluster;
  bool in_onset = false;
  for (size_t i = legal.size(); i-- > 0;) {
    const std::string phone = StripStress(legal[i]);
    if (vowel(phone)) {
      cluster.clear();
      in_onset = true;
      continue;
    }
    cluster.insert(cluster.begin(), phone);
    if (in_onset) {
      if (static_cast<int>(cluster.size()) <= definitions().max_onset_order() &&
          LegalOnset(cluster, allow_foreign)) {
        continue;
      }
      cluster = {phone};
      in_onset = false;
    }
    if (static_cast<int>(cluster.size()) <= definitions().max_coda_order() &&
        LegalCoda(cluster, allow_foreign)) {
      continue;
    }
    legal.insert(legal.begin() + i + 1, legalizing_vowel());
    cluster = {phone};
    in_onset = true;
  }
  if (!in_onset) legal.insert(legal.begin(), legalizing_vowel());
  return legal;
}

}  // namespace speech::tts
