/*
 * Reads, writes and prints records by walking a list of fields, each with its name, its offset in
 * the struct and the functions of its codec. The record is handled as untyped memory, so list and
 * pointer must belong to the same type. Helpers name the members of enumerations and find the
 * object inside a reply.
 */
#include <glib.h>

#include "core/utils/json.h"
#include "core/utils/redaction.h"
#include "data/records/define_record.h"
#include "l10n/texts.h"
#include "toolkit/name.h"

namespace app {

// "notYet, ended" gives NOT_YET and ENDED. A name's position serves as the member's value, so
// members must not be given values of their own.
std::vector<std::string> wireNamesOf(std::string_view members) {
  std::vector<std::string> names(1);
  for (const char c : members) {
    if (c == ',') {
      names.emplace_back();
    } else if (c >= 'A' && c <= 'Z') {
      names.back() += {'_', c};
    } else if (c != ' ') {
      names.back() += g_ascii_toupper(c);
    }
  }
  return names;
}

// The result can point into the reply, which must outlive it.
const Value& unwrapped(const Value& reply, const char* name) {
  for (const char* key : {name, "data"}) {
    const Value* inner = reply.at(key);
    if (inner && inner->as<ValueMap>()) return *inner;
  }
  return reply;
}

ApiException unreadable() { return {.message = texts.failure_unexpected, .code = "unreadable"}; }

ApiException unreadableRecord(const std::string& problem) {
  g_warning("Not readable as %s", problem.c_str());
  return unreadable();
}

/// What people and other things are called, whichever record says it: "lastName", "username", "title".
static bool isName(const std::string& field) {
  return field == "title" || field.ends_with("name") || field.ends_with("Name");
}

void Fields::append(Field field) { fields_.push_back(field); }

// Stops at the first problem, when earlier fields are already written, so a record that failed
// must not be used.
bool Fields::read(const Value& json, void* record, std::string& problem) const {
  for (const Field& field : fields_) {
    const Value* value = json.at(field.name);
    if (!value || value->isNull()) {
      if (!field.required) continue;
      problem = std::string(field.name) + " is missing";
      return false;
    }
    const auto* name = isName(field.name) ? value->as<std::string>() : nullptr;
    const Value plain = name ? Value(plainName(*name)) : Value();
    if (name && plain.as<std::string>()->empty() && !field.required) continue;  // as if there were none
    if (field.read(name ? plain : *value, static_cast<char*>(record) + field.offset, {field.lenient, problem}))
      continue;
    // Leniency forgives a value of the wrong kind, but not a problem found inside it, such as a
    // nested record without a required field.
    if (field.lenient && problem.empty()) continue;
    // Each level puts its name in front: "userId is missing" inside host becomes "host.userId is
    // missing".
    problem = field.name + (problem.empty() ? " is of another kind" : "." + problem);
    return false;
  }
  return true;
}

Value Fields::write(const void* record) const {
  ValueMap json;
  for (const Field& field : fields_) {
    Value value = field.write(static_cast<const char*>(record) + field.offset);
    if (!value.isNull()) json[field.name] = std::move(value);
  }
  return json;
}

std::string Fields::text(const char* name, const void* record) const {
  std::string text = name;
  const char* before = "(";
  for (const Field& field : fields_) {
    const Value value = redacted(field.write(static_cast<const char*>(record) + field.offset));
    const auto* plain = value.as<std::string>();
    text += before + std::string(field.name) + ": ";
    // redacted() got the value without the name of its field, so that name is checked here.
    text += isSecretKey(field.name) ? kRedacted : plain ? *plain : toJsonText(value);
    before = ", ";
  }
  return text + ")";
}

}  // namespace app
