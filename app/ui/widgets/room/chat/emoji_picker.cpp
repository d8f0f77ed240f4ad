/*
 * Offers emoji in groups, with a tab for each group and a scrolling list of rows below. The groups
 * are read from a JSON asset for the language of the interface and kept in a static shared by all
 * pickers. The constructor makes the tabs and opens the first group, and open() then builds the
 * list of whichever group is chosen. A press on an emoji hands its sign to the callback.
 */
#include "ui/widgets/room/chat/emoji_picker.h"

#include <glib.h>

#include "core/utils/assets.h"
#include "core/utils/json.h"
#include "toolkit/widgets/long_list.h"

using namespace ui;

namespace app {

namespace {

constexpr int kHeight = 260;
constexpr std::size_t kInRow = 8;

struct Emoji {
  std::string sign, name;
  bool operator==(const Emoji&) const = default;
};
using EmojiRow = std::vector<Emoji>;
struct EmojiGroup {
  std::string name;
  std::vector<EmojiRow> rows;
};

// Without a file for the language the result is empty, and the picker has neither tabs nor a list.
// A file that exists must have the expected form, a list of groups whose emoji are pairs of sign
// and name, since nothing is checked on the way.
std::vector<EmojiGroup> readGroups(const std::string& language) {
  std::vector<EmojiGroup> groups;
  char* text = nullptr;
  const std::string file = assetFile("assets/emoji/" + language + ".json");
  if (!g_file_get_contents(file.c_str(), &text, nullptr, nullptr)) return groups;
  const auto json = parseJson(text);
  g_free(text);
  for (const Value& each : *json->as<ValueList>()) {
    EmojiGroup& group = groups.emplace_back(EmojiGroup{.name = *each.get<std::string>("group")});
    for (const Value& emoji : *each.get<ValueList>("emojis")) {
      const ValueList& parts = *emoji.as<ValueList>();
      // Begins a row only when there is an emoji to put in it, so no row is ever empty: 20 emoji
      // become rows of 8, 8 and 4.
      if (group.rows.empty() || group.rows.back().size() == kInRow) group.rows.emplace_back();
      group.rows.back().push_back({*parts[0].as<std::string>(), *parts[1].as<std::string>()});
    }
  }
  return groups;
}

/// With their names in the language of the interface.
const std::vector<EmojiGroup>& groups() {
  static std::string language;
  static std::vector<EmojiGroup> all;
  // Reads again only after the language has changed. That replaces the groups, so references into
  // them must not be kept for later.
  if (std::string now = texts.localeName; language != now) all = readGroups(language = std::move(now));
  return all;
}

}  // namespace

EmojiPicker::EmojiPicker(std::function<void(const std::string&)> choose) : choose_(std::move(choose)) {
  const El tabs = row(0).css("emoji-tabs");
  gtk_box_set_homogeneous(tabs.as<GtkBox>(), TRUE);
  for (std::size_t i = 0; i < groups().size(); ++i) {
    const EmojiGroup& group = groups()[i];
    // The first emoji stands for its group on the tab, so every group in the asset needs at least
    // one.
    tabs_.push_back(
        pressable(text(group.rows.front().front().sign).centered(), group.name, "emoji", [this, i] { open(i); }));
    tabs.add(tabs_.back());
  }
  setRoot(column(0, {tabs, place_}).css("emoji-picker").id("emoji-picker").size(-1, kHeight).expand(true, false));
  if (!groups().empty()) open(0);
}

void EmojiPicker::open(std::size_t group) {
  for (std::size_t i = 0; i < tabs_.size(); ++i) setChecked(tabs_[i], i == group);
  // A new list for each group, which therefore starts at its top.
  auto* list = new LongList;
  place_.clear().add(scroll(list->root()));
  // A row is known by its first sign, so the signs should not repeat within a group.
  const auto firstOf = [](const EmojiRow& line) { return line.front().sign; };
  showItems(*list, groups()[group].rows, firstOf, [this](const EmojiRow& line) {
    const El row = ui::row(0);
    gtk_box_set_homogeneous(row.as<GtkBox>(), TRUE);
    for (const Emoji& emoji : line)
      row.add(pressable(text(emoji.sign).centered(), emoji.name, "emoji", [this, emoji] { choose_(emoji.sign); }));
    // Empty boxes fill up the last row. With 4 emoji in it, 4 boxes follow, else the equal widths
    // would spread the emoji out of their columns.
    for (std::size_t i = line.size(); i < kInRow; ++i) row.add(ui::row(0));
    return row;
  });
}

}  // namespace app
