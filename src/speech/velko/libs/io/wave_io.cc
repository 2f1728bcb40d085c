#include "speech/velko/libs/io/wave_io.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/libs/io/codec_isac.h"
#include "speech/velko/libs/io/codec_riff.h"

namespace speech::velko {

using speech::tts::FileResource;

namespace {

std::unique_ptr<WaveCodec> CreateCodec(WaveCodingType type) {
  if (type >= kWavePcm16 && type <= kWaveUlaw8) return std::make_unique<WavRiffCodec>(type);
  if (type < kWaveIsac18 || type > kWaveIsac30) {
    LOG_ERROR("WaveIO:WaveIO: unknown coding type %d", type);
    return nullptr;
  }
  auto encoder = CreateIsacEncoder(IsacCodec::BitsPerSecond(type));
  auto decoder = CreateIsacDecoder();
  if (encoder == nullptr || decoder == nullptr) {
    LOG_ERROR("Error initializing iSAC API!");
    return nullptr;
  }
  return std::make_unique<IsacCodec>(type, std::move(encoder), std::move(decoder));
}

// Runs a read and returns to where the sound begins.
template <typename Read>
bool ReadAndReturn(FileResource* file, const Read& read) {
  const int64_t start = file->Tell();
  const bool is_read = read();
  if (file->Seek(FileResource::kSeekSet, start)) return is_read;
  LOG_ERROR("CodecApi::ReadAudioData: error seeking the beginning of the audio container");
  return false;
}

}  // namespace

bool WaveIO::Initialize(WaveCodingType type) {
  type_ = type;
  codec_ = CreateCodec(type);
  return codec_ != nullptr;
}

bool WaveIO::HasCodec(const char* operation) const {
  if (codec_ == nullptr) LOG_ERROR("WaveIO:%s: unknown coding type %d", operation, type_);
  return codec_ != nullptr;
}

bool WaveIO::Load(FileResource* file, std::vector<int16_t>* samples, int* sample_rate) {
  int num_samples;
  if (!ReadHeader(file, &num_samples, sample_rate)) return false;
  samples->clear();
  return num_samples == 0 || ReadAudioData(0, num_samples, samples, file);
}

bool WaveIO::Save(const std::vector<int16_t>& samples, int sample_rate, FileResource* file) {
  return WriteHeader(sample_rate, static_cast<int>(samples.size()), file) &&
         WriteAudioData(samples, file);
}

bool WaveIO::ReadHeader(FileResource* file, int* num_samples, int* sample_rate) {
  return HasCodec("ReadHeader") && codec_->ReadHeader(file, num_samples, sample_rate);
}

bool WaveIO::WriteHeader(int sample_rate, int num_samples, FileResource* file) {
  return HasCodec("WriteHeader") && codec_->WriteHeader(sample_rate, num_samples, file);
}

bool WaveIO::WriteAudioData(const std::vector<int16_t>& samples, FileResource* file) {
  return HasCodec("WriteAudioData") && codec_->WriteAudioData(samples, file);
}

bool WaveIO::UpdateHeaderWaveLength(FileResource* file, int num_samples) {
  return HasCodec("UpdateHeaderWaveLength") && codec_->UpdateHeaderWaveLength(file, num_samples);
}

bool WaveIO::ReadAudioData(int start, int count, std::vector<int16_t>* samples,
                           FileResource* file) {
  if (samples == nullptr) {
    Logger::Warn("CodecApi::ReadAudioData: empty pointer was given");
    return true;
  }
  return HasCodec("ReadAudioData") && start >= 0 &&
         ReadAndReturn(file, [&] { return codec_->ReadAudioData(start, count, samples, file); });
}

bool WaveIO::ReadAudioContainer(int size, std::vector<int16_t>* samples, FileResource* file) {
  return HasCodec("ReadAudioData") &&
         ReadAndReturn(file, [&] { return codec_->ReadAudioContainer(size, samples, file); });
}

}  // namespace speech::velko
