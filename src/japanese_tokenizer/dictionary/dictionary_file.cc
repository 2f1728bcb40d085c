#include "japanese_tokenizer/dictionary/dictionary_file.h"

namespace tovu::dictionary {

bool DictionaryFile::OpenFromImage(StringPiece image) {
  sections_.clear();
  return codec_->ReadSections(image, &sections_);
}

bool DictionaryFile::OpenFromFile(const std::string& name) {
  sections_.clear();
  file_ = speech::tts::MmapFileResource::Open(name);
  return file_ != nullptr && OpenFromImage({file_->BufferPtr(), size_t(file_->length())});
}

StringPiece DictionaryFile::GetSection(const std::string& name) const {
  const std::string stored_name = codec_->GetSectionName(name);
  for (const DictionaryFileSection& section : sections_) {
    if (section.name == stored_name) return section.data;
  }
  return {};
}

}  // namespace tovu::dictionary
