#include "data/models/contact_model.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(ContactModel)

}  // namespace app
