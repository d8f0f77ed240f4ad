#include "toolkit/channel/value.h"

#include <utility>

namespace app {

Value::Value() = default;
Value::Value(bool value) : variant(value) {}
Value::Value(int value) : variant(std::int64_t{value}) {}
Value::Value(std::int64_t value) : variant(value) {}
Value::Value(double value) : variant(value) {}
Value::Value(const char* value) : variant(std::string(value)) {}
Value::Value(std::string value) : variant(std::move(value)) {}
Value::Value(Bytes value) : variant(std::move(value)) {}
Value::Value(ValueList value) : variant(std::move(value)) {}
Value::Value(ValueMap value) : variant(std::move(value)) {}
Value::Value(const Value& other) = default;
Value::Value(Value&& other) noexcept = default;
Value& Value::operator=(const Value& other) = default;
Value& Value::operator=(Value&& other) noexcept = default;
Value::~Value() = default;

bool Value::operator==(const Value& other) const {
  return static_cast<const variant&>(*this) == static_cast<const variant&>(other);
}

}  // namespace app
