/*
 * Builds two modal dialogs, one to invite a host and one to change an account, on a shared base
 * that holds the name field, the buttons and the ending. A subclass sets name_ and then calls
 * build(), which wires both buttons and Enter. Sending goes the same way in both: check the
 * fields, mark send_ busy, await the HostListNotifier, then finish(). The dialog closes with true
 * after success and with nullopt on cancel; a failure leaves it open with what was typed.
 */
#include "ui/widgets/hosts/host_forms.h"

#include "core/utils/email_validation.h"
#include "core/utils/text.h"
#include "providers/hosts/host_list_provider.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

namespace {

/// What both have: a name, a button that sends it, and what went wrong.
class HostForm : public Component {
 protected:
  explicit HostForm(Close<bool> close) : close_(std::move(close)) {}

  static TextField* nameField(const std::string& name) {
    return new TextField(
        {.id = "field-host-name", .label = texts.hosts_fullName, .hint = texts.hosts_fullNameHint, .value = name});
  }
  // Judges the trimmed text, so a name of blanks counts as missing. It also sets the error and
  // moves the focus, so calling it changes the form.
  bool hasName() {
    const bool is = !trimmed(name_->value()).empty();
    if (!is) name_->setError(texts.hosts_nameRequired), name_->focus();
    return is;
  }
  // name_ must be set before this runs, because sendWithEnter() hooks into it here.
  void build(const char* title, El fields, const char* action, std::function<Task<void>()> send) {
    send_ = appModalPrimaryButton(action, std::move(send)).id("save-host");
    sendWithEnter(name_);
    const El cancel = appModalSecondaryButton([this] { close_(std::nullopt); }).id("cancel");
    setRoot(appModal({.title = title, .content = fields, .actions = {cancel, send_}}));
  }
  // Enter clicks send_ instead of calling the send function, so both ways share one path. send_ is
  // read when Enter is pressed, not when this is called.
  void sendWithEnter(TextField* field) {
    field->onSubmit([this] { gtk_button_clicked(send_.as<GtkButton>()); });
  }
  void finish(const Result<>& done, const std::string& message) {
    setBusy(send_, false);
    showAppToast(root(), done ? message : apiErrorText(done.error()));
    if (done) close_(true);
  }

  const std::shared_ptr<HostListNotifier> hosts_ = hostListProvider();
  const Close<bool> close_;
  TextField* name_ = nullptr;
  El send_;
};

class InviteHost : public HostForm {
 public:
  explicit InviteHost(Close<bool> close) : HostForm(std::move(close)) {
    name_ = nameField("");
    email_ = new TextField({.id = "field-host-email", .label = texts.hosts_emailLabel, .hint = texts.hosts_emailHint});
    build(texts.hosts_inviteTitle, column(16, {name_->root(), email_->root()}), texts.hosts_sendInvitation,
          [this] { return send(); });
    sendWithEnter(email_);
  }

 private:
  Task<void> send() {
    const std::string email = trimmed(email_->value());
    // Runs before the email check so that one attempt marks both fields. With both wrong, the
    // focus stays on the name; the email gets it when the name is fine.
    const bool named = hasName();
    if (!isValidEmail(email)) email_->setError(texts.hosts_emailRequired);
    if (named && !isValidEmail(email)) email_->focus();
    if (!named || !isValidEmail(email)) co_return;
    setBusy(send_, true);
    const auto invited = co_await hosts_->invite(trimmed(name_->value()), email);
    finish(invited, texts.hosts_invitationSent(email));
  }
  TextField* email_;
};

class EditHost : public HostForm {
 public:
  EditHost(const HostModel& account, Close<bool> close)
      : HostForm(std::move(close)), account_(account), active_(account.status == "ACTIVE") {
    name_ = nameField(account.name);
    // A status other than ACTIVE starts the switch as off. It is hidden for one's own account, so
    // save() then passes active_ as it was set from the status.
    const El active = make<AppSwitch>(texts.hosts_statusActive, active_, [this](bool on) { active_ = on; });
    const El status = row(12, {text(texts.hosts_statusActive).expand(), active.id("host-active").align(kEnd)});
    const El reset = button(texts.hosts_sendReset, "quiet", [this] { return sendReset(); });
    build(texts.hosts_editTitle,
          column(16, {text(account.email, "secondary"), name_->root(), status.visible(!isOwnAccount(account)),
                      column(4, {reset.id("send-reset").align(kStart), paragraph(texts.hosts_resetHint, "caption")})}),
          texts.hosts_save, [this] { return save(); });
  }

 private:
  Task<void> save() {
    if (!hasName()) co_return;
    setBusy(send_, true);
    const auto changed = co_await hosts_->change(account_, trimmed(name_->value()), active_);
    finish(changed, texts.hosts_savedFor(account_.email));
  }
  Task<void> sendReset() {
    const auto sent = co_await hosts_->sendPasswordReset(account_);
    showAppToast(root(), sent ? texts.hosts_resetSent(account_.email) : apiErrorText(sent.error()));
  }
  // A copy, since save() and sendReset() still need it when the constructor's argument may be
  // gone.
  const HostModel account_;
  bool active_;
};

}  // namespace

void inviteHost(Component& asking) {
  std::ignore = showAppModal<bool>(asking.root(), [](Close<bool> close) { return make<InviteHost>(std::move(close)); });
}

void editHost(Component& asking, const HostModel& account) {
  std::ignore =
      showAppModal<bool>(asking.root(), [&](Close<bool> close) { return make<EditHost>(account, std::move(close)); });
}

}  // namespace app
