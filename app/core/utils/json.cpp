/*
 * Turns JSON into Value trees and back. For reading, the library's parser reports events to a
 * Builder, which keeps a stack of the lists and maps still open and puts each new value into the
 * innermost. For writing, a visitor first rebuilds the tree in the library's own type, which is
 * then dumped. claimsOf cuts the payload out of a token and sends it through the same parser.
 */
#include "core/utils/json.h"

#include <glib.h>

#include <algorithm>
#include <nlohmann/json.hpp>

namespace app {
namespace {

using Json = nlohmann::json;

/// Builds a value from the parser's events.
class Builder : public nlohmann::json_sax<Json> {
 public:
  Value result;

  bool null() override { return add({}); }
  bool boolean(bool value) override { return add(value); }
  bool number_integer(number_integer_t value) override { return add(std::int64_t{value}); }
  bool number_unsigned(number_unsigned_t value) override {
    // 9223372036854775807 still fits and stays an integer; 9223372036854775808 becomes a double,
    // which may lose the last digits of such numbers.
    if (value > std::numeric_limits<std::int64_t>::max()) return add(static_cast<double>(value));
    return add(static_cast<std::int64_t>(value));
  }
  bool number_float(number_float_t value, const string_t&) override { return add(value); }
  bool string(string_t& value) override { return add(std::move(value)); }
  bool binary(binary_t&) override { return false; }

  bool start_object(std::size_t) override { return open(ValueMap{}); }
  bool key(string_t& name) override {
    key_ = std::move(name);
    return true;
  }
  bool end_object() override { return close(); }
  bool start_array(std::size_t) override { return open(ValueList{}); }
  bool end_array() override { return close(); }
  bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception&) override { return false; }

 private:
  Value& place(Value value) {
    if (open_.empty()) return result = std::move(value);
    if (auto* list = std::get_if<ValueList>(open_.back())) return list->emplace_back(std::move(value));
    // The name came with the key() event just before; it is moved out, as each value has its own.
    return std::get<ValueMap>(*open_.back())[std::move(key_)] = std::move(value);
  }
  bool add(Value value) {
    place(std::move(value));
    return true;
  }
  bool open(Value value) {
    open_.push_back(&place(std::move(value)));  // stays put until it is closed: only it can grow
    // False stops the parser: the 101st open level ends it, and parseJson drops what was built so
    // far.
    return open_.size() <= 100;
  }
  bool close() {
    open_.pop_back();
    return true;
  }

  std::vector<Value*> open_;
  std::string key_;
};

struct ToJson {
  Json operator()(std::monostate) const { return nullptr; }
  Json operator()(const ValueList& list) const {
    Json array = Json::array();
    for (const Value& item : list) array.push_back(std::visit(*this, item));
    return array;
  }
  Json operator()(const ValueMap& map) const {
    Json object = Json::object();
    for (const auto& [key, item] : map) object[key] = std::visit(*this, item);
    return object;
  }
  Json operator()(const auto& plain) const { return plain; }
};

}  // namespace

std::optional<Value> parseJson(std::string_view text) {
  Builder builder;
  if (!Json::sax_parse(text, &builder)) return std::nullopt;
  return std::move(builder.result);
}

bool isJson(std::string_view text) { return Json::accept(text); }

Value claimsOf(const std::string& token) {
  if (std::ranges::count(token, '.') != 2) return {};
  const auto first = token.find('.') + 1;
  std::string payload = token.substr(first, token.rfind('.') - first);
  std::ranges::replace(payload, '-', '+');
  std::ranges::replace(payload, '_', '/');
  // Tokens leave out the padding that the decoder needs: 10 characters become (10 + 3) / 4 * 4 =
  // 12 with two "=", while 8 stay 8.
  payload.resize((payload.size() + 3) / 4 * 4, '=');
  gsize size = 0;
  const std::unique_ptr<guchar, void (*)(void*)> bytes(g_base64_decode(payload.c_str(), &size), g_free);
  return parseJson({reinterpret_cast<const char*>(bytes.get()), size}).value_or(Value());
}

std::string toJsonText(const Value& value) {
  // Written on one line, with letters beyond ASCII left unescaped.
  return std::visit(ToJson{}, value).dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace app
