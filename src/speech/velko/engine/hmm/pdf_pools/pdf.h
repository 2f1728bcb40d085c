// The densities that HMM voices are made of.

#ifndef SPEECH_VELKO_ENGINE_HMM_PDF_POOLS_PDF_H_
#define SPEECH_VELKO_ENGINE_HMM_PDF_POOLS_PDF_H_

#include <vector>

namespace speech::velko {

// A normal distribution of one number.
struct OneDimPdf {
  float mean = 0.0f;
  float variance = 0.0f;
};

namespace hmm {

// Of log F0, for speech that has a pitch or, if it is not voiced, for speech that has none.
struct F0Pdf {
  std::vector<OneDimPdf> components;
  bool voiced = false;
  float voiced_weight = 0.0f;  // how likely it is to be voiced; 1 or 0 where a voice doesn't say
};

}  // namespace hmm
}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_HMM_PDF_POOLS_PDF_H_
