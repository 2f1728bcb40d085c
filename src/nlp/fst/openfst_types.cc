// The types of transducers that files can have. OpenFst registers its own, but from a static
// library the linker leaves that out.

#include "nlp/fst/openfst.h"

namespace fst {

REGISTER_FST(VectorFst, StdArc);
REGISTER_FST(ConstFst, StdArc);
REGISTER_FST(EditFst, StdArc);
REGISTER_FST(CompactStringFst, StdArc);
REGISTER_FST(CompactWeightedStringFst, StdArc);
REGISTER_FST(CompactAcceptorFst, StdArc);
REGISTER_FST(CompactUnweightedFst, StdArc);
REGISTER_FST(CompactUnweightedAcceptorFst, StdArc);

}  // namespace fst
