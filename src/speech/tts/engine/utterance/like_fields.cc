#include "speech/tts/engine/utterance/like_fields.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"

namespace speech::tts {
namespace {

using google::protobuf::EnumValueDescriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

// Copies a field's value, or value i of a repeated one.
bool CopyValue(const Message& source, const FieldDescriptor* from, int i, Message* target,
               const FieldDescriptor* to) {
  using R = Reflection;
  const R& reader = *source.GetReflection();
  const R& writer = *target->GetReflection();
  const bool repeated = from->is_repeated();
  const auto copy = [&](auto get, auto set, auto get_repeated, auto add) {
    if (repeated) {
      (writer.*add)(target, to, (reader.*get_repeated)(source, from, i));
    } else {
      (writer.*set)(target, to, (reader.*get)(source, from));
    }
    return true;
  };
  switch (from->cpp_type()) {
    case FieldDescriptor::CPPTYPE_BOOL:
      return copy(&R::GetBool, &R::SetBool, &R::GetRepeatedBool, &R::AddBool);
    case FieldDescriptor::CPPTYPE_INT32:
      return copy(&R::GetInt32, &R::SetInt32, &R::GetRepeatedInt32, &R::AddInt32);
    case FieldDescriptor::CPPTYPE_INT64:
      return copy(&R::GetInt64, &R::SetInt64, &R::GetRepeatedInt64, &R::AddInt64);
    case FieldDescriptor::CPPTYPE_UINT32:
      return copy(&R::GetUInt32, &R::SetUInt32, &R::GetRepeatedUInt32, &R::AddUInt32);
    case FieldDescriptor::CPPTYPE_UINT64:
      return copy(&R::GetUInt64, &R::SetUInt64, &R::GetRepeatedUInt64, &R::AddUInt64);
    case FieldDescriptor::CPPTYPE_FLOAT:
      return copy(&R::GetFloat, &R::SetFloat, &R::GetRepeatedFloat, &R::AddFloat);
    case FieldDescriptor::CPPTYPE_DOUBLE:
      return copy(&R::GetDouble, &R::SetDouble, &R::GetRepeatedDouble, &R::AddDouble);
    case FieldDescriptor::CPPTYPE_STRING:
      return copy(&R::GetString, &R::SetString, &R::GetRepeatedString, &R::AddString);
    case FieldDescriptor::CPPTYPE_ENUM: {
      const EnumValueDescriptor* value =
          repeated ? reader.GetRepeatedEnum(source, from, i) : reader.GetEnum(source, from);
      const EnumValueDescriptor* like = to->enum_type()->FindValueByName(value->name());
      if (like == nullptr) return false;
      repeated ? writer.AddEnum(target, to, like) : writer.SetEnum(target, to, like);
      return true;
    }
    case FieldDescriptor::CPPTYPE_MESSAGE: {
      const Message& value =
          repeated ? reader.GetRepeatedMessage(source, from, i) : reader.GetMessage(source, from);
      Message* like = repeated ? writer.AddMessage(target, to) : writer.MutableMessage(target, to);
      if (value.GetDescriptor() != like->GetDescriptor()) return CopyLikeFields(value, {}, like);
      like->CopyFrom(value);
      return true;
    }
  }
  return false;
}

}  // namespace

bool CopyLikeField(const Message& source, const FieldDescriptor* from, Message* target) {
  const FieldDescriptor* to = target->GetDescriptor()->FindFieldByName(from->name());
  if (to == nullptr || from->is_extension() || to->cpp_type() != from->cpp_type() ||
      to->is_repeated() != from->is_repeated()) {
    return false;
  }
  const int size = from->is_repeated() ? source.GetReflection()->FieldSize(source, from) : 1;
  for (int i = 0; i < size; ++i) {
    if (!CopyValue(source, from, i, target, to)) return false;
  }
  return true;
}

bool CopyLikeFields(const Message& source, const std::vector<std::string>& others,
                    Message* target) {
  std::vector<const FieldDescriptor*> fields;
  source.GetReflection()->ListFields(source, &fields);
  for (const FieldDescriptor* field : fields) {
    if (std::find(others.begin(), others.end(), field->name()) != others.end()) continue;
    if (!CopyLikeField(source, field, target)) {
      LOG(ERROR) << target->GetTypeName() << " can't hold " << field->full_name();
      return false;
    }
  }
  return true;
}

}  // namespace speech::tts
