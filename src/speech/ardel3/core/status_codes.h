// The codes of the statuses (Res) that the pipeline framework and its stages return.

#ifndef SPEECH_ARDEL3_CORE_STATUS_CODES_H_
#define SPEECH_ARDEL3_CORE_STATUS_CODES_H_

#include <cstdint>

namespace ardel {

constexpr int32_t INITIALIZATION_ERROR = -73501;
constexpr int32_t FILE_READ_ERROR = -73502;
constexpr int32_t FILE_WRITE_ERROR = -73503;
constexpr int32_t BAD_PROTO_FILE = -73504;

constexpr int32_t CREATE_THREAD_FAILED = -73520;
constexpr int32_t JOIN_THREAD_FAILED = -73521;
constexpr int32_t THREADPOOL_SCHEDULE_FAILED = -73522;
constexpr int32_t THREADPOOL_ALREADY_SHUTDOWN = -73523;
constexpr int32_t INTERRUPTED = -73524;

constexpr int32_t END_OF_STREAM = -73530;  // the normal end of every stream
constexpr int32_t STREAM_BROKEN = -73531;
constexpr int32_t STREAM_INVALID_NUM_OBJECTS = -73532;
constexpr int32_t STREAM_INVALID_FRAME_INDEX = -73533;
constexpr int32_t STREAM_INVALID_FRAME_DIMENSION = -73534;
constexpr int32_t STREAM_VALUES_DONT_MATCH = -73535;
constexpr int32_t STREAM_OUT_OF_BOUND_FRAME = -73536;
constexpr int32_t STREAM_NOT_CONNECTABLE = -73537;
constexpr int32_t STREAM_NOT_FOUND = -73538;
constexpr int32_t DUPLICATE_STREAM = -73539;
constexpr int32_t BAD_STREAM_NAME = -73540;
constexpr int32_t UNEXPECTED_INPUT = -73541;
constexpr int32_t GENERIC_STREAM_FAILURE = -73542;
constexpr int32_t STREAM_CANCELED = -73543;

constexpr int32_t UNREGISTERED_CLASS = -73550;
constexpr int32_t INVALID_PARAMETER = -73551;
constexpr int32_t DUPLICATE_RESOURCE = -73552;
constexpr int32_t RESOURCE_NOT_DEFINED = -73553;
constexpr int32_t RESOURCE_TYPE_MISMATCH = -73554;
constexpr int32_t CLASS_TYPE_MISMATCH = -73555;

constexpr int32_t BAD_RECO_RESULT = -73560;
constexpr int32_t BAD_HYPOTHESIS0 = -73561;
constexpr int32_t BAD_ALTERNATES = -73562;
constexpr int32_t BAD_ALIGNMENTS = -73563;

constexpr int32_t LOGGING_DISABLED = -73570;

}  // namespace ardel

#endif  // SPEECH_ARDEL3_CORE_STATUS_CODES_H_
