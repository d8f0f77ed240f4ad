// The people whom the user meets often. In a wide window, the form for them stands beside the list.
#pragma once

#include "ui/widgets/contacts/contact_list.h"

namespace app {

class AddContactSheet;

class ContactsPage : public ui::Component {
 public:
  ContactsPage();

 private:
  ui::El narrow();
  ui::El wide();
  Task<void> reload();
  Task<void> change(ContactModel contact);
  /// Asks the user if something would be lost.
  Task<bool> mayDropForm();
  void edit(const std::optional<ContactModel>& contact);
  void showForm(const std::optional<ContactModel>& contact);

  const std::shared_ptr<ContactsNotifier> contacts_ = contactsNotifierProvider();
  const std::shared_ptr<EditedContact> edited_ = std::make_shared<EditedContact>();
  ui::El form_;                         // of the wide page
  AddContactSheet* sheet_ = nullptr;    // in it
  Subscription asked_;                  // before the user is taken elsewhere
  std::optional<Future<bool>> answer_;  // to the open question, shared by all that would drop the form
};

}  // namespace app
