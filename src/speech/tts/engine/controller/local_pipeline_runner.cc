#include "speech/tts/engine/controller/local_pipeline_runner.h"

#include "speech/ardel3/pipeline/pipeline_builder.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/controller/timestamp.h"

namespace speech::tts {

bool LocalPipelineRunner::Succeeded(const Res& status) {
  if (!status.ok()) LOG(ERROR) << "Ardel internal error: " << status;
  return status.ok();
}

bool LocalPipelineRunner::LoadResources(const ardel::PipelineDef& definition,
                                        const std::list<std::string>& data_dirs,
                                        std::unique_ptr<ardel::ResourceManager>* resources) {
  return Succeeded(ardel::PipelineBuilder::LoadResources(definition, data_dirs, resources));
}

bool LocalPipelineRunner::InitFromProto(const ardel::PipelineDef* definition,
                                        const ardel::ResourceManager* resources) {
  if (resources == nullptr) {
    LOG(ERROR) << "Resource manager is null.  Create a ResourceManager using LoadResources()";
    return false;
  }
  if (initialized()) {
    LOG(ERROR) << "Pipeline already initialized";
    return false;
  }
  definition_ = definition;
  resources_ = resources;
  ardel::Pipeline trial;
  if (Succeeded(LoadPipeline(SessionParams(), &trial))) return true;
  resources_ = nullptr;
  return false;
}

Res LocalPipelineRunner::LoadPipeline(const SessionParams& session_params,
                                      ardel::Pipeline* pipeline) const {
  ardel::Params params;
  SessionParams* const session = params.MutableExtension(SessionParams::id);
  *session = session_params;
  session->set_session_id(GetTimestamp());
  Res status = ardel::PipelineBuilder::BuildPipeline(pipeline, *definition_, params, *resources_,
                                                     std::make_shared<ardel::Logger>());
  if (status.ok()) status = ExtendPipeline(pipeline);
  if (status.ok()) VLOG(1) << "Pipeline loaded";
  return status;
}

}  // namespace speech::tts
