// Questions and notices above the page: a card in the middle of a wide window, a sheet at the
// bottom of a narrow one.
//
//   const auto yes = co_await showAppConfirm(root(), {.title = texts.deleteMeeting,
//                                                     .confirmLabel = texts.commonDelete,
//                                                     .kind = AppModalKind::destructive});
//   if (yes != true) co_return;
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

enum class AppModalKind { info, destructive, warning };  // the colour of the primary button
enum class AppModalIcon { none, warning, success };

/// A yes or no question. False: Cancel was pressed; nothing: it was closed in another way.
struct AppConfirm {
  std::string title;
  std::string message;
  std::string confirmLabel;
  AppModalKind kind = AppModalKind::info;
  std::string cancelLabel = {};  // empty: Cancel
  bool mustAnswer = false;       // only the buttons close it
};
app::Future<std::optional<bool>> showAppConfirm(GtkWidget* context, const AppConfirm& question);

/// Asks for one line of text. The answer is trimmed and never empty. `allowWhile(dialog, allow)` calls allow(...)
/// at once, and whenever it changes whether the answer can be given. Until it can, the text waits.
struct AppTextInput {
  std::string label;
  int maxLength;
  std::string title;
  std::string body;
  std::string confirmLabel;  // empty: Save
  AppModalIcon icon = AppModalIcon::none;
  std::string initialValue;
  std::function<void(GtkWidget* dialog, std::function<void(bool)> allow)> allowWhile = nullptr;  // null: always
};
app::Future<std::optional<std::string>> showAppTextInput(GtkWidget* context, AppTextInput options);

/// Before a slip closes a dialog, the user is asked if something was typed there. For a dialog where more than that
/// would be lost, or less.
ui::El askToDiscardIf(ui::El content, std::function<bool()> isChanged);

namespace detail {
ui::El modalCard(ui::El content);
ui::Layer modalLayer(bool barrierDismissible);
}  // namespace detail

/// Any content: build(close) makes it, close(answer) ends it. As a rule that is an appModal().
template <class T, class Build>
app::Future<std::optional<T>> showAppModal(GtkWidget* context, Build build, bool barrierDismissible = true) {
  return ui::ask<T>(
      context, [&](ui::Close<T> close) { return detail::modalCard(build(std::move(close))); },
      detail::modalLayer(barrierDismissible));
}

/// The common frame: a close mark, then whatever of this is given, then the buttons side by side.
struct AppModal {
  std::string title;
  std::string message;
  ui::El content;
  AppModalIcon icon = AppModalIcon::none;
  std::vector<ui::El> actions;
  bool closeMark = true;  // false where the user has no choice
  ui::El focus;           // has the keyboard first; else the content, else the last button
};
ui::El appModal(const AppModal& parts);
ui::El appModalPrimaryButton(const std::string& label, ui::Action onClick, AppModalKind kind = AppModalKind::info);
ui::El appModalSecondaryButton(ui::Action onClick, const std::string& label = "");  // Cancel

/// In a wide window, a whole page as a card that floats in the middle; else the page as it is.
ui::El wideModal(ui::El page);
ui::Rect wideModalCard(ui::Size window);

}  // namespace app
