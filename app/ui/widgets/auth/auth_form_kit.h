// What all pages of signing in are made of. Their classes stand in theme.css under "sign in".
#pragma once

#include <map>

#include "core/errors/api_exception.h"
#include "services/api_error_text.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"

namespace app {

/// The frame: the logo, a title, the content and a footer, one below the other in the middle. A
/// narrow window shows the content as a card.
struct AuthPageShell {
  ui::El child;
  std::string title;
  bool titleWhenWide = true;
  std::vector<ui::El> footer = {};
  int maxWidth = 380, maxWidthOfCard = maxWidth;
};
ui::El authPageShell(const AuthPageShell& parts);

/// The frame of pages that a link from a mail or a portal opens.
ui::El authMessagePage(ui::El child);

/// An icon, and what has happened or is to be done. The title may be empty.
enum class AuthTone { info, good, bad };
ui::El authMessage(const char* icon, AuthTone tone, const std::string& title, const std::string& message);
ui::El authBackToLoginButton();  // when all is done
ui::El authBackToLoginLink();    // below what is still to be done

ui::El authPrimaryButton(const std::string& label,
                         ui::Action onPressed);  // the one thing to do here
ui::El authFlatPrimaryButton(const std::string& label,
                             ui::Action onPressed);  // the same, beside others
ui::El authOutlineButton(const std::string& label, ui::Action onPressed);
ui::El authLinkButton(const std::string& label, ui::Action onTap);

/// Shows a failure above the button that can try again; takes no room while it is empty.
ui::El authErrorBanner();
void showAuthError(ui::El banner, const std::string& message);

/// A text between two lines.
ui::El authDividerRow(const std::string& text);
/// A question with its link, and another way to go on. A page has it twice: in its form for wide windows, and in its
/// footer for narrow ones.
ui::El authAltActionFooter(bool forWide, const std::string& question, ui::El link, ui::El action);
/// The two side by side, `cancel` with `percent` of the width. In a narrow window `submit` stands above it.
ui::El authButtons(ui::El cancel, ui::El submit, int percent = 50);
/// What one agrees to by going on, with links to the service's terms and its privacy policy.
ui::El authTermsLine(const std::string& lead);
/// The installed version.
ui::El authVersionLine();

/// What is wrong with a password that somebody chooses; empty if nothing is.
std::string wrongNewPassword(const std::string& password);

/// The fields of a form with their rules, by id. If the user leaves while the form is being sent, nothing follows.
class AuthForm : public Lifetime {
 public:
  /// What is wrong with a value; empty if nothing is.
  using Rule = std::function<std::string(const std::string& value)>;

  /// What Enter does in a field that isn't the last. In the last one it sends the form.
  enum class Enter { goesOn, sends };

  explicit AuthForm(ui::Action submit, Enter enter = Enter::goesOn) : submit_(std::move(submit)), enter_(enter) {}

  /// For the fields that are added next. In a narrow window each has its icon before its caption. In a wide one only
  /// fields without a caption show an icon.
  void putIconsAtCaptions() { iconsAtCaptions_ = true; }
  ui::El field(ui::TextFieldOptions options, Rule rule);
  /// With a button that shows what was typed.
  ui::El passwordField(ui::TextFieldOptions options, Rule rule);
  /// The field "password" once more.
  ui::El confirmationField(ui::TextFieldOptions options, std::string missing = texts.authConfirmPasswordRequired);
  ui::TextField& operator[](const std::string& id) { return *fields_.at(id).field; }

  /// The button that sends the form: one of the kit's, with this label.
  ui::El submitButton(ui::El (*make)(const std::string&, ui::Action), const std::string& label);
  /// Anything else that can't be used while the form is being sent: links, other buttons.
  ui::El control(ui::El control);

  /// Shows what is wrong, and goes to the first field that is.
  bool validate();
  /// While it is locked, nothing in it can be changed or pressed. `sending` shows that it is being sent. Unlocking
  /// gives the keyboard back to where it was.
  void lock(bool locked, bool sending);
  bool isLocked() const { return locked_; }
  /// Locks the form until the answer has come. A refusal is shown in the banner.
  template <class Answer>
  Task<bool> send(ui::El banner, Task<Result<Answer>> request) {
    showAuthError(banner, "");
    lock(true, true);
    const Result<Answer> answer = co_await std::move(request);
    lock(false, false);
    if (!answer) showAuthError(banner, apiErrorText(answer.error()));
    co_return answer.has_value();
  }

 private:
  struct Field {
    ui::TextField* field;
    Rule rule;
  };
  ui::Action submit_;
  const Enter enter_;
  bool locked_ = false, iconsAtCaptions_ = false;
  ui::El button_;
  std::map<std::string, Field> fields_;
  std::vector<std::string> order_;
  std::vector<ui::El> controls_;
};

}  // namespace app
