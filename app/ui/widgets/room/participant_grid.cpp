/*
 * Arranges the participants' tiles in pages and reports whose tiles can be seen. show() takes over
 * a scene and orders the tiles, goTo() turns the page, and both lead to refresh(), which keeps the
 * page within range, sets the arrows and reports changes through onVisible_. layout() then places
 * the tiles by position_, which glides towards page_ while a page is turned.
 */
#include "ui/widgets/room/participant_grid.h"

#include <algorithm>

#include "providers/gallery_prefs_provider.h"
#include "ui/widgets/room/gallery_layout.h"

using namespace ui;

namespace app {

constexpr std::chrono::milliseconds kTurn(280);

ParticipantGrid::ParticipantGrid(Pages pages, std::function<void(std::set<std::string>)> onVisible)
    : onVisible_(std::move(onVisible)) {
  const auto arrow = [this](const char* icon, const std::string& name, int step, GtkAlign side) {
    // The step may lead past either end, as goTo() clamps it.
    return iconButton(icon, name, "page-arrow", [this, step] { goTo(page_ + step); }, 22).align(side, kCenter);
  };
  previous_ = arrow("chevron_left", texts.hosts_previous, -1, kStart).id("previous-page");
  next_ = arrow("chevron_right", texts.hosts_next, 1, kEnd).id("next-page");
  waiting_ = column(8, {icon("person", 36), text(texts.room_waitingForParticipant).centered()});
  waiting_ = row(0, {waiting_.align(kCenter, kCenter).expand(true, true)}).css("waiting-tile");
  root().css("participant-grid").add({waiting_, previous_, next_});
  const auto sizes = galleryPageSizeProvider();
  const auto follow = [this, pages, sizes](auto&&...) {
    const bool isWide = isWideLayout();
    pageSize_ = pages == Pages::chosen ? sizes->state().of(isWide) : GalleryPageSize::optionsFor(isWide).back();
    refresh();
  };
  followLayout(root(), follow);
  watch(root(), sizes, follow);
}

// Rounds up: with 9 to a page, 9 tiles make (9 + 8) / 9 = 1 page and 10 make 2. An empty grid
// still counts as one page, so page 0 is valid at any time.
int ParticipantGrid::pages() const { return std::max(1, (int(tiles_.size()) + pageSize_ - 1) / pageSize_); }

void ParticipantGrid::show(const RoomScene& scene) {
  Participants order;
  // Two passes put the pinned people first and keep the given order within each group: from A, B
  // and C with B pinned comes B, A, C.
  for (const bool pinned : {true, false})
    std::ranges::copy_if(scene.participants, std::back_inserter(order),
                         [&](const auto& participant) { return pinned == scene.isPinned(*participant); });
  const auto before = std::exchange(tiles_, showTiles(root(), tiles_, order, scene));
  if (tiles_ == before) return;

  const auto isLocal = [](const auto* tile) { return tile->participant().isLocal; };
  // The own picture floats above the other one only if these two are alone in the meeting. With a
  // third person who has no tile here, both get ordinary places.
  floatsSelf_ = tiles_.size() == 2 && scene.everybody.size() <= 2 && std::ranges::count_if(tiles_, isLocal) == 1;
  // The order matters: the own tile goes above the other, then the arrows above all tiles, which
  // may be newer than they are.
  if (floatsSelf_) raise((*std::ranges::find_if(tiles_, isLocal))->root());
  raise(previous_);
  raise(next_);
  waiting_.visible(tiles_.empty());
  refresh();
}

void ParticipantGrid::goTo(int page) {
  page_ = std::clamp(page, 0, pages() - 1);
  // page_ changes at once, position_ takes 280 ms to follow.
  position_.moveTo(page_, kTurn);
  refresh();
  // By then the turn is over, and this refresh drops the people on the page that was left from the
  // visible ones.
  turned_.start(2 * kTurn, [this] { refresh(); });
}

void ParticipantGrid::refresh() {
  // When people leave, the last page may vanish. With 9 to a page and page_ at 2, a drop from 20
  // tiles to 9 leaves one page, and the grid jumps to page 0 without gliding.
  if (page_ >= pages()) position_.moveTo(page_ = pages() - 1, std::chrono::milliseconds(0));
  gtk_widget_queue_resize(root());
  previous_.visible(pages() > 1).enabled(page_ > 0);
  next_.visible(pages() > 1).enabled(page_ < pages() - 1);
  std::set<std::string> visible;
  // While a page is turned, people keep their faces on the one that goes.
  const auto isSeen = [this](int page) { return page == page_ || std::abs(page - position_.value()) < 1; };
  // Halfway from page 0 to 1 position_ is 0.5 and both pages count; at 1 the distance of page 0 is
  // no longer below 1.
  for (size_t i = 0; i < tiles_.size(); ++i)
    if (isSeen(int(i) / pageSize_)) visible.insert(tiles_[i]->participant().sid);
  if (visible == visible_) return;
  visible_ = std::move(visible);
  if (onVisible_) onVisible_(visible_);
}

void ParticipantGrid::layout(const GtkAllocation& area) {
  // Each gets the whole area, within which its alignment puts it in the middle or at an edge.
  for (GtkWidget* child : {waiting_, previous_, next_}) {
    GtkAllocation whole = area;
    gtk_widget_size_allocate(child, &whole);
  }
  const Rect whole{area.x, area.y, area.width, area.height};
  const auto place = [&](ParticipantTile* tile, const Rect& at) {
    // Tiles wholly outside the area are kept from being drawn and get no allocation.
    const bool isSeen = at.right() > area.x && at.x < whole.right();
    gtk_widget_set_child_visible(tile->root(), isSeen);
    GtkAllocation box{at.x, at.y, at.width, at.height};
    if (isSeen) gtk_widget_size_allocate(tile->root(), &box);
  };
  if (floatsSelf_) {
    for (auto* tile : tiles_) place(tile, tile->participant().isLocal ? placeSelfView(whole, rtl()) : whole);
    return;
  }
  if (tiles_.size() == 1) return place(tiles_.front(), whole);
  // A last page that isn't full is still reckoned with the slots of a full one: of 10 tiles with 9
  // to a page, the last has a count of 1 but 9 slots.
  const int slots = pages() > 1 ? pageSize_ : int(tiles_.size());
  for (int first = 0, page = 0; first < int(tiles_.size()); first += pageSize_, ++page) {
    const int count = std::min(pageSize_, int(tiles_.size()) - first);
    // With position_ at 0.25 page 1 lies 0.75 of a width and gap to the right, or to the left
    // where text runs from right to left.
    const int shift = int((page - position_.value()) * (area.width + kTileGap)) * (rtl() ? -1 : 1);
    const auto places = placeGallery(count, slots, {area.x + shift, area.y, area.width, area.height}, rtl());
    for (int i = 0; i < count; ++i) place(tiles_[first + i], places[i]);
  }
}

}  // namespace app
