#include "providers/room/reactions_provider.h"

#include "core/utils/json.h"
#include "core/utils/pattern.h"

namespace app {

constexpr const char* kTopic = "reaction";
constexpr int kMostOfOne = 20;  // at a time: more would only hide the stage

/// Whether the text is exactly one emoji, with whatever belongs to it: what others send is shown large on everybody's
/// screen.
static bool isEmoji(const std::string& text) {
  // A flag, a key's sign, or a picture: perhaps with a skin colour, tags, or joined with others. Turkey's small letter
  // for I is no i, so "ri" is written small.
  static const Pattern emoji(
      R"((*UTF)^(?:\p{ri}{2}|[0-9#*]\x{FE0F}?\x{20E3}|)"
      R"((?:\p{ExtPict}\x{FE0F}?\p{EMod}?[\x{E0020}-\x{E007F}]{0,8}(?:\x{200D}(?!$)|$)){1,6})$)");
  return emoji.isIn(text);
}

ReactionsNotifier::ReactionsNotifier(std::chrono::milliseconds life)
    : StateNotifier({}),
      life_(life),
      packets_(room_->onData(kTopic, [this](const media::DataPacket& packet) { receive(packet); })) {}

void ReactionsNotifier::send(const std::string& emoji) {
  const auto* self = room_->state().self();
  if (!self || !displayPrefsProvider()->state().showReactions) return;
  spawn(show(emoji, self->identity));
  room_->sendData(kTopic, toJsonText(ValueMap{{"t", std::string("rx")}, {"e", emoji}}), false);
}

const Reaction* ReactionsNotifier::latestOf(const std::string& identity) const {
  const auto found = std::ranges::find(state().rbegin(), state().rend(), identity, &Reaction::identity);
  return found == state().rend() ? nullptr : &*found;
}

void ReactionsNotifier::receive(const media::DataPacket& packet) {
  const Value reaction = parseJson(packet.data).value_or(Value());
  const auto* type = reaction.get<std::string>("t");
  const auto* emoji = reaction.get<std::string>("e");
  if (type && *type == "rx" && emoji && isEmoji(*emoji) && !packet.sender.empty()) spawn(show(*emoji, packet.sender));
}

Task<void> ReactionsNotifier::show(std::string emoji, std::string identity) {
  if (std::ranges::count(state(), identity, &Reaction::identity) >= kMostOfOne) co_return;
  const int id = ++last_;
  update([&](auto& now) { now.push_back({.id = id, .emoji = emoji, .identity = identity}); });
  co_await sleepFor(life_);
  update([&](auto& now) { std::erase_if(now, [&](const Reaction& old) { return old.id == id; }); });
}

}  // namespace app
