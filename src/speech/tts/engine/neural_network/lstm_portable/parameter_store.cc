#include "speech/tts/engine/neural_network/lstm_portable/parameter_store.h"

#include <sstream>
#include <utility>

#include "nlp/fst/openfst.h"
#include "speech/lstm/weight_matrix.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/neural_network.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

// An absent text leaves the table as it is.
bool ReadSymbolTable(bool has_text, const std::string& text, const char* name,
                     std::unique_ptr<const fst::SymbolTable>* table) {
  if (!has_text) return true;
  std::istringstream stream(text);
  table->reset(fst::SymbolTable::ReadText(stream, name));
  SOFT_CHECK_MSG(*table != nullptr, "Cannot read symbol table " << name);
  return true;
}

}  // namespace

Model::Model()
    : input_symbol_table_(new fst::SymbolTable),
      output_symbol_table_(new fst::SymbolTable),
      secondary_output_symbol_table_(new fst::SymbolTable) {}

Model::~Model() = default;

std::unique_ptr<Model> Model::Load(const SerializedModel& serialized) {
  std::unique_ptr<Model> model(new Model);
  if (!model->Read(serialized) || !NeuralNetwork::CompleteModel(model.get())) return nullptr;
  return model;
}

bool Model::Read(const SerializedModel& serialized) {
  architecture_spec_ = serialized.neural_network();
  if (!ReadSymbolTable(serialized.has_input_symbol_table(), serialized.input_symbol_table(),
                       "input.syms", &input_symbol_table_) ||
      !ReadSymbolTable(serialized.has_output_symbol_table(), serialized.output_symbol_table(),
                       "output.syms", &output_symbol_table_) ||
      !ReadSymbolTable(serialized.has_secondary_output_symbol_table(),
                       serialized.secondary_output_symbol_table(), "secondary_output.syms",
                       &secondary_output_symbol_table_)) {
    return false;
  }
  for (const WeightMatrix& stored : serialized.parameters().weight_matrix()) {
    SOFT_CHECK_MSG(nn::CompareColumns(stored) >= nn::Columns::kEqual, stored.name());
    MatrixXf matrix(stored.column_vector(0).value_size(), stored.column_vector_size());
    nn::CopyColumns(stored, matrix.data());
    AddParam(stored.name(), std::move(matrix));  // the first of two with one name counts
  }
  const MeanStdDev& input = serialized.input_mean_std_dev();
  input_means_.assign(input.mean().begin(), input.mean().end());
  input_std_devs_.assign(input.std_dev().begin(), input.std_dev().end());
  const MeanStdDev& output = serialized.output_mean_std_dev();
  output_means_.assign(output.mean().begin(), output.mean().end());
  output_std_devs_.assign(output.std_dev().begin(), output.std_dev().end());
  return true;
}

const MatrixXf& Model::param(const std::string& name) const { return FindOrDie(parameters_, name); }

bool Model::AddParam(const std::string& name, MatrixXf matrix) {
  return parameters_.emplace(name, std::move(matrix)).second;
}

}  // namespace lstm_portable
