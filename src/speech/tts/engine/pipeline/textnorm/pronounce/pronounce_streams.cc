// The stages that find out which words are meant, and give them their phonemes.

#include <string>

#include "speech/ardel3/core/object_registry.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/pipeline/core/utterance_updating_stream.h"
#include "speech/tts/engine/pipeline/textnorm/grm_resource.h"
#include "speech/tts/engine/pipeline/textnorm/grm_stream.h"
#include "speech/tts/engine/textnorm/homograph_resolution/resolve_homographs_simple.h"
#include "speech/tts/engine/textnorm/homograph_resolution/resolve_token_homographs.h"
#include "speech/tts/engine/textnorm/pronounce/chinese_pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/compound_pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/pronounce_grm.h"
#include "speech/tts/engine/textnorm/select_variants/select_variants.h"

namespace speech::tts {
namespace {

template <typename Algorithm>
class DefaultPronounceStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    const Phonology* phonology = nullptr;
    const Lexicon* lexicon = nullptr;
    const G2pFst* g2p = nullptr;
    const Res status = ReferencedResources(*resource_manager(), refs).Get(&phonology, &lexicon);
    if (!status.ok()) return status;
    if (!refs.g2p_fst_ref().empty() && !resource_manager()->Get(refs.g2p_fst_ref(), &g2p).ok()) {
      LOG(WARNING) << "Language has no G2P models.";
    }
    algorithm_.InitPronounce(*phonology, *lexicon, g2p);
    return Res();
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    return algorithm_.Run(utterance, session_params().generate_diagnostics());
  }

  Algorithm algorithm_;
};

using PronounceStream = DefaultPronounceStream<Pronounce>;
REGISTER_CLASS(PronounceStream);

using CompoundPronounceStream = DefaultPronounceStream<CompoundPronounce>;
REGISTER_CLASS(CompoundPronounceStream);

class ChinesePronounceStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    const Phonology* phonology = nullptr;
    const Lexicon* lexicon = nullptr;
    const HomographMap* homographs = nullptr;
    const G2pFst* g2p = nullptr;
    Res status =
        ReferencedResources(*resource_manager(), refs).Get(&phonology, &lexicon, &homographs);
    if (status.ok() && !refs.g2p_fst_ref().empty()) {
      status = resource_manager()->Get(refs.g2p_fst_ref(), &g2p);
    }
    if (status.ok()) pronounce_.InitPronounce(*phonology, *lexicon, g2p, *homographs);
    return status;
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    return pronounce_.Run(utterance, session_params().generate_diagnostics());
  }

  ChinesePronounce pronounce_;
};
REGISTER_CLASS(ChinesePronounceStream);

using PronounceGrmStream =
    GrmStream<PronounceGrm, &ResourceReferenceParams::pronounce_grm_algo_ref>;
REGISTER_CLASS(PronounceGrmStream);

using ResolveTokenHomographsStream =
    GrmStream<ResolveTokenHomographs, &ResourceReferenceParams::resolve_token_homographs_algo_ref>;
REGISTER_CLASS(ResolveTokenHomographsStream);

// Runs an algorithm that never fails and notes nothing.
template <typename Algorithm, const std::string& (ResourceReferenceParams::*algo_ref)() const>
class AlgorithmStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    return resource_manager()->Get((refs.*algo_ref)(), &algorithm_);
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    algorithm_->Run(utterance);
    return true;
  }

  const Algorithm* algorithm_ = nullptr;
};

using ResolveHomographsSimpleStream =
    AlgorithmStream<ResolveHomographsSimple,
                    &ResourceReferenceParams::resolve_homographs_simple_algo_ref>;
REGISTER_CLASS(ResolveHomographsSimpleStream);

using SelectVariantsStream =
    AlgorithmStream<SelectVariants, &ResourceReferenceParams::select_variants_algo_ref>;
REGISTER_CLASS(SelectVariantsStream);

}  // namespace
}  // namespace speech::tts
