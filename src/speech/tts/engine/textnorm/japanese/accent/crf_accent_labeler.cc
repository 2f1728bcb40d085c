#include "speech/tts/engine/textnorm/japanese/accent/crf_accent_labeler.h"

#include <utility>

#include "speech/portable/compat/logging.h"

namespace speech::tts::japanese {

bool CRFAccentLabeler::SetUp(FeaturesSet features_set, std::unique_ptr<FileResource> file) {
  crf_model_ = crf_tts::CreateModelFromFileResource(std::move(file));
  SOFT_CHECK(crf_model_.get());
  if (features_set == kFeaturesFromUniDic) {
    features_ = std::make_unique<ALFeaturesFromUniDic>();
  } else {
    features_ = std::make_unique<ALFeaturesForTovu>();
  }
  SOFT_CHECK_CMP(features_->CreateTemplate(), crf_model_->getTemplate(), ==);
  return true;
}

bool CRFAccentLabeler::Run(const std::vector<ALFeaturesSeed>& seeds,
                           std::vector<std::string>* labels) const {
  const std::unique_ptr<crf_tts::Tagger> tagger = crf_model_->createTagger();
  for (const ALFeaturesSeed& seed : seeds) tagger->add(features_->ExtractFeatures(seed));
  if (tagger->size() != seeds.size()) {
    LOG(ERROR) << "Number of tokens are inconsistent (" << tagger->size() << " vs " << seeds.size()
               << ").";
    return false;
  }
  if (!tagger->parse()) {
    LOG(ERROR) << "Failed to run accent labeler.";
    return false;
  }
  labels->clear();
  for (size_t i = 0; i < tagger->size(); ++i) labels->push_back(tagger->y2(i));
  return true;
}

}  // namespace speech::tts::japanese
