/*
 * Asks for a passcode in a modal and has the repository check it before the modal closes. The
 * button and the field's own submit both run submit, which closes with the accepted passcode, or
 * leaves the dialog open with an error at the field. Giving up closes with nullopt, and that is
 * what the awaiting caller gets.
 */
#include "ui/widgets/room/passcode_dialog.h"

#include "core/utils/digits.h"
#include "core/utils/text.h"
#include "data/repositories/livekit_repository.h"

using namespace ui;

namespace app {

namespace {

class PasscodeDialog : public Component {
 public:
  PasscodeDialog(std::string meetingId, Close<std::string> close)
      : meetingId_(std::move(meetingId)),
        close_(std::move(close)),
        field_(new TextField({.id = "passcode",
                              .label = texts.meeting_passwordFieldLabel,
                              .hint = texts.meeting_passwordFieldHint,
                              .password = true,
                              .caption = TextFieldOptions::Caption::none})) {
    join_ = appModalPrimaryButton(texts.commonJoin, [this] { return submit(); }).id("join-with-passcode");
    setRoot(appModal({.title = texts.meeting_passwordFieldLabel,
                      .content = field_->root(),
                      .actions = {appModalSecondaryButton([this] { close_(std::nullopt); }), join_},
                      .closeMark = false}));
    field_->onSubmit([this] { return submit(); });
  }

 private:
  Task<void> submit() {
    std::string passcode = trimmed(field_->value());
    // Blanks alone count as empty after trimming, and the repository isn't asked.
    if (passcode.empty()) co_return field_->setError(texts.meeting_passwordRequired);
    setBusy(join_, true);
    auto result = co_await repository_->verifyPasscode(meetingId_, passcode);
    // First as it was typed: the host may have written it so.
    if (result == PasscodeCheck::incorrect && plainDigits(passcode) != passcode) {
      // The variable itself is replaced, so that close_ hands over the form that was accepted and
      // not the one that was typed.
      passcode = plainDigits(passcode);
      result = co_await repository_->verifyPasscode(meetingId_, passcode);
    }
    setBusy(join_, false);
    if (result == PasscodeCheck::ok) co_return close_(passcode);
    field_->setError(result == PasscodeCheck::lockedOut ? texts.meeting_passwordLockedOut
                                                        : texts.meeting_passwordIncorrect);
    field_->focus();
  }

  const std::string meetingId_;
  const Close<std::string> close_;
  const std::shared_ptr<LiveKitRepository> repository_ = liveKitRepositoryProvider();
  TextField* field_;
  El join_;
};

}  // namespace

Task<std::optional<std::string>> showPasscodeDialog(GtkWidget* context, std::string meetingId) {
  // Capturing meetingId by reference is enough: the parameter lives in the coroutine's frame until
  // the modal has been awaited.
  const auto build = [&](Close<std::string> close) { return make<PasscodeDialog>(meetingId, std::move(close)); };
  co_return co_await showAppModal<std::string>(context, build, false);
}

}  // namespace app
