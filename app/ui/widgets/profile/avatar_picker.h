// How the user gets a new picture: from a file or the camera, and cut out as they like.
//
//   auto photo = co_await pickAndCropAvatar(*this, cameraButton_);
//   if (!photo.empty()) co_await uploadAvatar(std::move(photo));
#pragma once

#include "providers/auth/auth_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// PNG or JPEG, a square of at most 512. Empty: there is none, and the user knows why. The menu hangs from `anchor`.
Task<std::vector<std::uint8_t>> pickAndCropAvatar(ui::Component& asking, ui::El anchor = nullptr);

Task<Result<>> uploadAvatar(std::vector<std::uint8_t> picture);

/// Lets the user choose a picture, and saves it at once. Says how it went.
Task<void> changeProfilePicture(ui::Component& asking);

}  // namespace app
