// Model: the labels and weights of trained taggers.
//
//   const auto model = CreateModelFromFileResource(std::move(file));
//   if (model == nullptr) ... getLastError() ...
//   const auto tagger = model->createTagger();
//
// Options are those of param.h.

#ifndef CRF_TTS_MODEL_H_
#define CRF_TTS_MODEL_H_

#include <cstddef>
#include <memory>
#include <string>

#include "crf_tts/feature_index.h"
#include "crf_tts/tagger.h"
#include "speech/tts/engine/file_resource.h"

namespace crf_tts {

class Param;

// Any number of threads may create taggers at the same time.
class Model {
 public:
  // Replace the model. On failure there is none, and what() or the log tells why.
  bool OpenFromFileResource(std::unique_ptr<speech::tts::FileResource> file);
  bool open(int argc, char** argv);
  bool open(const char* arg);
  bool open(const Param& param);
  // The bytes of the model's file come from the buffer, which must stay.
  bool openFromArray(int argc, char** argv, const char* buffer, size_t size);
  bool openFromArray(const char* arg, const char* buffer, size_t size);
  bool openFromArray(const Param& param, const char* buffer, size_t size);

  // All templates, each with a line ending; nothing without a model.
  std::string getTemplate() const;
  // Null without a model.
  std::unique_ptr<Tagger> createTagger() const;
  // Lets a tagger use this model. False if there is none.
  bool OpenTagger(Tagger* tagger) const;

  const std::string& what() const { return what_; }

 private:
  template <typename Read>
  bool Open(const Param& param, const Read& read);

  std::unique_ptr<speech::tts::FileResource> file_;
  std::unique_ptr<DecoderFeatureIndex> feature_index_;  // may read the file
  int nbest_ = 0;
  int vlevel_ = 0;
  std::string what_;
};

// Null on failure, which getLastError() then explains, unless the log does.
std::unique_ptr<Model> CreateModelFromFileResource(std::unique_ptr<speech::tts::FileResource> file);
std::unique_ptr<Model> createModel(int argc, char** argv);
std::unique_ptr<Model> createModel(const char* arg);
std::unique_ptr<Model> createModelFromArray(int argc, char** argv, const char* buffer, size_t size);
std::unique_ptr<Model> createModelFromArray(const char* arg, const char* buffer, size_t size);
// Taggers with a model of their own.
std::unique_ptr<Tagger> createTagger(int argc, char** argv);
std::unique_ptr<Tagger> createTagger(const char* arg);

// Why one of these functions failed last in this thread. Both are the same.
const char* getLastError();
const char* getTaggerError();

}  // namespace crf_tts

#endif  // CRF_TTS_MODEL_H_
