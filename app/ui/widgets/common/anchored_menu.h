// A menu that hangs from a widget, as a rule from the button that opens it.
//
//   enum class Choice { edit, remove };
//   anchoredMenuButton(
//       iconButton("more_vert", texts.commonMore, "", nullptr),
//       [] {
//         return std::vector<MenuItem<Choice>>{
//             {Choice::edit, texts.commonEdit, "edit"},
//             {Choice::remove, texts.commonDelete, "delete", {.destructive = true}}};
//       },
//       [this](Choice choice) { ... })
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct MenuItemLook {
  bool destructive = false;
  bool selected = false;  // has a tick at its end
  bool first = false;     // has the keyboard first, and is in sight
  bool enabled = true;
  bool divider = false;      // a line above it
  std::string heading = "";  // above the item, for this one and those that follow
  std::string subtitle = "";
  ui::El content = nullptr;  // in place of icon and label
};

namespace detail {
ui::El checkRow(const std::string& label, bool checked);
}

template <class T>
struct MenuItem {
  T value;
  std::string label;
  std::string icon = "";
  MenuItemLook look = {};
};

/// One of several items that can have a tick. All leave room for it before their names.
template <class T>
MenuItem<T> checkItem(T value, const std::string& label, bool checked) {
  return {std::move(value), label, "", {.selected = checked, .content = detail::checkRow(label, checked)}};
}

struct MenuOptions {
  int gap = 4;
  std::optional<ui::Rect> anchor;      // in the window; without it, the widget that opens the menu
  const char* css = "";                // a look of its own
  int minWidth = 112, maxWidth = 280;  // wider with larger text
  int maxHeight = G_MAXINT;            // it scrolls beyond that
  AtkRole role = ATK_ROLE_MENU;
  bool scrollsItself = false;  // because a part of the content does
};

/// Where the menu goes: below its anchor, or above if it fits only there, and always a little away from the window's
/// edge.
ui::Rect placeAnchoredMenu(ui::Size window, ui::Rect anchor, ui::Size menu, int gap, bool rtl);
/// How much room there is for it.
int anchoredMenuHeight(ui::Size window, ui::Rect anchor, int gap);

/// The widget's place in its window; nothing before it is laid out.
std::optional<ui::Rect> anchorRectOf(GtkWidget* widget);

namespace detail {
std::optional<ui::Rect> buttonAnchor(ui::El button);  // of an icon button: its icon
ui::El menuRow(const std::string& label, const std::string& icon, const MenuItemLook& look, ui::Action onClick);
ui::El menuCard(GtkWidget* context, ui::El content, const MenuOptions& options);
ui::Layer menuLayer(const MenuOptions& options);
}  // namespace detail

/// A menu with content of any kind, which build(close) makes. Nothing is shown before `context` is on
/// screen.
template <class T, class Build>
app::Task<std::optional<T>> showAnchoredContent(GtkWidget* context, Build build, MenuOptions options = {}) {
  if (!options.anchor) options.anchor = anchorRectOf(context);
  if (!options.anchor) co_return std::nullopt;
  auto card = [&](ui::Close<T> close) { return detail::menuCard(context, build(std::move(close)), options); };
  co_return co_await ui::ask<T>(context, card, detail::menuLayer(options));
}

/// The chosen value, or nothing.
template <class T>
app::Task<std::optional<T>> showAnchoredMenu(GtkWidget* context, std::vector<MenuItem<T>> items,
                                             MenuOptions options = {}) {
  if (items.empty()) co_return std::nullopt;
  auto rows = [&items](ui::Close<T> close) {
    const ui::El list = ui::column(0);
    for (const auto& item : items) {
      list.add(detail::menuRow(item.label, item.icon, item.look, [close, value = item.value] { close(value); }));
    }
    return list;
  };
  co_return co_await showAnchoredContent<T>(context, rows, options);
}

/// Makes a button open a menu: it asks for the items when it is pressed, and reports the choice.
template <class Items, class Choose>
ui::El anchoredMenuButton(ui::El button, Items items, Choose choose, MenuOptions options = {}) {
  class Menu : public ui::Component {
   public:
    Menu(ui::El button, Items items, Choose choose, MenuOptions options)
        : items_(std::move(items)), choose_(std::move(choose)), options_(options) {
      setRoot(button);
      ui::on(button, "clicked", [this] { return open(); });
    }

   private:
    app::Task<void> open() {
      MenuOptions options = options_;
      if (!options.anchor) options.anchor = detail::buttonAnchor(root());
      const auto choice = co_await showAnchoredMenu(root(), items_(), options);
      // A copy, because the button may go by what is chosen, as that of a message or a person.
      if (choice) ui::Action([choose = choose_, value = *choice] { return choose(value); })();
    }
    Items items_;
    Choose choose_;
    MenuOptions options_;
  };
  return ui::make<Menu>(button, std::move(items), std::move(choose), options);
}

}  // namespace app
