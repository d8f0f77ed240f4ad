// A record is a struct that travels as JSON. It names its fields once; reading, writing, equality
// and the text form, with its secrets hidden, follow from that. See docs/records.md.
//
//   struct MeetingModel {
//     RECORD(MeetingModel);
//     FIELD(std::int64_t, id);                         // reading fails without it
//     FIELD(std::optional<std::string>, description);  // may be missing, and is then not written
//     FIELD(std::int64_t, maxParticipants, 100);       // 100 when missing
//     LENIENT_FIELD(std::optional<Time>, createdAt);   // missing also when it is no time
//     FIELD(std::vector<ParticipantResponse>, participants);  // empty when missing
//   };
//
// and DEFINE_RECORD(MeetingModel) in a source file that includes data/records/define_record.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/errors/api_exception.h"
#include "core/utils/server_time.h"

/// Stands first in a record.
#define RECORD(Name)                                         \
  static app::Result<Name> fromJson(const app::Value& json); \
  app::Value toJson() const;                                 \
  std::string toString() const;                              \
  bool operator==(const Name&) const = default;              \
  using Self = Name;                                         \
  static constexpr int kFirstLine = __LINE__;                \
  static void describe(const void*, const void*) {}

/// One field, on a line of its own, below RECORD.
#define FIELD(type, name, ...) RECORD_FIELD(false, type, name, __VA_ARGS__)
#define LENIENT_FIELD(type, name, ...) RECORD_FIELD(true, type, name, __VA_ARGS__)

#define RECORD_FIELD(lenient, type, name, ...)                                     \
  static_assert(__LINE__ < kFirstLine + app::kLinesOfRecord,                       \
                "too far below RECORD to be read or written: see kLinesOfRecord"); \
  template <class Fields>                                                          \
  static void describe(app::RecordLine<__LINE__>*, Fields* fields) {               \
    fields->add(#name, &Self::name, sizeof("" #__VA_ARGS__) > 1, lenient);         \
  }                                                                                \
  type name = type(__VA_ARGS__)

/// An enumeration whose members travel as UPPER_SNAKE_CASE: WIRE_ENUM(Status, notYet, ended);
#define WIRE_ENUM(Name, ...)                                  \
  enum class Name { __VA_ARGS__ };                            \
  inline const std::vector<std::string>& wireNames(Name) {    \
    static const auto names = app::wireNamesOf(#__VA_ARGS__); \
    return names;                                             \
  }                                                           \
  inline const std::string& toString(Name member) { return wireNames(member)[static_cast<int>(member)]; }

namespace app {

/// How far below RECORD fields are looked for. The longest record takes half of that.
constexpr int kLinesOfRecord = 150;

/// Tells the fields of a record apart.
template <int line>
struct RecordLine;

std::vector<std::string> wireNamesOf(std::string_view members);

/// The failure for a reply that makes no sense.
ApiException unreadable();

/// The object in a reply: under its own name, under "data", or the reply itself.
const Value& unwrapped(const Value& reply, const char* name);

/// The records of a list: none if it is missing or no list at all. One unreadable record fails the whole list.
template <class Record>
Result<std::vector<Record>> recordsFromJson(const Value* list) {
  std::vector<Record> records;
  const auto* items = list ? list->as<ValueList>() : nullptr;
  if (!items) return records;
  records.reserve(items->size());
  for (const Value& item : *items) {
    auto record = Record::fromJson(item);
    if (!record) return std::unexpected(std::move(record.error()));
    records.push_back(std::move(*record));
  }
  return records;
}

}  // namespace app
