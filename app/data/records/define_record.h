// For the source files of records: how each type of field is read and written.
#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstddef>
#include <limits>
#include <map>
#include <type_traits>
#include <utility>

#include "data/records/record.h"

#define DEFINE_RECORD(Name)                                                                               \
  app::Result<Name> Name::fromJson(const app::Value& json) { return app::readRecord<Name>(#Name, json); } \
  app::Value Name::toJson() const { return app::fieldsOf<Name>().write(this); }                           \
  std::string Name::toString() const { return app::fieldsOf<Name>().text(#Name, this); }

namespace app {

struct Reading {
  bool lenient;          ///< whether it is a LENIENT_FIELD
  std::string& problem;  ///< set where something inside the value is wrong: "userId is missing"
};

/// How fields of one type are read from JSON and written to it: `bool read(from, to, reading)` and `Value write(from)`.
/// read() gives false, and leaves `to` as it was, if `from` is no value of this type. A LENIENT_FIELD then counts as
/// missing; with any other FIELD, the whole record can't be read. write() gives null for a field that is to be left
/// out.
template <class T>
struct Codec;

/// The fields of one record, as a list to go through. The compiler would take long over code for each record.
class Fields {
 public:
  bool read(const Value& json, void* record, std::string& problem) const;
  Value write(const void* record) const;
  std::string text(const char* name, const void* record) const;

 protected:
  struct Field {
    const char* name;
    std::ptrdiff_t offset;
    bool required, lenient;
    bool (*read)(const Value& from, void* to, Reading reading);
    Value (*write)(const void* from);
  };
  void append(Field field);

 private:
  std::vector<Field> fields_;
};

/// Fields of these types may always be missing.
template <class T>
constexpr bool kMayBeMissing = false;
template <class T>
constexpr bool kMayBeMissing<std::optional<T>> = true;
template <class T>
constexpr bool kMayBeMissing<std::vector<T>> = true;
template <class T>
constexpr bool kMayBeMissing<std::map<std::string, T>> = true;

template <class T>
bool readField(const Value& from, void* to, Reading reading) {
  return Codec<T>::read(from, *static_cast<T*>(to), reading);
}
template <class T>
Value writeField(const void* from) {
  return Codec<T>::write(*static_cast<const T*>(from));
}

template <class Record>
class FieldsOf : public Fields {
 public:
  FieldsOf() {  // each line below RECORD may hold a field: see RECORD_FIELD
    [this]<int... line>(std::integer_sequence<int, line...>) {
      (Record::describe(static_cast<RecordLine<Record::kFirstLine + line>*>(nullptr), this), ...);
    }(std::make_integer_sequence<int, kLinesOfRecord>());
  }

  template <class T>
  void add(const char* name, T Record::* member, bool hasDefault, bool lenient) {
    append({name, offsetOf(member), !hasDefault && !kMayBeMissing<T>, lenient, readField<T>, writeField<T>});
  }

 private:
  template <class T>
  static std::ptrdiff_t offsetOf(T Record::* member) {
    static const Record sample{};
    return reinterpret_cast<const char*>(&(sample.*member)) - reinterpret_cast<const char*>(&sample);
  }
};

template <class Record>
const Fields& fieldsOf() {
  static const FieldsOf<Record> fields;
  return fields;
}

/// The failure for JSON that isn't such a record. The problem itself only goes to the log.
ApiException unreadableRecord(const std::string& problem);

template <class Record>
Result<Record> readRecord(const char* name, const Value& json) {
  Record record{};
  std::string problem;
  if (fieldsOf<Record>().read(json, &record, problem)) return record;
  return std::unexpected(unreadableRecord(std::string(name) + ": " + problem));
}

template <>
struct Codec<Value> {
  static bool read(const Value& from, Value& to, Reading) {
    to = from;
    return true;
  }
  static Value write(const Value& from) { return from; }
};

template <class T>
  requires std::same_as<T, std::string> || std::same_as<T, bool>
struct Codec<T> {
  static bool read(const Value& from, T& to, Reading) {
    const T* value = from.as<T>();
    if (value) to = *value;
    return value;
  }
  static Value write(const T& from) { return from; }
};

/// Any number; an integer drops what follows the point.
template <class T>
  requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>)
struct Codec<T> {
  static bool read(const Value& from, T& to, Reading) {
    const auto* whole = from.as<std::int64_t>();
    const auto* real = from.as<double>();
    if (!whole && !real) return false;
    if constexpr (std::integral<T>) {
      const double end = std::ldexp(1.0, std::numeric_limits<T>::digits), begin = std::signed_integral<T> ? -end : -1;
      if (whole ? !std::in_range<T>(*whole) : !(begin < *real && *real < end)) return false;
    }
    to = whole ? static_cast<T>(*whole) : static_cast<T>(*real);
    return true;
  }
  static Value write(T from) {
    using Number = std::conditional_t<std::integral<T>, std::int64_t, double>;
    return Number{from};
  }
};

template <>
struct Codec<Time> {
  static bool read(const Value& from, Time& to, Reading) {
    const auto* text = from.as<std::string>();
    constexpr std::size_t kDay = 10;  // "2026-12-24" is the first moment of that day
    const auto time = text ? parseServerTime(text->size() == kDay ? *text + "T00:00:00" : *text) : std::nullopt;
    if (time) to = *time;
    return time.has_value();
  }
  static Value write(Time from) { return toServerTime(from); }
};

template <class T>
  requires std::is_enum_v<T>
struct Codec<T> {
  static bool read(const Value& from, T& to, Reading) {
    const auto& names = wireNames(T());
    const auto* text = from.as<std::string>();
    const auto found = text ? std::ranges::find(names, *text) : names.end();
    if (found != names.end()) to = static_cast<T>(found - names.begin());
    return found != names.end();
  }
  static Value write(T from) { return toString(from); }
};

template <class T>
struct Codec<std::optional<T>> {
  static bool read(const Value& from, std::optional<T>& to, Reading reading) {
    T value{};
    if (!Codec<T>::read(from, value, reading)) return false;
    to = std::move(value);
    return true;
  }
  static Value write(const std::optional<T>& from) { return from ? Value(Codec<T>::write(*from)) : Value(); }
};

/// A lenient list or map leaves out elements of another kind.
template <class T>
struct Codec<std::vector<T>> {
  static bool read(const Value& from, std::vector<T>& to, Reading reading) {
    const auto* list = from.as<ValueList>();
    if (!list) return false;
    std::vector<T> items;
    for (const Value& item : *list) {
      T value{};
      if (Codec<T>::read(item, value, reading)) {
        items.push_back(std::move(value));
      } else if (!reading.lenient || !reading.problem.empty()) {
        return false;
      }
    }
    to = std::move(items);
    return true;
  }
  static Value write(const std::vector<T>& from) {
    ValueList list;
    for (const T& item : from) list.push_back(Codec<T>::write(item));
    return list;
  }
};

template <class T>
struct Codec<std::map<std::string, T>> {
  static bool read(const Value& from, std::map<std::string, T>& to, Reading reading) {
    const auto* map = from.as<ValueMap>();
    if (!map) return false;
    std::map<std::string, T> items;
    for (const auto& [key, item] : *map) {
      T value{};
      if (Codec<T>::read(item, value, reading)) {
        items[key] = std::move(value);
      } else if (!reading.lenient || !reading.problem.empty()) {
        return false;
      }
    }
    to = std::move(items);
    return true;
  }
  static Value write(const std::map<std::string, T>& from) {
    ValueMap map;
    for (const auto& [key, item] : from) map[key] = Codec<T>::write(item);
    return map;
  }
};

/// A record inside a record.
template <class T>
  requires requires { T::kFirstLine; }
struct Codec<T> {
  static bool read(const Value& from, T& to, Reading reading) {
    return from.as<ValueMap>() && fieldsOf<T>().read(from, &to, reading.problem);
  }
  static Value write(const T& from) { return from.toJson(); }
};

}  // namespace app
