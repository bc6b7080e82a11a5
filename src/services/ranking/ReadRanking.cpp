#include "services/ranking/ReadRanking.h"

#include <rankinglist.pb.h>

#include "engine/Utf8.h"

namespace Korvo {
using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::UnknownField;
using google::protobuf::UnknownFieldSet;

// The same message with texts that are UTF-8. Protocol Buffers would not read any of it for a single text that is not.
static std::string Repaired(const Descriptor& type, const std::string& bytes) {
  UnknownFieldSet fields;
  if (!fields.ParseFromString(bytes)) return bytes;  // nobody can read that
  for (int i = 0; i < fields.field_count(); ++i) {
    UnknownField& field = *fields.mutable_field(i);
    const FieldDescriptor* declared = type.FindFieldByNumber(field.number());
    if (!declared || field.type() != UnknownField::TYPE_LENGTH_DELIMITED) continue;
    std::string& value = *field.mutable_length_delimited();
    if (declared->type() == FieldDescriptor::TYPE_STRING) RepairUtf8(value);
    if (declared->message_type()) value = Repaired(*declared->message_type(), value);
  }
  std::string repaired;
  fields.SerializeToString(&repaired);
  return repaired;
}

KVRaninSDK::Rows ReadRanking(const std::string& bytes) {
  const google::protobuf::LogSilencer quiet;
  com::quillon::rankinglist::r::FetchRankingResp answer;
  if (!answer.ParseFromString(bytes) && !answer.ParseFromString(Repaired(*answer.descriptor(), bytes))) return {};
  std::vector<KVRankingInfo> rows;
  rows.reserve(static_cast<std::size_t>(answer.userinfos_size()));
  for (auto& row : *answer.mutable_userinfos())
    rows.push_back({.user_id = std::move(*row.mutable_user_id()),
                    .scores = {row.scores().begin(), row.scores().end()},
                    .extends_info = std::move(*row.mutable_extends_info())});
  return rows;
}
}  // namespace Korvo
