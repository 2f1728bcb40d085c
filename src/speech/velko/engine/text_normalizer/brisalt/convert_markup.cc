#include "speech/velko/engine/text_normalizer/brisalt/convert_markup.h"

#include <cstdint>
#include <string>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

// Older requests have fields that newer ones should do without.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"

namespace speech::velko::internal {
namespace {

using string_utils::ToString;

int ConvertMarkupStyle(const std::string& style) {
  if (style.size() >= 2) return string_utils::ToInt(style.substr(1));
  LOG_WARN("Failed to convert style [%s]", style.c_str());
  return 1;
}

template <typename Source, typename Target>
void ConvertStyle(const Source& source, Target* target) {
  if (source.has_style()) target->set_style(ConvertMarkupStyle(source.style()));
}

std::string ToDigits(const markup::LeadingZeroInt& number) {
  constexpr uint32_t kMaxZeros = 64;
  uint32_t zeros = number.zeros();
  if (zeros > kMaxZeros) {
    LOG_WARN("%u zeros before a number are cut to %u", zeros, kMaxZeros);
    zeros = kMaxZeros;
  }
  const bool only_zeros = number.number() == 0 && zeros > 0;
  return std::string(zeros, '0') + (only_zeros ? "" : ToString(number.number()));
}

// The digits on both sides of the point.
template <typename Source>
void ConvertDigits(const Source& source, tts::Decimal* target) {
  target->set_integer_part(ToString(source.number()));
  if (source.has_fraction()) target->set_fractional_part(source.fraction());
}

void Convert(const markup::Decimal& source, tts::Decimal* target) {
  ConvertDigits(source, target);
  if (source.has_negative()) target->set_negative(source.negative());
}

void Convert(const markup::Measure& source, tts::Measure* target) {
  ConvertDigits(source, target->mutable_decimal());
  target->set_units(source.units_prefix() + source.units());
  ConvertStyle(source, target);
}

void Convert(const markup::Fraction& source, tts::Fraction* target) {
  target->set_numerator(ToString(source.numerator()));
  target->set_denominator(ToString(source.denominator()));
}

void Convert(const markup::Money& source, tts::Money* target) {
  tts::Decimal* const amount = target->mutable_amount();
  if (source.has_major()) amount->set_integer_part(ToString(source.major()));
  amount->set_fractional_part(ToDigits(source.minor()));
  target->set_currency(string_utils::ToLower(source.currency()));
  ConvertStyle(source, target);
}

void Convert(const markup::Telephone& source, tts::Telephone* target) {
  if (source.has_country_code()) target->set_country_code(ToString(source.country_code()));
  for (const markup::LeadingZeroInt& part : source.part()) target->add_number_part(ToDigits(part));
  ConvertStyle(source, target);
}

void Convert(const markup::Date& source, tts::Date* target) {
  if (source.has_day()) target->set_day(ToString(source.day()));
  if (source.has_month()) target->set_month(ToString(static_cast<int>(source.month())));
  if (source.has_year()) target->set_year(ToString(source.year()));
  ConvertStyle(source, target);
}

void Convert(const markup::Time& source, tts::Time* target) {
  if (source.has_hours()) target->set_hours(source.hours());
  if (source.has_minutes()) target->set_minutes(source.minutes());
  if (source.has_seconds()) target->set_seconds(source.seconds());
  if (source.has_zone()) target->set_zone(source.zone());
  ConvertStyle(source, target);
}

void Convert(const markup::Say& source, tts::Say* target) {
  if (source.has_text()) target->set_text(source.text());
  if (source.has_digit()) target->set_digit(source.digit());
  if (source.has_words()) target->set_words(source.words());
  if (source.has_letters()) target->set_letters(source.letters());
  if (source.has_verbatim()) target->set_verbatim(source.verbatim());
  if (source.has_cardinal()) {
    target->mutable_cardinal()->set_integer(ToString(source.cardinal()));
  }
  if (source.has_ordinal()) target->mutable_ordinal()->set_integer(ToString(source.ordinal()));
  if (source.has_decimal()) {
    Convert(source.decimal(), target->mutable_decimal());
    ConvertStyle(source.decimal(), target->mutable_decimal());
  }
  if (source.has_measure()) {
    Convert(source.measure(), target->mutable_measure());
  } else if (source.has_percent()) {
    Convert(source.percent(), target->mutable_measure()->mutable_decimal());
    target->mutable_measure()->set_units("percent");
  }
  if (source.has_fraction()) Convert(source.fraction(), target->mutable_fraction());
  if (source.has_money()) Convert(source.money(), target->mutable_money());
  if (source.has_telephone()) Convert(source.telephone(), target->mutable_telephone());
  if (source.has_date()) Convert(source.date(), target->mutable_date());
  if (source.has_time()) Convert(source.time(), target->mutable_time());
  for (const markup::Word& word : source.wordsequence().word()) {
    tts::MarkupWord* const copy = target->add_word_sequence();
    copy->set_id(word.id());
    copy->set_variant(word.variant());
  }
  if (source.has_voicemod()) *target->mutable_voicemod() = source.voicemod();
  if (source.has_pause()) target->set_pause(source.pause());
}

void Convert(const markup::Style& source, tts::Style* target) {
  if (source.has_fraction()) target->set_fraction(ConvertMarkupStyle(source.fraction()));
  if (source.has_time()) target->set_time(ConvertMarkupStyle(source.time()));
  if (source.has_money()) target->set_money(ConvertMarkupStyle(source.money()));
  if (source.has_measure()) target->set_measure(ConvertMarkupStyle(source.measure()));
  if (source.has_telephone()) target->set_telephone(ConvertMarkupStyle(source.telephone()));
  if (source.has_date()) target->set_date(ConvertMarkupStyle(source.date()));
}

}  // namespace

void Velko1MarkupToTtsMarkup(const markup::Sentence& source, tts::Sentence* target) {
  for (const markup::Say& say : source.say()) Convert(say, target->add_say());
  if (source.has_style()) Convert(source.style(), target->mutable_style());
  target->mutable_entry()->MergeFrom(source.entry());
}

}  // namespace speech::velko::internal

#pragma GCC diagnostic pop
