#include "ui/widgets/room/controls/react_button.h"

#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/reactions_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/room_sheet.h"

using namespace ui;

namespace app {

constexpr const char* kEmojis[] = {"😂", "❤️", "😍", "👏", "🔥", "😔", "🙂", "😜", "😢", "😩", "💜", "😐"};
constexpr int kInRow = 6;                  // as many as the card has room for
constexpr int kCardWidth = 268, kGap = 8;  // above the margin of the button, which is 4

ReactButton::ReactButton() {
  auto* button =
      new BarButton("react", {.icon = "mood", .name = texts.room_react}, [this] { return chooseReaction(root()); });
  setRoot(button->root());
}

/// Answers with an emoji, or with nothing in it for the hand.
static El choices(const Close<std::string>& close, bool isHandUp, bool isSheet) {
  const El all = column(isSheet ? 16 : 8, {text(texts.room_react, "react-title").centered()}).css("react-choices");
  if (displayPrefsProvider()->state().showReactions) {
    const El lines = column(isSheet ? 8 : 0).align(kCenter);
    El line = nullptr;
    for (int count = 0; const char* emoji : kEmojis) {
      if (count++ % kInRow == 0) lines.add(line = row(isSheet ? 12 : 0));
      line.add(button(emoji, "react-emoji", [=] { close(emoji); }));
    }
    all.add(lines);
  } else {
    all.add(paragraph(texts.room_reactionsOffHint, "react-title").centered());
  }
  if (!isSheet) all.add(divider());
  const char* name = isHandUp ? texts.room_lowerHand : texts.room_raiseHand;
  const El content = row(8, {icon(isHandUp ? "back_hand-fill" : "back_hand", 20), text(name)}).align(kCenter, kCenter);
  return all.add(
      pressable(content, name, "react-hand", [close] { close(""); }).css("framed", isSheet).id("raise-hand"));
}

static Task<std::optional<std::string>> askAbove(El opener, bool isHandUp) {
  const auto card = [=](const Close<std::string>& close) {
    return choices(close, isHandUp, false).css("menu dark room-menu").role(ATK_ROLE_MENU).label(texts.room_react);
  };
  const auto place = [opener](Size window, El card) -> Rect {
    const int width = widthForText(kCardWidth), height = measure(card, width).height;
    const Rect anchor = anchorRectOf(opener).value_or(Rect{window.width / 2, window.height - 84});
    const int left = anchor.x + (anchor.width - width) / 2;
    return {std::clamp(left, 8, std::max(window.width - width - 8, 8)), anchor.y - kGap - height, width, height};
  };
  co_return co_await ask<std::string>(opener, card, {.place = place, .barrier = "clear", .isAnchored = true});
}

Task<void> chooseReaction(El opener) {
  const bool isHandUp = localHandRaisedProvider()->state();
  const WidgetMark window(Layers::of(opener).root());  // the opener may go meanwhile
  const auto sheet = [=](const Close<std::string>& close) { return choices(close, isHandUp, true); };
  const auto chosen =
      isWideLayout() ? co_await askAbove(opener, isHandUp) : co_await showRoomSheet<std::string>(opener, sheet);
  if (!chosen) co_return;
  if (chosen->empty()) {
    if (!raiseHand(!isHandUp) && window.get()) showAppToast(window.get(), texts.room_connectingRealtime);
  } else {
    reactionsProvider()->send(*chosen);
  }
}

}  // namespace app
