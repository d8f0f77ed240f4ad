/*
 * Puts the common widgets on one scrolling page, each next to its variants: enabled, disabled,
 * busy, wrong or without a handler. Small functions build one group each, section() sets a heading
 * above it, and gallery() arranges the groups in three columns with the error and loading views
 * below. Apart from the menu, whose choices show a toast, the handlers do nothing.
 */
#include "look/gallery.h"

#include "ui/widgets/common/common.h"

using namespace app;
using namespace ui;

namespace {

El section(const std::string& title, const std::vector<El>& parts) {
  return column(14, {text(title, "strong")}).add(parts);
}

// `kind` is a style name. Adding " danger" makes a list of two, as in "filled danger". The joined
// string is a temporary that lives until the return expression is done, so button() can read it
// but its pointer can't be used later.
El buttons(const char* kind) {
  const std::string style = kind;
  // The busy button is made beforehand because setBusy() works on a finished button.
  const El busy = button(texts.commonSave, kind, [] {});
  setBusy(busy, true);
  return flow(12, {button(texts.commonSave, kind, [] {}).id("first-button"),
                   button(texts.commonDelete, (style + " danger").c_str(), [] {}),
                   button(texts.commonSave, kind, [] {}).enabled(false), busy});
}

// The same name appears once as the value of a disabled field and once as the hint of an empty
// one, which shows both colours of text side by side.
El fields() {
  // An address with nothing after the "@" goes with the error below it.
  auto* wrong = new TextField({.label = texts.authEmail, .value = "amara@"});
  wrong->setError(texts.authEmailInvalid);
  auto* password = new TextField({.label = texts.authPassword,
                                  .value = "secret",
                                  .icon = "lock",
                                  .password = true,
                                  .showPassword = texts.authShowPassword,
                                  .hidePassword = texts.authHidePassword});
  auto* off = new TextField({.label = texts.authName, .value = "Amara Okafor"});
  off->setEnabled(false);
  auto* first = new TextField({.id = "first", .label = texts.authName, .hint = "Amara Okafor"});
  const El size = make<AppDropdown<int>>(texts.room_maxTilesPerScreen,
                                         AppDropdown<int>::Options{{9, "9"}, {16, "16"}, {30, "30"}}, 16, [](int) {});
  const El grid = column(16, {size, first->root(), wrong->root(), password->root(), off->root()});
  return grid.size(280, -1);
}

// On with a description, off without one, and on with no handler at all: nullptr in place of a
// function is the third state.
El switches() {
  return column(0,
                {
                    appSwitchListTile(texts.commonStart, texts.commonLoading, true, [](bool) {}),
                    appSwitchListTile(texts.commonStart, "", false, [](bool) {}),
                    appSwitchListTile(texts.commonStart, "", true, nullptr),
                })
      .css("card")
      .size(280, -1);
}

El avatars() {
  const El people = row(12);
  for (const char* name : {"Amara Okafor", "Lucía Fernández", "أحمد منصور"}) {
    // Takes the first character, not the first byte. The Arabic letter is two bytes long in UTF-8,
    // and half of it wouldn't be valid text.
    const std::string initials(name, std::size_t(g_utf8_next_char(name) - name));
    people.add(make<UserAvatar>(
        UserAvatarOptions{.radius = 22, .label = initials, .background = AppColors::cameraOffColor(name)}));
  }
  // A blank as label gives an avatar without a visible letter.
  people.add(make<UserAvatar>(UserAvatarOptions{.radius = 22, .label = " "}));
  // Two letters in a smaller circle, with all colours given here and not derived from a name.
  people.add(make<UserAvatar>(UserAvatarOptions{
      .radius = 18, .label = "AO", .background = 0xFFF1F5F9, .foreground = 0xFF64748B, .border = 0xFFE2E8F0}));
  return people;
}

// The levels fall from full to a tenth, so the picture shows strong and weak bars at once.
El meter() {
  auto* meter = new AudioLevelMeter;
  meter->setLevels({1, 0.8, 0.55, 0.3, 0.1});
  return El(meter->root()).size(120, 28).align(kStart);
}

enum class Choice { edit, copy, remove };
// Passed on as a function, not as a list. The items cover a plain entry, a selected one, a
// disabled one and a destructive one below a divider. Two of them share Choice::copy, which does
// no harm because the handler in iconButtons() ignores which choice it gets.
std::vector<MenuItem<Choice>> menuItems() {
  return {{Choice::edit, texts.commonEdit, "edit"},
          {Choice::copy, texts.commonCopyLink, "link", {.selected = true}},
          {Choice::copy, texts.commonJoin, "login", {.enabled = false}},
          {Choice::remove, texts.commonDelete, "delete", {.destructive = true, .divider = true}}};
}

El iconButtons() {
  // Without a handler of its own, since anchoredMenuButton() below attaches the menu to it. The
  // button is also captured there, as the place where the toast belongs.
  const El menu = iconButton("more_vert", texts.commonMore, "", nullptr).id("menu");
  return row(4, {iconButton("mic", texts.commonStart, "", [] {}), iconButton("chat", texts.commonStart, "", [] {}),
                 iconButton("share", texts.commonStart, "", [] {}).enabled(false),
                 anchoredMenuButton(menu, menuItems, [menu](Choice) { showAppToast(menu, texts.commonCopied); })});
}

// Takes the bare card without opening a modal, so two dialogs can stand on the page together. With
// an icon the card is given 312 of height, otherwise 236.
El dialog(AppModalKind kind, AppModalIcon icon) {
  return detail::modalCard(appModal({
                               .title = texts.profileLogout,
                               .message = texts.profileLogoutConfirm,
                               .icon = icon,
                               .actions = {appModalSecondaryButton([] {}), appModalPrimaryButton(
                                                                               texts.profileLogout, [] {}, kind)},
                           }))
      .expand(false, false)
      .size(336, icon == AppModalIcon::none ? 236 : 312);
}

}  // namespace

// The section headings are fixed English words and stay so in other languages, while the widgets'
// own words come from `texts`.
El gallery() {
  const El words =
      column(6, {text(texts.authForgotPasswordTitle, "headline"), text(texts.authForgotPasswordTitle, "title"),
                 text(texts.authForgotPasswordTitle, "subtitle"), text(texts.authForgotPasswordTitle),
                 text(texts.authForgotPasswordTitle, "secondary"), text(texts.authForgotPasswordTitle, "caption")});
  const El first =
      column(28, {section("Text", {words}), section("Fields", {fields()}), section("People", {avatars()})});
  const El second =
      column(28, {section("Buttons", {buttons("filled"), buttons("outlined"), buttons("quiet"), iconButtons()}),
                  section("Switches", {switches()}), section("Level", {meter()})});
  const El third = column(28, {section("Dialogs", {dialog(AppModalKind::info, AppModalIcon::none),
                                                   dialog(AppModalKind::destructive, AppModalIcon::warning)})});
  const El states = flow(12, {errorStateView({.title = texts.common_exportFailed,
                                              .message = texts.commonLoading,
                                              .retryLabel = texts.commonRetry,
                                              .onRetry = [] {}}),
                              loadingStateView(texts.commonLoading, texts.commonLoading)});
  return scroll(column(24, {flow(40, {first, second, third}), states.css("card")}).margin(32, 32)).css("page");
}
