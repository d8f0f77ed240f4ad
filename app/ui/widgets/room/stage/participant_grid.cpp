/*
 * Places the tiles of a meeting on pages and moves between these. show() takes a new scene, lets
 * the order decide who stands where and reuses the tiles there are; refresh() then brings page
 * number, arrows and the set of visible people up to date, and layout() puts each tile where the
 * sliding position says. page_ is the page aimed at, position_ the one being drawn, and they
 * differ while a page turns. Speakers, hands and arrows all end in show() or goTo(), so a change
 * of page or order has to pass through one of them.
 */
#include "ui/widgets/room/stage/participant_grid.h"

#include <algorithm>
#include <cmath>

#include "providers/preferences/gallery_prefs_provider.h"
#include "ui/widgets/room/stage/gallery_layout.h"

using namespace ui;

namespace app {

constexpr std::chrono::milliseconds kTurn(280);

ParticipantGrid::ParticipantGrid(Pages pages, std::function<void(std::set<std::string>)> onVisible)
    : isGallery_(pages == Pages::chosen), onVisible_(std::move(onVisible)) {
  // The lambda reads page_ when the arrow is clicked, so the step starts from the page of that
  // moment.
  const auto arrow = [this](const char* icon, const std::string& name, int step, GtkAlign side) {
    return iconButton(icon, name, "page-arrow", [this, step] { goTo(page_ + step); }, 22).align(side, kCenter);
  };
  previous_ = arrow("chevron_left", texts.hosts_previous, -1, kStart).id("previous-page");
  next_ = arrow("chevron_right", texts.hosts_next, 1, kEnd).id("next-page");
  waiting_ = column(8, {icon("person", 36), text(texts.room_waitingForParticipant).centered()});
  waiting_ = row(0, {waiting_.align(kCenter, kCenter).expand(true, true)}).css("waiting-tile");
  root().css("participant-grid").add({waiting_, previous_, next_});
  const auto sizes = galleryPageSizeProvider();
  // Serves both the layout and the page size, hence the open argument list. pageSize_ starts at 0
  // and pages() divides by it, so this has to run before anybody asks for pages().
  const auto follow = [this, pages, sizes](auto&&...) {
    isWide_ = isWideLayout();
    pageSize_ = pages == Pages::chosen ? sizes->state().of(isWide_) : GalleryPageSize::optionsFor(isWide_).back();
    refresh();
  };
  followLayout(root(), follow);
  watch(root(), sizes, follow);
  letTurnByHand();
  // Takes the page provider and not the grid, which is going away; the shared page returns to its
  // default.
  if (isGallery_) on(root(), "destroy", [page = galleryPageProvider()] { page->set({}); });
}

// Rounds up, and an empty grid still has one page: 10 tiles at 9 to a page give 18 / 9 = 2.
int ParticipantGrid::pages() const { return std::max(1, (int(tiles_.size()) + pageSize_ - 1) / pageSize_); }

void ParticipantGrid::show(const RoomScene& scene) {
  scene_ = scene;
  // The former list may now hold tiles that showTiles() has destroyed, so it is good for comparing
  // pointers and nothing else.
  const auto before = std::exchange(tiles_, showTiles(root(), tiles_, order_.of(scene), scene));
  followSpeaker();
  if (tiles_ == before) return;

  const auto isLocal = [](const auto* tile) { return tile->participant().isLocal; };
  // The user's own tile floats only in a real call of two: with a third person in the meeting
  // whose tile is not shown here, it stays an ordinary tile.
  floatsSelf_ = tiles_.size() == 2 && scene.everybody.size() <= 2 && std::ranges::count_if(tiles_, isLocal) == 1;
  raiseWhatFloats();
  waiting_.visible(tiles_.empty());
  refresh();
}

// Order matters: the arrows are raised last, so that the floating tile does not cover them.
void ParticipantGrid::raiseWhatFloats() {
  for (auto* tile : tiles_)
    if (floatsSelf_ && tile->participant().isLocal) raise(tile->root());
  raise(previous_);
  raise(next_);
}

// Asks whether a speaker on another page should come to this one. If the order has changed, show()
// runs again and leads back here, until no more moves are reported. A wait that is no longer asked
// for is stopped.
void ParticipantGrid::followSpeaker() {
  const auto step =
      order_.bringSpeaker(order_.of(scene_), scene_, page_ * pageSize_, pageSize_, GalleryOrder::Clock::now());
  if (step.lookAgain)
    speaker_.start(*step.lookAgain, [this] { followSpeaker(); });
  else
    speaker_.stop();
  if (step.moved) show(scene_);
}

/// One page at a time, sideways: with a finger, the mouse, or two fingers on a touchpad.
void ParticipantGrid::letTurnByHand() {
  GtkGesture* swipe = gtk_gesture_swipe_new(root());
  // The gesture belongs to its creator, not to the widget, so the root keeps it and lets go of it
  // when it is finalized.
  g_object_set_data_full(root().as<GObject>(), "swipe", swipe, g_object_unref);
  auto swiped = +[](GtkGestureSwipe*, double across, double down, ParticipantGrid* self) {
    constexpr int kQuick = 300;  // pixels in a second
    // Both numbers are speeds. A finger going left has a negative one and asks for the page to the
    // right.
    if (std::abs(across) > std::max<double>(kQuick, std::abs(down))) self->turn(across < 0);
  };
  g_signal_connect(swipe, "swipe", G_CALLBACK(swiped), this);
  onEvent(root(), "scroll-event", [this](GdkEvent* event) {
    double across = 0, down = 0;
    if (!gdk_event_get_scroll_deltas(event, &across, &down)) {
      // A wheel without fine deltas counts as one whole step, which is enough to turn a page at
      // once.
      const auto direction = event->scroll.direction;
      across = direction == GDK_SCROLL_RIGHT ? 1 : direction == GDK_SCROLL_LEFT ? -1 : 0;
    }
    // Returning false leaves the event to others, so that scrolling up and down still works around
    // the gallery.
    if (pages() == 1 || std::abs(across) <= std::abs(down)) return false;
    // The fingers go on for a while after the page has turned.
    if (!scrolling_.running()) scrolled_ = 0;
    // The timer does nothing when it ends; it only tells whether the last event was less than 150
    // ms ago.
    scrolling_.start(std::chrono::milliseconds(150), [] {});
    const double before = std::exchange(scrolled_, scrolled_ + across);
    // Turns as the sum passes 1: with steps of .4 it goes from .8 to 1.2 and turns, while the
    // next, from 1.2 to 1.6, does not.
    if (std::abs(before) < 1 && std::abs(scrolled_) >= 1) turn(scrolled_ > 0);
    return true;
  });
}

// In a right-to-left language the next page lies to the left, so the step changes its sign.
void ParticipantGrid::turn(bool toTheRight) { goTo(page_ + (toTheRight == rtl() ? -1 : 1)); }

void ParticipantGrid::goTo(int page) {
  page = std::clamp(page, 0, pages() - 1);
  if (std::exchange(page_, page) == page) return;
  // Must come before followSpeaker(), so that the order knows of the user's wish when it is asked
  // about a speaker.
  order_.pageTurned(GalleryOrder::Clock::now());
  position_.moveTo(page_, kTurn);
  refresh();
  followSpeaker();
  // Runs well after the slide has ended. Only then does the former page count as unseen, and its
  // people leave the visible set.
  turned_.start(2 * kTurn, [this] { refresh(); });
}

void ParticipantGrid::refresh() {
  // When people leave, the last page may vanish; the grid then jumps to the new last one without
  // sliding.
  if (page_ >= pages()) position_.moveTo(page_ = pages() - 1, std::chrono::milliseconds(0));
  gtk_widget_queue_resize(root());
  previous_.visible(pages() > 1).enabled(page_ > 0);
  next_.visible(pages() > 1).enabled(page_ < pages() - 1);
  if (isGallery_) galleryPageProvider()->set({page_, pages()});
  std::set<std::string> visible;
  // While a page is turned, people on the one that goes keep their pictures.
  const auto isSeen = [this](int page) { return page == page_ || std::abs(page - position_.value()) < 1; };
  for (size_t i = 0; i < tiles_.size(); ++i)
    if (isSeen(int(i) / pageSize_)) visible.insert(tiles_[i]->participant().sid);
  // The listener hears of changes only, though refresh() runs far more often than that.
  if (visible == visible_) return;
  visible_ = std::move(visible);
  if (onVisible_) onVisible_(visible_);
}

void ParticipantGrid::layout(const GtkAllocation& area) {
  for (GtkWidget* child : {waiting_, previous_, next_}) {
    GtkAllocation whole = area;
    gtk_widget_size_allocate(child, &whole);
  }
  const Rect whole{area.x, area.y, area.width, area.height};
  const auto place = [&](ParticipantTile* tile, const Rect& at) {
    const bool isSeen = at.right() > area.x && at.x < whole.right();
    // Tiles outside the area are hidden from GTK and get no allocation, so a turning page brings
    // some of them back here.
    const bool appears = isSeen && !gtk_widget_get_child_visible(tile->root());
    gtk_widget_set_child_visible(tile->root(), isSeen);
    if (appears) raiseWhatFloats();  // GTK gives the clicks to what has appeared last, wherever it is drawn
    GtkAllocation box{at.x, at.y, at.width, at.height};
    if (isSeen) gtk_widget_size_allocate(tile->root(), &box);
  };
  if (floatsSelf_ && isWide_) {
    for (auto* tile : tiles_) place(tile, tile->participant().isLocal ? placeSelfView(whole, rtl()) : whole);
    return;
  }
  if (tiles_.size() == 1) return place(tiles_.front(), whole);
  // With several pages each is laid out for a full one: 20 people at 9 to a page give 9, 9 and 2
  // tiles, all with 9 slots.
  const int slots = pages() > 1 ? pageSize_ : int(tiles_.size());
  for (int first = 0, page = 0; first < int(tiles_.size()); first += pageSize_, ++page) {
    const int count = std::min(pageSize_, int(tiles_.size()) - first);
    // A page stands as many widths from the area as it is away from the position: at .25, page 1
    // is .75 of a width and gap to the right, or to the left in a right-to-left language.
    const int shift = int((page - position_.value()) * (area.width + kTileGap)) * (rtl() ? -1 : 1);
    const Rect onPage{area.x + shift, area.y, area.width, area.height};
    const auto places = (isWide_ ? placeGallery : placeEvenly)(count, slots, onPage, rtl());
    for (int i = 0; i < count; ++i) place(tiles_[first + i], places[i]);
  }
}

}  // namespace app
