// A value is coded as a signed integer of 8, 16 or 32 bits: a sign, m integer bits and n fraction
// bits. Code q means q / 2^n. The record:
//
//   4 bytes   m
//   4 bytes   n
//   4 bytes   the number of values
//   a bit-packed array (see shrunk_array_storage.h) of the codes, their bytes in reverse order

#include "speech/velko/engine/common/core/fixed_point_coder.h"

#include <algorithm>
#include <cmath>

#include "speech/portable/compat/logging.h"

namespace speech::velko {
namespace {

// A format of m + n + 1 bits.
struct QCoder {
  int m, n;

  int width() const { return m + n + 1; }
  int64_t Quantize(double value) const {
    const double limit = std::ldexp(1.0, m + n);
    const double rounded = std::round(std::ldexp(value, n));  // halves away from zero
    return static_cast<int64_t>(std::fmax(-limit, std::fmin(limit - 1, rounded)));
  }
  double Dequantize(int64_t code) const { return std::ldexp(static_cast<double>(code), -n); }

  // The stored form of a code, and back.
  uint64_t Store(int64_t code) const {
    return __builtin_bswap64(static_cast<uint64_t>(code) << (64 - width()));
  }
  int64_t Restore(uint64_t stored) const {
    return static_cast<int64_t>(__builtin_bswap64(stored)) >> (64 - width());
  }
};

// Gives the values as many integer bits as they need, and at least one.
QCoder DetermineParameters(const std::vector<double>& values, int width) {
  double largest = 0;
  for (const double value : values) largest = std::max(largest, std::fabs(value));
  int m = 1;
  while (std::ldexp(1.0, m) < largest) ++m;
  return {m, width - m - 1};
}

double RootMeanSquareError(const std::vector<double>& values, const QCoder& coder) {
  double sum = 0;
  for (const double value : values) {
    const double error = value - coder.Dequantize(coder.Quantize(value));
    sum += error * error;
  }
  return std::sqrt(sum / values.size());
}

}  // namespace

bool FixedPointCoderArray::Compile(const std::vector<double>& values, double epsilon,
                                   double* rmse) {
  *this = FixedPointCoderArray();
  if (values.empty()) {
    LOG(ERROR) << "Nothing to encode!";
    return false;
  }
  for (const int width : {8, 16, 32}) {
    const QCoder coder = DetermineParameters(values, width);
    if (coder.n < 3) {
      LOG(WARNING) << "We don't have enough bits left for the fractional part";
      continue;
    }
    const double error = RootMeanSquareError(values, coder);
    if (!(error < epsilon)) continue;

    VLOG(1) << "Choosing " << width << "-bit representation (rmse: " << error << ").";
    std::vector<uint32_t> codes;
    for (const double value : values) {
      codes.push_back(static_cast<uint32_t>(coder.Store(coder.Quantize(value))));
    }
    codes_.Write(codes);
    integer_bits_ = coder.m;
    fraction_bits_ = coder.n;
    count_ = static_cast<int32_t>(values.size());
    *rmse = error;
    return true;
  }
  LOG(ERROR) << "Neither encoding can satisfy epsilon of " << epsilon;
  return false;
}

bool FixedPointCoderArray::HasValidWidth() const {
  const int width = integer_bits_ + fraction_bits_ + 1;
  if (width == 8 || width == 16 || width == 32) return true;
  LOG(ERROR) << "Corrupt encoding size: " << width;
  return false;
}

bool FixedPointCoderArray::Decode(int index, float* value) const {
  if (!HasValidWidth()) return false;
  if (index < 0 || index >= count_) {
    LOG(ERROR) << "Failed to read val at index " << index;
    return false;
  }
  const QCoder coder = {integer_bits_, fraction_bits_};
  *value = static_cast<float>(coder.Dequantize(coder.Restore(codes_.Get(index))));
  return true;
}

bool FixedPointCoderArray::Decode(std::vector<float>* values) const {
  values->clear();
  if (count_ == 0) return true;
  if (!HasValidWidth()) return false;
  const QCoder coder = {integer_bits_, fraction_bits_};
  const double unit = coder.Dequantize(1);
  values->reserve(count_);
  for (int i = 0; i < count_; ++i) {
    values->push_back(static_cast<float>(unit * coder.Restore(codes_.Get(i))));
  }
  return true;
}

bool FixedPointCoderArray::Load(speech::tts::FileResource* file) {
  *this = FixedPointCoderArray();
  int32_t sizes[3];
  ShrunkArrayStorage codes;
  if (file->SafeRead(sizes, 3) != 3) return false;
  const auto [integer_bits, fraction_bits, count] = sizes;
  const auto is_width = [](int32_t bits) { return bits >= 0 && bits < 64; };
  if (!is_width(integer_bits) || !is_width(fraction_bits) || count < 0 ||
      !codes.Load(file, count)) {
    LOG(ERROR) << "Corrupt fixed-point array: " << count << " values of 1 + " << integer_bits
               << " + " << fraction_bits << " bits";
    return false;
  }
  integer_bits_ = integer_bits;
  fraction_bits_ = fraction_bits;
  count_ = count;
  codes_ = std::move(codes);
  return true;
}

bool FixedPointCoderArray::Save(speech::tts::FileResource* file) const {
  const int32_t sizes[] = {integer_bits_, fraction_bits_, count_};
  return file->write(sizes, sizeof(sizes[0]), 3) == 3 && codes_.Save(file);
}

}  // namespace speech::velko
