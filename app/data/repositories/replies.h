// What repositories and data sources make of a reply: the records in it, or a failure in words that
// the user understands.
#pragma once

#include "data/records/record.h"

namespace app {

/// The record in a reply, under its own name, under "data" or as the whole.
template <class Record>
Result<Record> recordIn(const Result<Value>& reply, const char* name) {
  return andThen(reply, [=](const Value& body) { return Record::fromJson(unwrapped(body, name)); });
}

/// The records in a reply, under their own name or under "data"; none if there is no such list.
template <class Record>
Result<std::vector<Record>> recordsIn(const Result<Value>& reply, const char* name) {
  return andThen(reply, [=](const Value& body) {
    const Value* list = body.at(name);
    return recordsFromJson<Record>(list && list->as<ValueList>() ? list : body.at("data"));
  });
}

Result<std::string> textIn(const Result<Value>& reply, const char* name,
                           const char* otherwise = "");

struct RefusalTexts {
  const char* failed;                ///< "Failed to start meeting"
  const char* unexpected = nullptr;  ///< "starting meeting", for a reply that makes no sense
  const char* invalid = "Invalid request. Please check your input.";
  const char* forbidden = "You do not have permission to perform this action.";
  const char* conflict = "A conflict occurred. The meeting may have been modified.";
  const char* rejected = "Validation failed. Please check your input.";
};

/// What the service says, or else a text for the status. A reached limit of the plan gets the code
/// "plan_limit": see PlanLimitRefusal::from().
ApiException worded(ApiException failure, const RefusalTexts& texts);

template <class T>
Result<T> worded(Result<T> result, const RefusalTexts& texts) {
  if (!result) return std::unexpected(worded(std::move(result.error()), texts));
  return result;
}

}  // namespace app
