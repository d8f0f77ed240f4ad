/*
 * Builds the preview card for a link in a message. The component starts as a hidden column, and a
 * coroutine fills it in two stages: first the words, which make it visible, then the picture, if
 * the page names one and it can be fetched. Without a preview the column stays hidden, and without
 * a picture the card keeps its words alone.
 */
#include "ui/widgets/room/chat/chat_link_card.h"

#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "toolkit/widgets/long_text.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/open_link.h"
#include "ui/widgets/common/picture_decoder.h"
#include "ui/widgets/room/chat/picture_view.h"

using namespace ui;

namespace app {
namespace {

constexpr Size kPicture{250, 120};
constexpr int kLargestSide = 600;

// Falls back from the page's own site name to the host, and to the whole address if that can't be
// parsed or has no host.
std::string siteOf(const ChatLinkPreview& page, const std::string& address) {
  if (page.siteName) return *page.siteName;
  const auto uri = Uri::parse(address);
  return uri && !uri->host.empty() ? uri->host : address;
}

class LinkCard : public Component {
 public:
  LinkCard(std::string address, const ChatPlace& place)
      : address_(std::move(address)), links_(place.links), pictures_(place.pictures) {
    setRoot(column(0).css("link-place").visible(false));
    spawn(load());
  }

 private:
  Task<void> load() {
    const auto page = co_await links_->preview(address_);
    if (!page) co_return;
    const El words = column(2, {text(upperCase(siteOf(*page, address_)), "link-site")}).css("link-words");
    if (page->title) words.add(inLines(2, paragraph(*page->title, "link-title")));
    if (page->description) words.add(inLines(2, paragraph(*page->description, "link-description")));
    auto* card = new Custom;
    card->clipRadius = 10;
    // Kept in a variable of its own because the picture is put into this column later.
    const El content = column(0, {words});
    card->root().add(content);
    root().add(pressable(card->root(), page->title.value_or(address_), "chat-tile link-card",
                         [this] { return openLink(root(), address_); })
                   .size(kPicture.width, -1)
                   .id("link-card"));
    // Shown before the picture is asked for, so a slow or failed picture doesn't hold back the
    // words.
    root().visible(true);
    if (!page->imageUrl) co_return;
    // The lifetime passed on is that of the cache, not of this card, since the cache belongs to
    // the whole place. bind_front keeps its own copy of the address.
    const Picture picture = co_await pictures_->get(
        *page->imageUrl, std::bind_front(fetchPictureFor, pictures_->lifetime(), *page->imageUrl, kLargestSide));
    if (!picture) co_return;
    auto* view = new PictureView(kPicture);
    view->show(picture);
    // Packing puts the picture after the words, and the reorder below moves it to position 0,
    // above them.
    gtk_box_pack_start(content.as<GtkBox>(), view->root().visible(true), FALSE, FALSE, 0);
    gtk_box_reorder_child(content.as<GtkBox>(), view->root(), 0);
  }

  const std::string address_;
  const std::shared_ptr<ChatLinks> links_;
  const std::shared_ptr<PictureCache> pictures_;
};

}  // namespace

El chatLinkCard(const std::string& address, const ChatPlace& place) { return make<LinkCard>(address, place); }

}  // namespace app
