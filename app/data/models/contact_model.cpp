/*
 * Defines the contact record and takes its initials from the name alone.
 */
#include "data/models/contact_model.h"

#include "core/utils/initials.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(ContactModel)

std::string ContactModel::initials() const { return initialsOf(contactName); }

}  // namespace app
