/*
 * Edits the user's first and last name and picture in one form. known_ holds the names last heard
 * from the service, and comparing the fields with it tells both whether there is something to save
 * and whether a change from elsewhere may overwrite a field. A chosen photo waits in photo_ and is
 * shown at once, but it is sent only with the names on saving.
 */
#include "ui/pages/profile/edit_profile_page.h"

#include <algorithm>

#include "core/utils/text.h"
#include "toolkit/async/keep_running.h"
#include "ui/widgets/profile/avatar_picker.h"

using namespace ui;

namespace app {

namespace {

constexpr const char *kFirstName = "first-name", *kLastName = "last-name";

// Both keys are there even without a user or a name, with an empty text, so a loop over the result
// reaches both fields.
std::map<std::string, std::string> namesOf(const AuthState& auth) {
  const UserModel* user = auth.user();
  return {{kFirstName, user ? user->firstName.value_or("") : ""}, {kLastName, user ? user->lastName.value_or("") : ""}};
}

/// A control in the lower corner of the picture.
class WithCorner : public Custom {
 public:
  WithCorner(El picture, El corner) { root().add({picture, corner.align(kEnd, kEnd)}).align(kCenter); }
};

/// Saves everything, even if the window is closed meanwhile.
Task<Result<>> saveProfile(std::shared_ptr<AuthNotifier> auth, std::string first, std::string last,
                           std::vector<std::uint8_t> photo) {
  const KeepRunning untilSaved;
  auto saved = co_await auth->updateUserProfile(std::move(first), std::move(last));
  // The names go first, and if that fails the photo isn't sent. Otherwise the result of the upload
  // becomes the result of the whole.
  if (saved && !photo.empty()) saved = co_await uploadAvatar(std::move(photo));
  co_return saved;
}

// Spaces alone count as missing.
AuthForm::Rule required(const char* message) {
  return [message](const std::string& value) -> std::string { return trimmed(value).empty() ? message : ""; };
}

}  // namespace

EditProfilePage::EditProfilePage(Close closeDialog)
    : AccountForm(std::move(closeDialog)), known_(namesOf(auth_->state())) {
  const auto field = [this](const char* id, const char* label, const char* missing) {
    return form_.field({.id = id, .label = label, .value = known_[id], .icon = "person"}, required(missing));
  };
  const El fields = column(16, {avatar(), field(kFirstName, texts.authFirstName, texts.profileFirstNameRequired),
                                field(kLastName, texts.authLastName, texts.profileLastNameRequired)});
  show(isDialog() ? texts.profileEditProfile : texts.settings_myProfile, fields, texts.profileSaveChanges);
  form_[kFirstName].focus();
  // Comes after the fields and avatar(), as follow() uses both: avatar() leaves face_ empty, and
  // it is showAvatar() that fills it.
  watch(root(), auth_, [this](const AuthState& auth) { follow(auth); });
}

El EditProfilePage::avatar() {
  face_ = column(0);
  camera_ = iconButton(
      "photo_camera-fill", texts.room_tileEditProfilePicture, "avatar-camera", [this] { return changePhoto(); }, 18);
  return make<WithCorner>(face_, form_.control(camera_.id("change-photo")));
}

void EditProfilePage::showAvatar() {
  const UserModel* user = auth_->state().user();
  face_.clear().add(
      make<UserAvatar>(UserAvatarOptions{.radius = isDialog() ? 46. : 56.,
                                         .profilePictureUrl = user ? user->profilePictureUrl.value_or("") : "",
                                         .label = user ? user->initials() : "",
                                         .image = photo_}));
}

/// Shows a name that was changed on another device, unless the user is changing it here.
void EditProfilePage::follow(const AuthState& auth) {
  for (const auto& [id, name] : namesOf(auth)) {
    // With "Ann" known and still in the field, a new "Anna" replaces it. If the user has typed
    // "Annie" meanwhile, the field stays as it is.
    if (form_[id].value() == known_[id] && name != known_[id]) form_[id].setValue(name);
    // Must come after the field is set: "Anna" is then known and doesn't count as the user's
    // change. A typed "Annie" becomes known once the service reports it, too.
    if (trimmed(form_[id].value()) == name) known_[id] = name;
  }
  showAvatar();
}

Task<void> EditProfilePage::changePhoto() {
  auto photo = co_await pickAndCropAvatar(*this, camera_);
  // Nothing was picked, so a photo chosen earlier stays.
  if (photo.empty()) co_return;
  photo_ = std::move(photo);
  showAvatar();
}

bool EditProfilePage::isChanged() {
  const auto isOther = [this](const auto& known) { return form_[known.first].value() != known.second; };
  return !photo_.empty() || std::ranges::any_of(known_, isOther);
}

Task<void> EditProfilePage::save() {
  if (!form_.validate()) co_return;
  const std::string first = trimmed(form_[kFirstName].value()), last = trimmed(form_[kLastName].value());
  // photo_ is copied and not moved, so after a failure it is still shown and can be sent again.
  if (co_await send(saveProfile(auth_, first, last, photo_))) finish(texts.profileUpdatedSuccess);
}

}  // namespace app
