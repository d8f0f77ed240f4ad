/*
 * Supplies what the pages for signing in are put together from: page frames, messages, buttons,
 * footers, an error banner and the form itself. AuthForm keeps each field with its rule by id, and
 * the ids in the order of adding, which decides where Enter leads and which wrong field gets the
 * focus. Its lock() closes fields, further controls and the submit button together. Parts with a
 * wide and a narrow form watch the window and rearrange the widgets they have.
 */
#include "ui/widgets/auth/auth_form_kit.h"

#include "config/app_version.h"
#include "config/brand_config.h"
#include "core/utils/text.h"
#include "providers/app_router.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/open_link.h"
#include "ui/widgets/common/reveal.h"
#include "ui/widgets/shell/brand_picture.h"

using namespace ui;

namespace app {

El authPageShell(const AuthPageShell& parts) {
  const El logo = brandPicture("login_logo.svg", -1, 51).css("auth-logo").align(kCenter);
  const El title = paragraph(parts.title, "headline auth-title").centered();
  const El panel = limitWidth(parts.maxWidth, column(0, {parts.child}).css("auth-panel"));
  const El page = column(0, {logo, title, panel}).css("auth-content");
  if (!parts.footer.empty()) page.add(limitWidth(parts.maxWidth, column(12, parts.footer)).css("auth-footer"));
  const El root = scroll(page.align(kFill, kCenter)).css("auth");
  watch(root, windowSize(), [=](Size window) {
    const bool wide = isWideLayout(window), titled = parts.titleWhenWide || !wide;
    // With titleWhenWide, a window of 1000 x 650 is wide, titled and low, so the logo goes;
    // without it, the same window has no title and keeps the logo.
    const bool low = titled && window.height < 680;  // the form needs the room, and the title says where one is
    changeLimit(panel, wide ? parts.maxWidth : parts.maxWidthOfCard);
    title.visible(titled);
    logo.visible(!low);
    root.css("narrow", !wide).css("low", low);
  });
  return root;
}

El authMessagePage(El child) {
  return scroll(El(column(0, {limitWidth(400, child)}).css("auth-content")).align(kFill, kCenter)).css("auth");
}

El authMessage(const char* name, AuthTone tone, const std::string& title, const std::string& message) {
  // Indexed by the number of the tone, so the order must be that of AuthTone.
  const char* tones[] = {"info", "good", "bad"};
  const El badge = row(0, {icon(name, 32)}).css("auth-badge").css(tones[int(tone)]).align(kCenter);
  const El content = column(8, {badge});
  if (!title.empty()) content.add(paragraph(title, "headline").centered());
  return content.add(paragraph(message, "secondary").centered());
}

static void goToLogin() { appRouterProvider()->go("/login"); }
El authBackToLoginButton() {
  return authPrimaryButton(texts.authBackToLogin, goToLogin).css("replaces-form").id("to-login").focus();
}
El authBackToLoginLink() { return authLinkButton(texts.authBackToLogin, goToLogin).id("to-login"); }

El authPrimaryButton(const std::string& label, Action onPressed) {
  return button(label, "auth-button primary", std::move(onPressed));
}
El authFlatPrimaryButton(const std::string& label, Action onPressed) {
  return button(label, "auth-button flat", std::move(onPressed));
}
El authOutlineButton(const std::string& label, Action onPressed) {
  return button(label, "auth-button outline", std::move(onPressed));
}
El authLinkButton(const std::string& label, Action onTap) {
  return pressable(text(label), label, "link", std::move(onTap)).align(kCenter, kCenter);
}

namespace {
/// Scrolls into sight: on a small screen its place may be below the window's edge.
struct ErrorBanner : Component {
  ErrorBanner() {
    setRoot(paragraph("", "auth-error"));
    // Showing the hidden banner maps it. A new text in a banner that is already visible doesn't,
    // and so doesn't scroll either.
    on(root(), "map", [this] { spawn(reveal(*this)); });
  }
};
}  // namespace

El authErrorBanner() { return make<ErrorBanner>().id("error").role(ATK_ROLE_ALERT).visible(false); }
// An empty message hides the banner, so that the next error maps it and scrolls to it again.
void showAuthError(El banner, const std::string& message) { banner.text(message).visible(!message.empty()); }

El authDividerRow(const std::string& caption) {
  const auto line = [] { return divider().expand().align(kFill, kCenter); };
  return row(12, {line(), text(caption, "secondary"), line()});
}

// The footer is visible in one of the two layouts only. A page that wants one in both makes two,
// each with its own link and action, since a GTK widget has only one parent.
El authAltActionFooter(bool forWide, const std::string& question, El link, El action) {
  const El leading = row(6, {text(trimmed(question), "secondary"), link});
  const El footer = forWide ? ends(16, leading, action) : flow(16, {leading, action}, kCenter);
  followLayout(footer, [=](bool wide) { footer.visible(wide == forWide); });
  return footer;
}

El authButtons(El cancel, El submit, int percent) {
  const El first = column(0), last = column(0), beside = halves(12, first, last, percent), stacked = column(12);
  const El both = column(0, {beside, stacked});
  // The same two buttons move between the layouts, so whatever state they have goes with them.
  // Stacked, submit comes first; side by side, cancel does. The stacked column needs no hiding,
  // because it is empty in the wide form.
  followLayout(both, [=](bool wide) {
    moveTo(wide ? last : stacked, {submit});
    moveTo(wide ? first : stacked, {cancel});
    beside.visible(wide);
  });
  return both;
}

El authTermsLine(const std::string& lead) {
  const BrandConfig& brand = BrandConfig::current();
  const El line = paragraph("", "caption auth-terms").centered();
  const char* form =  // GTK underlines links, unlike the rest of the client
      "%s<a href='%s'><span weight='medium' underline='none'>%s</span></a>"
      "%s<a href='%s'><span weight='medium' underline='none'>%s</span></a>";
  // Escapes each inserted text, so that an ampersand in an address or a translation doesn't break
  // the markup. GLib allocates the result, hence g_free.
  const std::unique_ptr<char, void (*)(void*)> markup(
      g_markup_printf_escaped(form, lead.c_str(), brand.termsUrl.c_str(), texts.authTermsAndConditions,
                              texts.authTermsAnd, brand.privacyPolicyUrl.c_str(), texts.authPrivacyPolicyLink),
      g_free);
  gtk_label_set_markup(line.as<GtkLabel>(), markup.get());
  gtk_label_set_track_visited_links(line.as<GtkLabel>(), FALSE);
  // The plus makes a plain function pointer of the lambda, as G_CALLBACK needs one; so it can't
  // capture anything.
  const auto open = +[](GtkLabel* label, const char* address) -> gboolean {
    spawn(openLink(GTK_WIDGET(label), address));
    // Tells GTK that the link is dealt with, or its own handler would open the address too.
    return TRUE;
  };
  g_signal_connect(line, "activate-link", G_CALLBACK(open), nullptr);
  return line;
}

El authVersionLine() { return text("v" + appVersion(), "caption").align(kCenter); }

// Empty if the password will do, as the rules of AuthForm have it. Characters are counted, not
// bytes: seven umlauts take 14 bytes and are still too short.
std::string wrongNewPassword(const std::string& password) {
  if (password.empty()) return texts.authPasswordRequiredCreate;
  return g_utf8_strlen(password.c_str(), -1) < 8 ? texts.authPasswordTooShort : "";
}

static TextField* withIconAtCaption(TextFieldOptions options) {
  using Caption = TextFieldOptions::Caption;
  // Caption and icon are taken out of the options before the field is made from them, because both
  // are added here by hand.
  const bool isCaptioned = std::exchange(options.caption, Caption::none) == Caption::above;
  const std::string symbol = std::exchange(options.icon, "");
  const El before = icon(symbol, 18), inside = icon(symbol, 20);
  const El caption = row(6, {before, text(options.label)}).css("field-label");
  auto* field = new TextField(std::move(options));
  gtk_box_reorder_child(field->root().add(caption).as<GtkBox>(), caption, 0);
  gtk_box_reorder_child(field->box().add(inside).as<GtkBox>(), inside, 0);
  // The narrow form always has the caption with the icon beside it. The wide one has either the
  // caption without an icon, if it was asked for above the field, or no caption and the icon
  // inside.
  followLayout(caption, [=](bool wide) {
    caption.visible(isCaptioned || !wide);
    before.visible(!wide);
    inside.visible(wide && !isCaptioned);
  });
  return field;
}

// Each id must be used once: a second field with the same one would replace the first in fields_,
// while order_ would hold the id twice.
El AuthForm::field(TextFieldOptions options, Rule rule) {
  const std::string id = options.id;
  auto* field = iconsAtCaptions_ ? withIconAtCaption(std::move(options)) : new TextField(std::move(options));
  // The index of the field after this one: for the first it is 0 + 1 = 1. The size is compared
  // only when Enter is pressed, so fields added later count, and the last one submits even with
  // Enter::goesOn.
  field->onSubmit([this, next = order_.size() + 1] {
    enter_ == Enter::goesOn&& next < order_.size() ? (*this)[order_[next]].focus() : submit_();
  });
  fields_[id] = {field, std::move(rule)};
  order_.push_back(id);
  return field->root();
}

El AuthForm::passwordField(TextFieldOptions options, Rule rule) {
  options.password = true;
  options.showPassword = texts.authShowPassword;
  options.hidePassword = texts.authHidePassword;
  return field(std::move(options), std::move(rule));
}

El AuthForm::confirmationField(TextFieldOptions options, std::string missing) {
  // The other field is looked up by the id "password" when the rule runs, so it must be in the
  // form by then, but may be added after this one.
  return passwordField(std::move(options), [this, missing](const std::string& value) -> std::string {
    if (value.empty()) return missing;
    return value != (*this)["password"].value() ? texts.authPasswordsDoNotMatch : "";
  });
}

El AuthForm::submitButton(El (*make)(const std::string&, Action), const std::string& label) {
  return button_ = make(label, submit_).id("submit");
}

// For what isn't a field but must be disabled with them by lock().
El AuthForm::control(El control) {
  controls_.push_back(control);
  return control;
}

// Goes through all fields even after a failure, so each shows its own error and a corrected one
// loses its old error. The focus goes to the first wrong one in the order of adding.
bool AuthForm::validate() {
  TextField* wrong = nullptr;
  for (const std::string& id : order_) {
    const auto& [field, rule] = fields_.at(id);
    const std::string message = rule(field->value());
    field->setError(message);
    if (!message.empty() && !wrong) wrong = field;
  }
  if (!wrong) return true;
  wrong->focus();
  spawn(reveal(*wrong));
  return false;
}

void AuthForm::lock(bool locked, bool sending) {
  // True only on the step from locked to open, so a repeated lock(false) doesn't select anything.
  const bool opens = std::exchange(locked_, locked) && !locked;
  for (const auto& [id, field] : fields_) {
    GtkEntry* const entry = field.field->entry();
    El(GTK_WIDGET(entry)).enabled(!locked);
    // Nobody can correct what is hidden: it is typed anew.
    const bool isHidden = !gtk_entry_get_visibility(entry);
    // With everything selected, the next key replaces the hidden text. A password that the user
    // has made visible is left as it is, for correcting.
    if (opens && isHidden && gtk_widget_is_focus(GTK_WIDGET(entry)))
      gtk_editable_select_region(GTK_EDITABLE(entry), 0, -1);
  }
  for (const El control : controls_) control.enabled(!locked);
  // Locked and sending are separate, so the form can be closed without a busy button. The button
  // is enabled or disabled last, so locked decides about it.
  setBusy(button_, sending);
  button_.enabled(!locked);
}

}  // namespace app
