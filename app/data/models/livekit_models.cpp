/*
 * Defines the records for the token request and its response.
 */
#include "data/models/livekit_models.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(LiveKitTokenRequest)
DEFINE_RECORD(LiveKitTokenResponse)

}  // namespace app
