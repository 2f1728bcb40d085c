// Compares the transforms with a textbook one: in place, radix 2, with roots computed on the fly.

#include <benchmark/benchmark.h>

#include <cmath>
#include <utility>
#include <vector>

#include "speech/velko/engine/dsp/core/fft.h"

namespace speech::velko::dsp {
namespace {

void TextbookFFT(std::vector<cmplx<float>>* data) {
  std::vector<cmplx<float>>& x = *data;
  const size_t n = x.size();
  for (size_t i = 1, j = 0; i < n; ++i) {
    size_t bit = n / 2;
    for (; (j & bit) != 0; bit /= 2) j ^= bit;
    j ^= bit;
    if (i < j) std::swap(x[i], x[j]);
  }
  for (size_t half = 1; half < n; half *= 2) {
    const float angle = static_cast<float>(-M_PI / half);
    const cmplx<float> step = {std::cos(angle), std::sin(angle)};
    for (size_t start = 0; start < n; start += 2 * half) {
      cmplx<float> root = {1, 0};
      for (size_t i = start; i < start + half; ++i, root = root * step) {
        const cmplx<float> a = x[i], b = root * x[i + half];
        x[i] = a + b;
        x[i + half] = a - b;
      }
    }
  }
}

// Transforms copies, as every call loses its input.
template <size_t n, typename Function>
void Run(benchmark::State& state, Function transform) {
  std::vector<cmplx<float>> input(n), data;
  for (size_t i = 0; i < n; ++i) input[i] = {std::sin(0.1f * i * i), std::cos(0.3f * i)};
  for (auto _ : state) {
    data = input;
    transform(&data);
    benchmark::ClobberMemory();
  }
}

template <size_t n>
void Textbook(benchmark::State& state) {
  Run<n>(state, TextbookFFT);
}
template <size_t n>
void Complex(benchmark::State& state) {
  std::vector<cmplx<float>> out(n);
  Run<n>(state, [&](auto* data) { FFT(data->data(), n, out.data()); });
}
template <size_t n>
void Real(benchmark::State& state) {
  std::vector<cmplx<float>> out(n);
  Run<n>(state, [&](auto* data) { RealFFT(&(*data)[0].re, n, out.data()); });
}

BENCHMARK_TEMPLATE(Textbook, 512)->Name("fft_512/baseline");
BENCHMARK_TEMPLATE(Complex, 512)->Name("fft_512/complex");
BENCHMARK_TEMPLATE(Real, 512)->Name("fft_512/real");
BENCHMARK_TEMPLATE(Textbook, 2048)->Name("fft_2048/baseline");
BENCHMARK_TEMPLATE(Complex, 2048)->Name("fft_2048/complex");
BENCHMARK_TEMPLATE(Real, 2048)->Name("fft_2048/real");

}  // namespace
}  // namespace speech::velko::dsp
