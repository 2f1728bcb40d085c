#include "speech/tts/engine/phonology/lexicon/lexicon.h"

#include <utility>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/memory_file_resource.h"
#include "speech/tts/engine/phonology/lexicon/binary_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/compressed_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/lexicon_file.h"

namespace speech::tts {

bool Lexicon::ReadType(FileResource* file, Type* type) {
  std::string format;
  if (!internal::ReadLexiconHeader(file, &format)) return false;
  if (!format.empty() && format != "05" && format != "06") {
    LOG(ERROR) << "Lexicon cannot be parsed: Unsupported format: " << format;
    return false;
  }
  *type = format.empty() ? kFlexible : format == "05" ? kCompressed : kBinary;
  return true;
}

std::unique_ptr<Lexicon> Lexicon::Create(const Phonology& phonology,
                                         std::unique_ptr<FileResource> file) {
  Type type;
  if (!ReadType(file.get(), &type)) {
    LOG(ERROR) << "Failed to read lexicon type!";
    return nullptr;
  }
  std::unique_ptr<CompiledLexicon> lexicon;
  if (type == kCompressed) lexicon = std::make_unique<CompressedLexicon>(phonology);
  if (type == kBinary) lexicon = std::make_unique<BinaryLexicon>(phonology);
  if (lexicon == nullptr) {
    LOG(ERROR) << "Bad lexicon (bad type - invalid or obsolete)!";
    return nullptr;
  }
  if (!lexicon->Load(std::move(file))) {
    LOG(ERROR) << "Failed to load lexicon!";
    return nullptr;
  }
  return lexicon;
}

std::unique_ptr<Lexicon> Lexicon::Create(const Phonology& phonology, const std::string& path) {
  auto file = MmapFileResource::Open(path);
  if (file == nullptr) {
    LOG(ERROR) << "Failed to open lexicon file: " << path;
    return nullptr;
  }
  return Create(phonology, std::move(file));
}

}  // namespace speech::tts
