/*
 * Shows a modal that takes a code for an address and has it checked. Enter and the button both run
 * submit(), the link runs resend(), and each of these raises busy_ through setWorking() while its
 * request is under way, so that the two can't overlap. refresh() derives what can be seen and
 * pressed from busy_, secondsLeft_ and the typed code, so it has to run after any of them changes.
 * Success replaces the content with a confirmation and sets a flag that the caller shares.
 */
#include "ui/widgets/auth/email_verification_dialog.h"

#include "core/utils/digits.h"
#include "core/utils/text.h"
#include "providers/auth/email_verification.h"
#include "ui/widgets/auth/auth_form_kit.h"

using namespace ui;

namespace app {

namespace {

constexpr int kCooldown = 60;  // seconds before another code may be asked for
constexpr int kCodeLength = 6;

/// Keeps everything but digits out, also when a whole mail is pasted.
void keepDigits(GtkEditable* entry, const char* text, int length, int* position, gpointer) {
  // GTK passes a negative length for text that ends with a null character.
  const std::string typed(text, length < 0 ? strlen(text) : std::size_t(length));
  std::string digits = plainDigits(typed);
  std::erase_if(digits, [](char c) { return !g_ascii_isdigit(c); });
  // Digits alone go on to the entry's own handler. This also ends the recursion, as the insertion
  // below comes through here again.
  if (digits == typed) return;
  g_signal_stop_emission_by_name(entry, "insert-text");
  // Pasting "Code: 123 456" inserts "123456". The nested insertion moves `position`, so the cursor
  // ends up behind the digits.
  if (!digits.empty()) gtk_editable_insert_text(entry, digits.c_str(), int(digits.size()), position);
}

class EmailVerificationDialog : public Component {
 public:
  EmailVerificationDialog(std::string address, Close<bool> close, std::shared_ptr<bool> verified)
      : address_(std::move(address)),
        close_(std::move(close)),
        verified_(std::move(verified)),
        code_(new TextField({.id = "code",
                             .label = texts.authOtpHint,
                             .hint = texts.authOtpHint,
                             .maxLength = kCodeLength,
                             .caption = TextFieldOptions::Caption::none})),
        message_(paragraph("", "otp-message").centered().id("otp-message").visible(false)),
        resend_(authLinkButton(texts.authOtpResend, [this] { return resend(); }).id("resend")),
        countdown_(text("", "secondary").id("countdown")),
        submit_(appModalPrimaryButton(texts.authOtpSubmit, submitted_).id("verify")) {
    setRoot(column(0));
    gtk_entry_set_input_purpose(code_->entry(), GTK_INPUT_PURPOSE_DIGITS);
    g_signal_connect(code_->entry(), "insert-text", G_CALLBACK(keepDigits), nullptr);
    code_->onChange([this] {
      showMessage("", false);
      refresh();
    });
    code_->onSubmit(submitted_);
    code_->focus();
    root().add(appModal({
        .title = texts.authVerifyEmailTitle,
        .message = texts.authVerifyEmailBody,
        .content =
            column(12, {code_->root(), message_,
                        row(6, {text(texts.authOtpNotReceived, "secondary"), resend_, countdown_}).align(kCenter)}),
        .actions = {appModalSecondaryButton([this] { close_(std::nullopt); }), submit_},
    }));
    // The dialog opens with the countdown running, so the link for another code is hidden at
    // first.
    startCooldown();
    refresh();
  }

 private:
  std::string code() const { return trimmed(code_->value()); }

  void refresh() {
    gtk_editable_set_editable(GTK_EDITABLE(code_->entry()), !busy_);
    setBusy(submit_, busy_);
    // Any code that isn't empty can be sent; whether a short one is valid is left to the service.
    submit_.enabled(!busy_ && !code().empty());
    resend_.visible(secondsLeft_ == 0).enabled(!busy_);
    const int minutes = secondsLeft_ / 60, seconds = secondsLeft_ % 60;
    // The seconds are padded to two digits: 60 gives "1:00", and 5 gives "0:05".
    const std::string time = std::to_string(minutes) + (seconds < 10 ? ":0" : ":") + std::to_string(seconds);
    countdown_.text(texts.authOtpResendIn(time)).visible(secondsLeft_ > 0);
  }
  void setWorking(bool working) {
    busy_ = working;
    if (working) showMessage("", false);
    refresh();
  }
  void showMessage(const std::string& message, bool wrong) {
    message_.text(message).css("wrong", wrong).visible(!message.empty());
    code_->root().css("error", wrong);
  }

  void startCooldown() {
    secondsLeft_ = kCooldown;
    tick_.start(emailCodeSecond, [this] { countDown(); });
  }
  void countDown() {
    // Each tick starts the next one until none is left; the last call only refreshes, which brings
    // the link back.
    if (--secondsLeft_ > 0) tick_.start(emailCodeSecond, [this] { countDown(); });
    refresh();
  }

  Task<void> submit() {
    // Enter gets here even while the button is disabled, so both conditions are checked again.
    if (code().empty() || busy_) co_return;
    setWorking(true);
    const auto result = co_await api_->verify(address_, code());
    // Comes before showSuccess(), which takes away the widgets that refresh() works on.
    setWorking(false);
    if (result == EmailCodeResult::verified) {
      showSuccess();
    } else {
      // A failed request holds no value, so `!result` has to be asked before `*result`.
      showMessage(!result                               ? texts.authOtpVerifyFailed
                  : *result == EmailCodeResult::expired ? texts.authOtpExpired
                                                        : texts.authOtpInvalid,
                  true);
    }
  }

  Task<void> resend() {
    if (busy_) co_return;
    setWorking(true);
    const auto sent = co_await api_->resend(address_);
    // Status 429 means too many requests. It restarts the countdown like a success, but keeps what
    // was typed.
    const bool tooMany = !sent && sent.error().status == 429;
    if (sent) code_->setValue("");
    if (sent || tooMany) startCooldown();
    setWorking(false);
    // Stands after setValue(), because a change of the field wipes the message.
    showMessage(sent ? texts.authOtpResent : tooMany ? texts.authOtpTooManyRequests : texts.authOtpResendFailed, !sent);
    code_->focus();
  }

  void showSuccess() {
    *verified_ = true;
    // A later tick would refresh widgets that are no longer in the dialog.
    tick_.stop();
    root().clear();
    const El ok = appModalPrimaryButton(texts.commonOk, [this] { close_(true); }).id("verified");
    root().add(appModal({.title = texts.authEmailVerifiedTitle,
                         .message = texts.authEmailVerifiedBody,
                         .icon = AppModalIcon::success,
                         .actions = {ok}}));
    ok.focus();
  }

  const std::string address_;
  const Close<bool> close_;
  const std::shared_ptr<bool> verified_;
  const std::shared_ptr<EmailVerificationApi> api_ = emailVerificationApiProvider();
  // Declared before submit_, whose initializer already uses it.
  const Action submitted_ = [this] { return submit(); };
  TextField* code_;
  El message_, resend_, countdown_, submit_;
  bool busy_ = false;
  int secondsLeft_ = 0;
  Timer tick_;
};

}  // namespace

Task<bool> showEmailVerificationDialog(GtkWidget* context, std::string address) {
  const auto verified = std::make_shared<bool>(false);
  // The dialog's own answer is dropped: it may be closed without its OK button after the code was
  // accepted, and `verified` still knows.
  co_await showAppModal<bool>(
      context, [&](Close<bool> close) { return make<EmailVerificationDialog>(address, std::move(close), verified); },
      false);
  co_return *verified;
}

}  // namespace app
