/*
 * Lays out the photos of a message and loads a small picture for each. A single photo keeps its
 * own shape, while several share a grid of fixed width that shows at most four. Each Photo starts
 * with a spinner and asks the shared picture store for its picture. The store is given fetchSmall
 * as the way to get it: first the links, then the image. What comes back decides whether the
 * photo, a file tile or an icon takes the place of the spinner.
 */
#include "ui/widgets/room/chat/chat_photos.h"

#include <cmath>

#include "ui/widgets/common/picture_decoder.h"
#include "ui/widgets/room/chat/chat_file_tile.h"
#include "ui/widgets/room/chat/chat_gallery.h"
#include "ui/widgets/room/chat/picture_view.h"

using namespace ui;

namespace app {
namespace {

using Photos = std::vector<ChatAttachment>;
using Place = std::shared_ptr<const ChatPlace>;

constexpr Size kUnknown{200, 150}, kRefused{200, 120}, kLeast{60, 60}, kMost{240, 300};
constexpr int kSmall = 600;  // pixels of the longer side, also for fine displays
constexpr int kGridWidth = 236, kGap = 3;

/// How large a photo of this shape is shown.
Size shownSize(double width, double height) {
  // The 1 keeps small photos from being enlarged. A photo of 1200 x 400 gets the scale 0.2 and is
  // shown as 240 x 80. One of 4000 x 100 would be only 6 high, and the clamp raises that to 60.
  const double scale = std::min({1., kMost.width / width, kMost.height / height});
  return {std::clamp(int(std::lround(width * scale)), kLeast.width, kMost.width),
          std::clamp(int(std::lround(height * scale)), kLeast.height, kMost.height)};
}

// Tells load() why there is no picture, since the store hands back only the picture itself. Both
// stay false if fetchSmall doesn't run.
struct Loaded {
  bool isRefused = false, isFile = false;  // it can't be seen, only downloaded
};

Task<Picture> fetchSmall(Lifetime::Flag asker, std::shared_ptr<ChatLinks> links, ChatAttachment photo,
                         std::shared_ptr<Loaded> how) {
  const auto found = co_await links->of(photo);
  how->isRefused = !found && isRefusal(found.error());
  how->isFile = found && !found->viewUrl;
  // Has to come before the next line, where viewUrl is read even if there is a thumbnail.
  if (!found || !found->viewUrl) co_return nullptr;
  co_return co_await fetchPictureFor(asker, found->thumbnailUrl.value_or(*found->viewUrl), kSmall);
}

/// One of a message's photos. Without a size it has its own shape.
class Photo : public Component {
 public:
  Photo(Place place, const std::string& message, Photos photos, std::size_t index,
        std::optional<Size> size = std::nullopt)
      : place_(std::move(place)),
        name_(message + " " + std::to_string(index)),
        photos_(std::move(photos)),
        index_(index),
        size_(size) {
    const ChatAttachment& photo = photos_[index_];
    // A missing size or one of zero counts as unknown, so shownSize() never divides by zero.
    const bool isKnown = photo.width.value_or(0) > 0 && photo.height.value_or(0) > 0;
    // The size of a grid cell goes first, then the shape told by the message, and else a stand-by
    // area until the picture has arrived.
    const Size area = size_ ? *size_ : isKnown ? shownSize(double(*photo.width), double(*photo.height)) : kUnknown;
    view_ = new PictureView(area);
    view_->show(spinner(20), area);
    // In a grid the corners are clipped by the wrapper that chatPhotos() puts around all cells.
    if (!size_) view_->clipRadius = 10;
    setRoot(column(0, {pressable(view_->root(), photo.fileName, "chat-photo", [this] {
                         showChatGallery(listAround(root()), photos_, index_, place_->links);
                       }).id("chat-photo")}));
    spawn(load());
  }

 private:
  Task<void> load() {
    const ChatAttachment& photo = photos_[index_];
    const auto how = std::make_shared<Loaded>();
    // The flag handed to the fetch is the lifetime of the store, not of this widget. The photo is
    // captured by copy.
    const Picture picture = co_await place_->pictures->get(
        name_, [=, this] { return fetchSmall(place_->pictures->lifetime(), place_->links, photo, how); });
    if (picture) {
      const double width = gdk_pixbuf_get_width(picture.get()), height = gdk_pixbuf_get_height(picture.get());
      view_->show(picture, size_.value_or(shownSize(width, height)));
    } else if (how->isFile && !size_) {
      // Clearing the root takes the picture view away, so view_ must not be used after this. A
      // grid cell has no room for the tile and gets an icon below.
      root().clear().add(chatFileTile(photo, place_->links).visible(true));
    } else {
      view_->show(icon(how->isRefused ? "lock-fill" : "broken_image", size_ ? 18 : 28), size_.value_or(kRefused));
    }
  }

  const Place place_;
  const std::string name_;
  const Photos photos_;
  const std::size_t index_;
  const std::optional<Size> size_;
  PictureView* view_;
};

// Needs two photos or more. One alone is handled by chatPhotos().
El grid(const Photos& photos, const std::string& message, const Place& place) {
  const auto cell = [&](std::size_t index, int width, int height) {
    return make<Photo>(place, message, photos, index, Size{width, height});
  };
  // The second part takes the pixel lost in halving: 116 + 3 + 117 = 236.
  constexpr int kHalf = (kGridWidth - kGap) / 2, kRest = kGridWidth - kGap - kHalf;
  if (photos.size() == 2) return row(kGap, {cell(0, kHalf, 146), cell(1, kRest, 146)});
  if (photos.size() == 3) {
    // Of the 233 pixels without the gap, 139 go to the large photo and 94 to the two small ones,
    // which are 84 and 85 high.
    constexpr int kLarge = (kGridWidth - kGap) * 3 / 5, kSmallOnes = kGridWidth - kGap - kLarge, kHeight = 172;
    constexpr int kUpper = (kHeight - kGap) / 2;
    return row(kGap, {cell(0, kLarge, kHeight),
                      column(kGap, {cell(1, kSmallOnes, kUpper), cell(2, kSmallOnes, kHeight - kGap - kUpper)})});
  }
  El last = cell(3, kRest, kRest);
  if (photos.size() > 4) {
    auto* covered = new Custom;
    // Counts only the photos that have no cell: with 7 photos the fourth is covered by "+3".
    const El more = text("+" + std::to_string(photos.size() - 4), "chat-more-photos").centered();
    // Keeps the plus sign in front of the number in right-to-left languages too.
    gtk_widget_set_direction(more, GTK_TEXT_DIR_LTR);
    covered->root().add({last, more});
    last = covered->root();
  }
  return column(kGap,
                {row(kGap, {cell(0, kHalf, kHalf), cell(1, kRest, kHalf)}), row(kGap, {cell(2, kHalf, kRest), last})});
}

}  // namespace

// Expects at least one photo, as both ways read the first one.
El chatPhotos(const Photos& photos, const std::string& message, const Place& place) {
  if (photos.size() == 1) return make<Photo>(place, message, photos, 0).align(kStart);
  auto* rounded = new Custom;
  rounded->clipRadius = 12;
  rounded->root().add(grid(photos, message, place));
  return rounded->root().align(kStart);
}

}  // namespace app
