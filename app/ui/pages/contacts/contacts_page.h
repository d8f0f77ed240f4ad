// The people whom the user meets often. In a wide window, the form for them stands beside the list.
#pragma once

#include "ui/widgets/common/discard_question.h"
#include "ui/widgets/contacts/add_contact_sheet.h"
#include "ui/widgets/contacts/contact_list.h"

namespace app {

class ContactsPage : public ui::Component {
 public:
  ContactsPage();

 private:
  ui::El narrow();
  ui::El wide();
  Task<void> reload();
  Task<void> change(ContactModel contact);
  void edit(const std::optional<ContactModel>& contact);
  void showForm(const std::optional<ContactModel>& contact);

  const std::shared_ptr<ContactsNotifier> contacts_ = contactsNotifierProvider();
  const std::shared_ptr<EditedContact> edited_ = std::make_shared<EditedContact>();
  ui::El form_;                       // of the wide page
  AddContactSheet* sheet_ = nullptr;  // in it
  UnsavedChanges unsaved_{*this, [this] { return form_ && sheet_->isChanged(); }};
};

}  // namespace app
