// Reads what is needed from the service's replies.
#pragma once

#include "data/records/record.h"

namespace app {

/// The reply, or a failure if it isn't an object: a network that wants people to sign in answers with a page of its
/// own.
const Result<Value>& objectIn(const Result<Value>& reply);

/// The record in a reply, under its own name, under "data" or as the whole.
template <class Record>
Result<Record> recordIn(const Result<Value>& reply, const char* name) {
  return andThen(objectIn(reply), [=](const Value& body) { return Record::fromJson(unwrapped(body, name)); });
}

/// The records in a reply, under their own name or under "data"; none if there is no such list.
template <class Record>
Result<std::vector<Record>> recordsIn(const Result<Value>& reply, const char* name) {
  return andThen(objectIn(reply), [=](const Value& body) {
    const Value* list = body.at(name);
    return recordsFromJson<Record>(list && list->as<ValueList>() ? list : body.at("data"));
  });
}

Result<std::string> textIn(const Result<Value>& reply, const char* name, const char* otherwise = "");

/// The result of removing something. If it was gone already, that counts as a success: the answer to an earlier request
/// may have been lost, or somebody else was quicker.
template <class T>
Result<> removed(const Result<T>& result) {
  const bool wasGone = !result && result.error().status == 404;
  return wasGone ? Result<>() : done(result);
}

}  // namespace app
