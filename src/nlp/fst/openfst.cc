#include "nlp/fst/openfst.h"

namespace {

// By default OpenFst ends the process at its first error, a damaged file included.
const bool g_errors_are_not_fatal = FLAGS_fst_error_fatal = false;

}  // namespace
