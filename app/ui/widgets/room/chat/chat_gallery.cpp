/*
 * Shows the photos of one message in a dialog that fills the window. An index says which photo is
 * current, and the buttons, the arrow keys and the picture's own step callback all change it
 * through go(), which brings the counter and arrows up to date and starts a load. Loads are
 * coroutines that may end in another order than they began, so each compares its index with the
 * current one before it touches the screen. The index handed in must lie within the list, because
 * the constructor loads that photo at once.
 */
#include "ui/widgets/room/chat/chat_gallery.h"

#include "core/utils/hand_over.h"
#include "ui/widgets/common/picture_decoder.h"
#include "ui/widgets/room/chat/zoomed_picture.h"

using namespace ui;

namespace app {
namespace {

constexpr int kLargestSide = 4096;
constexpr std::size_t kKept = 100 << 20;  // of the photos seen last, to go back to
constexpr double kKeyStep = 1.25;

class Gallery : public Custom {
 public:
  Gallery(std::vector<ChatAttachment> photos, std::size_t first, std::shared_ptr<ChatLinks> links, Close<bool> close)
      : photos_(std::move(photos)), links_(std::move(links)), index_(first) {
    const El download = iconButton("download", texts.chat_download, "gallery-button", [this] { return save(); });
    const El end = iconButton("close", texts.commonClose, "gallery-button", [close] { close(true); });
    before_ = iconButton("chevron_left", texts.hosts_previous, "gallery-button", [this] { go(-1); }, 32);
    after_ = iconButton("chevron_right", texts.hosts_next, "gallery-button", [this] { go(1); }, 32);
    // Arrow keys do the same. A button that rests at the last photo would take the keyboard along.
    for (const El arrow : {before_, after_}) gtk_widget_set_can_focus(arrow, FALSE);
    root().css("gallery dark").role(ATK_ROLE_DIALOG).label(texts.chat_typeImage).id("chat-gallery");
    root().add({picture_->root(), sign_, download.id("gallery-download").align(kStart, kStart),
                end.id("gallery-close").align(kEnd, kStart), before_.align(kStart, kCenter),
                after_.id("gallery-next").align(kEnd, kCenter), counter_.id("gallery-counter").align(kCenter, kEnd)});
    onEvent(root(), "key-press-event", [this](GdkEvent* event) { return handleKey(event->key.keyval); });
    on(root(), "map", [this] { giveKeyboard(root()); });  // else the first arrow key would look for a button
    // A step of 0 passes both bounds checks in go() and so shows the first photo. This comes last
    // because go() already needs both arrows.
    go(0);
  }

 private:
  void go(int step) {
    if ((step < 0 && index_ == 0) || (step > 0 && index_ + 1 == photos_.size())) return;
    // A step of -1 becomes the largest size_t, and the unsigned sum wraps around: index 2 turns
    // into 1. The check above keeps index 0 from wrapping to a huge number.
    index_ += std::size_t(step);
    counter_.text(std::to_string(index_ + 1) + " / " + std::to_string(photos_.size()));
    before_.enabled(index_ > 0).visible(photos_.size() > 1);
    after_.enabled(index_ + 1 < photos_.size()).visible(photos_.size() > 1);
    // The old photo goes at once, so that it doesn't stand under the new number while the next one
    // loads.
    picture_->show(nullptr);
    showSign(spinner(32));
    spawn(load(index_));
  }

  void showSign(El sign) { sign_.clear().add(sign.align(kCenter, kCenter).expand(true, true)); }

  // Takes the index by value, since index_ may move on while this waits.
  Task<void> load(std::size_t index) {
    // fetch() can only return a picture or null, so it reports through this flag why there is
    // none. The flag is shared because both coroutines use it.
    const auto isRefused = std::make_shared<bool>(false);
    const Picture picture = co_await pictures_.get(
        std::to_string(index), [=, this] { return fetch(lifetime(), links_, photos_[index], isRefused); });
    // Somebody who goes from photo 0 to photo 1 before the first has arrived has index_ 1 when
    // load(0) resumes. Its result is dropped here, and load(1) shows its own.
    if (index != index_) co_return;
    picture_->show(picture);
    picture ? void(sign_.clear()) : showSign(icon(*isRefused ? "lock-fill" : "broken_image", 64));
  }

  // Static, with copies of all it needs in its own coroutine frame, so it doesn't reach into the
  // gallery's members after a wait.
  static Task<Picture> fetch(Lifetime::Flag asker, std::shared_ptr<ChatLinks> links, ChatAttachment photo,
                             std::shared_ptr<bool> isRefused) {
    const auto found = co_await links->of(photo);
    *isRefused = !found && isRefusal(found.error());
    // Both a failed lookup and a photo without a view address end in null. Only a refusal has set
    // the flag by then, so the others get the broken image.
    if (!found || !found->viewUrl) co_return nullptr;
    co_return co_await fetchPictureFor(asker, *found->viewUrl, kLargestSide);
  }

  Task<void> save() {
    // Read before the first co_await: GTK knows this time only while it handles the click.
    const guint32 pressedAt = gtk_get_current_event_time();
    const auto links = co_await links_->of(photos_[index_]);
    if (!links) {
      showAppToast(root(), fileFailure(links.error()));
    } else if (!co_await openExternally(links->downloadUrl.value_or(""), pressedAt)) {
      showAppToast(root(), texts.chat_accessDenied);
    }
  }

  // Returns whether the key was used. Left and right count as used even at either end of the list,
  // where go() does nothing. In a right-to-left layout forward is -1, so the left arrow calls
  // go(1).
  bool handleKey(guint key) {
    const int forward = rtl() ? -1 : 1;
    if (key == GDK_KEY_Left) return go(-forward), true;
    if (key == GDK_KEY_Right) return go(forward), true;
    const bool enlarges = key == GDK_KEY_plus || key == GDK_KEY_KP_Add || key == GDK_KEY_equal;
    if (!enlarges && key != GDK_KEY_minus && key != GDK_KEY_KP_Subtract) return false;
    // One step in and one step out cancel each other: 1 becomes 1.25, and 1.25 * 0.8 is 1 again.
    picture_->zoom(picture_->factor() * (enlarges ? kKeyStep : 1 / kKeyStep));
    return true;
  }

  const std::vector<ChatAttachment> photos_;
  const std::shared_ptr<ChatLinks> links_;
  std::size_t index_;
  PictureCache pictures_{kKept};
  ZoomedPicture* const picture_ = new ZoomedPicture([this](int step) { go(step); }, {.least = .8, .most = 4});
  const El sign_ = row(0).align(kCenter, kCenter), counter_ = text("", "gallery-counter");
  El before_, after_;
};

}  // namespace

void showChatGallery(GtkWidget* context, std::vector<ChatAttachment> photos, std::size_t first,
                     std::shared_ptr<ChatLinks> links) {
  const auto build = [&](Close<bool> close) { return make<Gallery>(photos, first, links, std::move(close)); };
  const auto whole = [](Size window, El) { return Rect{0, 0, window.width, window.height}; };
  std::ignore = ask<bool>(context, build, {.place = whole, .barrier = "black"});
}

}  // namespace app
