/*
 * Defines the record code for the sign-in, registration and password structs that the header
 * declares with RECORD.
 */
#include "data/models/auth_models.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(LoginRequest)
DEFINE_RECORD(RegisterRequest)
DEFINE_RECORD(ResetPasswordRequest)
DEFINE_RECORD(ChangePasswordRequest)
DEFINE_RECORD(AuthResponse)
DEFINE_RECORD(RegisterResponse)
DEFINE_RECORD(RefreshTokenResponse)

}  // namespace app
