// The user's contacts by name: to be looked through, changed and removed.
#pragma once

#include "providers/contact_provider.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

/// The contact whose form is open.
using EditedContact = ValueNotifier<std::optional<std::int64_t>>;

class ContactList : public ui::Component {
 public:
  enum class Form { narrow, wide };  // a wide one can be searched
  using Edit = std::function<void(const ContactModel&)>;
  ContactList(Form form, Edit edit, std::shared_ptr<EditedContact> edited);

 private:
  ui::El toolbar();
  void refresh();
  ui::El notice(const Contacts& found) const;  // null where there are rows to show
  ui::El contactRow(const ContactModel& contact);
  Task<void> remove(ContactModel contact);

  const std::shared_ptr<ContactsNotifier> contacts_ = contactsNotifierProvider();
  const Form form_;
  const Edit edit_;
  const std::shared_ptr<EditedContact> edited_;
  ui::TextField* search_ = nullptr;
  const ui::El count_ = ui::paragraph("", "secondary");
  ui::LongList* const rows_ = new ui::LongList;
  RowsAsRead<std::int64_t> rowsAsRead_;
  ui::El list_, notice_;
};

}  // namespace app
