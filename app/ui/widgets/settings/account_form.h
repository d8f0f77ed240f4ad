// A form about the user's own account: a dialog over a wide window, a page in a narrow one.
//
//   class ChangePasswordPage : public AccountForm {
//    public:
//     explicit ChangePasswordPage(Close closeDialog = nullptr) : AccountForm(std::move(closeDialog)) {
//       show(texts.profileChangePassword, column(16, {form_.passwordField(...)}), texts.profileChangePassword);
//     }
//    private:
//     Task<void> save() override;
//     bool isChanged() override;
//   };
//   openAccountDialog<ChangePasswordPage>(root());
#pragma once

#include "services/api_error_text.h"
#include "toolkit/widgets/dismissal.h"
#include "ui/widgets/auth/auth_form_kit.h"
#include "ui/widgets/common/discard_question.h"
#include "ui/widgets/settings/settings_frame.h"

namespace app {

class AccountForm : public ui::Component {
 public:
  using Close = std::function<void()>;
  /// Without `closeDialog` it is a page.
  explicit AccountForm(Close closeDialog) : closeDialog_(std::move(closeDialog)) {
    if (!isDialog()) form_.putIconsAtCaptions();
  }

  /// Leaves the form, as its user asks. Does nothing while the form is being sent.
  void leave();
  /// The same without a button, by a slip perhaps: asks first if something would be lost.
  Task<void> dismiss();

 protected:
  virtual Task<void> save() = 0;
  /// Whether the user has changed something.
  virtual bool isChanged() = 0;
  bool isDialog() const { return closeDialog_ != nullptr; }
  /// `start` and `end` are for the header of the page.
  void show(const std::string& title, ui::El fields, const std::string& saveLabel, ui::El start = nullptr,
            ui::El end = nullptr);
  /// Closes the form once it is done, and shows this message.
  void finish(const std::string& message);
  /// Locks the form until the answer has come. False: it was refused, and the reason has been shown.
  template <class Answer>
  Task<bool> send(Task<Result<Answer>> request) {
    form_.lock(true, true);
    const Result<Answer> answer = co_await std::move(request);
    form_.lock(false, false);
    if (!answer) showAppToast(root(), apiErrorText(answer.error()));
    co_return answer.has_value();
  }

  AuthForm form_{[this] { return save(); }};

 private:
  void close();
  const Close closeDialog_;
  // What is being sent arrives, even if the form is closed.
  UnsavedChanges unsaved_{*this, [this] { return !form_.isLocked() && isChanged(); }};
};

namespace detail {
ui::El accountDialog(ui::El form);
ui::Rect placeAccountDialog(ui::Size window, ui::El dialog);
}  // namespace detail

template <class Form>
void openAccountDialog(GtkWidget* context) {
  auto& layers = ui::Layers::of(context);
  auto* form = new Form(layers.closeNext());
  const ui::El dialog = detail::accountDialog(form->root());
  ui::dismissThrough(dialog, [form] { return form->dismiss(); });
  layers.open({.content = dialog,
               .place = detail::placeAccountDialog,
               .barrier = "dim",
               .dismiss = [form] { form->leave(); },
               .owner = context});
}

}  // namespace app
