// Adds somebody to the contacts, found among the service's users or typed; or changes a contact.
#pragma once

#include "providers/contact_provider.h"
#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class AddContactSheet : public ui::Component {
 public:
  /// Calls `done` after a successful save, and `cancel`, if there is one, after a press on the cross.
  AddContactSheet(const std::optional<ContactModel>& existing, std::function<void()> done,
                  std::function<void()> cancel = nullptr);
  /// Gives the keyboard to what one fills in first.
  void focus();
  /// Whether something would be lost with the form: a name or address that is another than at first.
  bool isChanged();

 private:
  enum class Mode { search, byEmail };

  ui::El searchPart();
  ui::El addressPart();
  void show(Mode mode);
  void search();
  void pick(const UserModel& user);
  Task<void> save();

  const std::shared_ptr<ContactsNotifier> contacts_ = contactsNotifierProvider();
  const std::optional<ContactModel> existing_;
  const std::function<void()> done_;
  AuthForm form_{[this] { return save(); }};
  std::optional<UserModel> picked_;
  ui::TextField* search_ = nullptr;
  SettingsRadioGroup<Mode>* modes_ = nullptr;
  ui::El searchPart_, addressPart_, results_;
  Timer pause_;  // while one types
};

/// In a sheet of its own, from the bottom of a narrow window.
void showAddContactSheet(GtkWidget* context, const std::optional<ContactModel>& existing = {});

}  // namespace app
