// The stages that find out which words are meant, and give them their phonemes.

#include "speech/ardel3/core/object_registry.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/pipeline/textnorm/algorithm_stream.h"
#include "speech/tts/engine/textnorm/homograph_resolution/resolve_homographs_simple.h"
#include "speech/tts/engine/textnorm/homograph_resolution/resolve_token_homographs.h"
#include "speech/tts/engine/textnorm/pronounce/chinese_pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/compound_pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/japanese_pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/pronounce.h"
#include "speech/tts/engine/textnorm/pronounce/pronounce_grm.h"
#include "speech/tts/engine/textnorm/select_variants/select_variants.h"

namespace speech::tts {
namespace {

// Does without G2P if that is missing.
template <typename Algorithm>
class DefaultPronounceStream : public OwnAlgorithmStream<Algorithm, Phonology, Lexicon, G2pFst> {
  using Base = OwnAlgorithmStream<Algorithm, Phonology, Lexicon, G2pFst>;

  Res InitFromResources(const ResourceReferenceParams& refs) override {
    const G2pFst* g2p = nullptr;
    if (ReferencedResources(*this->resource_manager(), refs).Get(&g2p).ok()) {
      return Base::InitFromResources(refs);
    }
    LOG(WARNING) << "Language has no G2P models.";
    ResourceReferenceParams others = refs;
    others.clear_g2p_fst_ref();
    return Base::InitFromResources(others);
  }
};

using PronounceStream = DefaultPronounceStream<Pronounce>;
REGISTER_CLASS(PronounceStream);

using CompoundPronounceStream = DefaultPronounceStream<CompoundPronounce>;
REGISTER_CLASS(CompoundPronounceStream);

using ChinesePronounceStream =
    OwnAlgorithmStream<ChinesePronounce, Phonology, Lexicon, G2pFst, HomographMap>;
REGISTER_CLASS(ChinesePronounceStream);

using JapanesePronounceStream =
    AlgorithmStream<JapanesePronounce, &ResourceReferenceParams::japanese_pronounce_ref>;
REGISTER_CLASS(JapanesePronounceStream);

using PronounceGrmStream =
    AlgorithmStream<PronounceGrm, &ResourceReferenceParams::pronounce_grm_algo_ref>;
REGISTER_CLASS(PronounceGrmStream);

using ResolveTokenHomographsStream =
    AlgorithmStream<ResolveTokenHomographs,
                    &ResourceReferenceParams::resolve_token_homographs_algo_ref>;
REGISTER_CLASS(ResolveTokenHomographsStream);

using ResolveHomographsSimpleStream =
    AlgorithmStream<ResolveHomographsSimple,
                    &ResourceReferenceParams::resolve_homographs_simple_algo_ref>;
REGISTER_CLASS(ResolveHomographsSimpleStream);

using SelectVariantsStream =
    AlgorithmStream<SelectVariants, &ResourceReferenceParams::select_variants_algo_ref>;
REGISTER_CLASS(SelectVariantsStream);

}  // namespace
}  // namespace speech::tts
