// What passes between the host program and the application module: plain values, by name.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace app {

struct Value;
using ValueList = std::vector<Value>;
using ValueMap = std::map<std::string, Value>;
using Bytes = std::vector<std::uint8_t>;

/// Null, bool, integer, float, text, bytes, list or map. Made and copied in value.cpp: every file that
/// touches a value would otherwise compile all of that anew.
struct Value : std::variant<std::monostate, bool, std::int64_t, double, std::string, Bytes, ValueList, ValueMap> {
  Value();
  Value(bool value);
  Value(int value);
  Value(std::int64_t value);
  Value(double value);
  Value(const char* value);
  Value(std::string value);
  Value(Bytes value);
  Value(ValueList value);
  Value(ValueMap value);
  Value(const void*) = delete;  // would be taken for a bool
  Value(const Value& other);
  Value(Value&& other) noexcept;
  Value& operator=(const Value& other);
  Value& operator=(Value&& other) noexcept;
  ~Value();
  bool operator==(const Value& other) const;

  bool isNull() const { return index() == 0; }
  /// The value as T, or null if it is of another kind.
  template <class T>
  const T* as() const {
    return std::get_if<T>(this);
  }
  /// The entry of a map; null if this is no map or has no such key.
  const Value* at(const std::string& key) const {
    const auto* map = as<ValueMap>();
    const auto found = map ? map->find(key) : ValueMap::const_iterator();
    return map && found != map->end() ? &found->second : nullptr;
  }
  /// The entry of a map as T; null if it is missing or of another kind.
  template <class T>
  const T* get(const std::string& key) const {
    const Value* entry = at(key);
    return entry ? entry->as<T>() : nullptr;
  }
};

}  // namespace app
