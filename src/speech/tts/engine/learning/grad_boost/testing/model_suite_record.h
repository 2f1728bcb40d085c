// Classifiers for tests.

#ifndef SPEECH_TTS_ENGINE_LEARNING_GRAD_BOOST_TESTING_MODEL_SUITE_RECORD_H_
#define SPEECH_TTS_ENGINE_LEARNING_GRAD_BOOST_TESTING_MODEL_SUITE_RECORD_H_

#include <gtest/gtest.h>

#include <map>
#include <set>
#include <string>
#include <vector>

#include "speech/velko/engine/common/core/fixed_point_coder.h"
#include "speech/velko/engine/common/core/testing/built_dictionary.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::tts::grad_boost {

// Weights by labels, 0 for those that are missing. All must have a short binary form.
using TestWeights = std::map<std::string, double>;

struct TestModel {
  TestWeights biases;                          // for all labels
  std::map<std::string, TestWeights> weights;  // by features
  bool is_binary = false;                      // for two labels
};

// The record that ModelSuite loads.
inline std::string ModelSuiteRecord(const std::map<std::string, TestModel>& models) {
  const auto coded = [](const std::vector<double>& values) {
    velko::FixedPointCoderArray array;
    double rmse;
    EXPECT_TRUE(values.empty() || array.Compile(values, 1e-12, &rmse));
    return velko::SavedRecord(array);
  };

  std::set<std::string> all_features;
  for (const auto& [name, model] : models) {
    for (const auto& [feature, weights] : model.weights) all_features.insert(feature);
  }
  const velko::MarisaDictionary features = velko::BuiltDictionary(all_features);
  std::string record =
      velko::SavedRecord(features) + velko::Bytes<size_t>({models.size()}).substr(0, 4);
  for (const auto& [name, model] : models) {
    std::set<std::string> all_labels;
    for (const auto& [label, bias] : model.biases) all_labels.insert(label);
    const velko::MarisaDictionary labels = velko::BuiltDictionary(all_labels);
    const auto append = [&](TestWeights weights, std::vector<double>* columns) {
      std::vector<double> values;
      for (uint32_t id = 0; id < labels.NumKeys(); ++id)
        values.push_back(weights[velko::KeyOf(labels, id)]);
      if (model.is_binary) values = {values[1] - values[0]};
      columns->insert(columns->end(), values.begin(), values.end());
    };
    std::vector<double> biases, weights;
    append(model.biases, &biases);
    std::vector<uint32_t> rows;
    int num_rows = 0;
    for (uint32_t id = 0; id < features.NumKeys(); ++id) {
      const auto found = model.weights.find(velko::KeyOf(features, id));
      rows.push_back(found == model.weights.end() ? -1 : num_rows++);
      if (found != model.weights.end()) append(found->second, &weights);
    }
    velko::ShrunkArrayStorage shrunk_ids;
    shrunk_ids.Write(rows);
    record += velko::Bytes<size_t>({name.size()}).substr(0, 4) + name +
              velko::Bytes<int32_t>({static_cast<int32_t>(biases.size()), num_rows}) +
              velko::SavedRecord(labels) + coded(biases) + velko::SavedRecord(shrunk_ids) +
              coded(weights);
  }
  return record;
}

}  // namespace speech::tts::grad_boost

#endif  // SPEECH_TTS_ENGINE_LEARNING_GRAD_BOOST_TESTING_MODEL_SUITE_RECORD_H_
