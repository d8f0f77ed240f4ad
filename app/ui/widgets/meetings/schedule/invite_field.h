// Whom the host invites. Contacts are found by name or address; other people are added by their address.
#pragma once

#include "providers/contact_provider.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/meetings/schedule/schedule_rows.h"

namespace app {

class InviteField : public ui::Component {
 public:
  explicit InviteField(SchedulePtr schedule);
  void focus() { field_->focus(); }

 private:
  void type();
  void enter();
  void add(const Invitee& person);
  void remove(const Invitee& person);
  void show(const Invitees& people);
  ui::El personRow(const Invitee& person);
  void suggest();
  bool handleKey(const GdkEventKey& key);
  void followKeyboard();
  const Contacts& contacts() const;

  const SchedulePtr schedule_;
  const std::shared_ptr<ContactsNotifier> contacts_ = contactsNotifierProvider();
  ui::TextField* const field_;
  ui::LongList* const matches_ = new ui::LongList;
  ui::El clear_, card_, list_, none_, people_;
  bool filling_ = false;  // the client fills in the field, and nobody types
  bool used_ = false;     // the keyboard is in the field or among the suggestions
  Timer settles_;
};

}  // namespace app
