#include "speech/velko/engine/hmm/pdf_pools/pdf_pool.h"

#include <utility>

namespace speech::velko::hmm {

void PdfPool::CopyFrom(const PdfPool& source) {
  dimension_ = source.dimension_;
  starts_ = source.starts_;
  voiced_weights_ = source.voiced_weights_;
  std::vector<OneDimPdf> elements(num_all_pdfs() * dimension_);
  for (size_t i = 0; i < elements.size(); ++i) elements[i] = source.GetElement(i);
  SetElements(std::move(elements));
}

void PdfPool::GetPdf(size_t state, size_t index, std::vector<OneDimPdf>* pdf) const {
  const size_t first = (starts_[state] + index) * dimension_;
  pdf->resize(dimension_);
  for (size_t d = 0; d < dimension_; ++d) (*pdf)[d] = GetElement(first + d);
}

void PdfPool::SetCounts(const std::vector<uint32_t>& num_pdfs) {
  starts_ = {0};
  for (const uint32_t count : num_pdfs) starts_.push_back(starts_.back() + count);
}

}  // namespace speech::velko::hmm
