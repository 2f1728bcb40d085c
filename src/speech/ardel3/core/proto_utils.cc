#include "speech/ardel3/core/proto_utils.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/text_format.h>

#include <ostream>

#include "base/file.h"
#include "base/strings/split.h"
#include "speech/ardel3/core/status_codes.h"
#include "speech/portable/compat/logging.h"

namespace ardel {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::TextFormat;

Res ReadFile(const std::string& path, std::string* contents) {
  if (file::GetContents(path, contents, file::Defaults()).ok) return Res();
  return Res(FILE_READ_ERROR, "unable to read file '" + path + "'");
}

Res ParseError(const std::string& kind, const std::string& path, const Message& message) {
  return Res(BAD_PROTO_FILE, "unable to parse contents of " + kind + " '" + path +
                                 "': " + message.InitializationErrorString());
}

Res WriteFile(const std::string& path, const std::string& contents, const std::string& kind) {
  if (file::SetContents(path, contents, file::Defaults()).ok) return Res();
  return Res(FILE_WRITE_ERROR, "unable to write " + kind + " proto file: '" + path + "'");
}

// Fails unless the field is singular and set.
Res CheckIsSet(const Message& message, const FieldDescriptor* field) {
  if (field->is_repeated()) {
    return Res(INITIALIZATION_ERROR, "Repeated field " + field->name() + " canot be required");
  }
  if (!message.GetReflection()->HasField(message, field)) {
    return Res(INITIALIZATION_ERROR, "Required field " + field->name() + " is not set");
  }
  return Res();
}

// Checks the fields `names` of the message in the field `name`.
Res CheckSubMessage(const Message& message, const std::string& name, const std::string& names) {
  const FieldDescriptor* const field_desc = message.GetDescriptor()->FindFieldByName(name);
  CHECK(field_desc != NULL) << "No field " << name << " found";
  CHECK(field_desc->type() == FieldDescriptor::TYPE_MESSAGE)
      << "Field " << name << " is not a sub message";
  const Res status = CheckIsSet(message, field_desc);
  if (!status.ok()) return status;
  return CheckRequiredFieldsAreSet(message.GetReflection()->GetMessage(message, field_desc), names);
}

}  // namespace

Res ReadProtoFromFile(const std::string& path, Message* message) {
  std::string contents;
  const Res status = ReadFile(path, &contents);
  if (!status.ok()) return status;
  return message->ParseFromString(contents) ? Res() : ParseError("proto file", path, *message);
}

Res ReadProtoFromTextFile(const std::string& path, Message* message) {
  std::string contents;
  const Res status = ReadFile(path, &contents);
  if (!status.ok()) return status;
  return TextFormat::ParseFromString(contents, message)
             ? Res()
             : ParseError("ascii proto file", path, *message);
}

Res WriteProtoToFile(const std::string& path, const Message& message) {
  std::string contents;
  if (message.SerializePartialToString(&contents)) return WriteFile(path, contents, "binary");
  return Res(BAD_PROTO_FILE, "unable to format contents of binary proto file: '" + path + "'");
}

Res WriteProtoToTextFile(const std::string& path, const Message& message) {
  std::string contents;
  if (TextFormat::PrintToString(message, &contents)) return WriteFile(path, contents, "ascii");
  return Res(BAD_PROTO_FILE, "unable to format contents of ascii proto file '" + path + "'");
}

std::ostream& operator<<(std::ostream& out, const Message& message) {
  std::string text;
  TextFormat::PrintToString(message, &text);
  return out << text;
}

Res CheckMessageField(const Message& message, const std::string& name) {
  const FieldDescriptor* const field_desc = message.GetDescriptor()->FindFieldByName(name);
  CHECK(field_desc != NULL) << "Field " << name << " not found";
  const Res status = CheckIsSet(message, field_desc);
  if (!status.ok()) return status;
  std::string scratch;
  if (field_desc->cpp_type() == FieldDescriptor::CPPTYPE_STRING &&
      message.GetReflection()->GetStringReference(message, field_desc, &scratch).empty()) {
    return Res(INITIALIZATION_ERROR, "Required field " + name + " cannot be an empty string");
  }
  return Res();
}

Res CheckRequiredFieldsAreSet(const Message& message, const std::string& names) {
  const std::vector<std::string> list = strings::Split(names, ',', strings::SkipEmpty());
  return CheckRequiredFieldsAreSet(message, list);
}

Res CheckRequiredFieldsAreSet(const Message& message, const std::vector<std::string>& names) {
  for (const std::string& name : names) {
    const std::vector<StringPiece> path = strings::Split(name, '.', strings::SkipEmpty());
    const std::string first = path.empty() ? "" : path[0].ToString();
    const Res status = path.size() < 2 ? CheckMessageField(message, first)
                                       : CheckSubMessage(message, first,
                                                         name.substr(path[1].data() - name.data()));
    if (!status.ok()) return status;
  }
  return Res();
}

}  // namespace ardel
