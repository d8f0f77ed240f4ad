/*
 * Shows one person: video or avatar, name, marks for their state, and a frame that shines while
 * they speak. showTiles() matches tiles with people by sid, and show() brings a tile up to date,
 * with a short way out when the participant is the same object as before. The video view reports
 * whether it has a picture, and the card appears when it has none. Painting goes in two steps,
 * draw() for the ground below the children and drawOver() for the frame above them; the glow lies
 * outside the tile, so layout() has to widen the clip for it.
 */
#include "ui/widgets/room/stage/participant_tile.h"

#include <algorithm>
#include <map>

#include "core/utils/initials.h"
#include "core/utils/pattern.h"
#include "core/utils/text.h"
#include "toolkit/widgets/drawn_once.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/stage/participant_menu.h"
#include "ui/widgets/shell/desktop_pip.h"

using namespace ui;

namespace app {

namespace {

constexpr int kRadius = 12;
// Passed through widthForText() before use, so the limit follows the size of the text.
constexpr int kRoomForWords = 200;
constexpr int kGlow = 10;  // how far the speaker's light reaches around the tile

/// The picture of someone whom nobody sees: a disc in the middle, as large as suits the tile.
class AvatarCard : public UserAvatar {
 public:
  // For a phone the initial gets a colour without opacity: the disc stays, and the phone icon
  // takes the letter's place.
  AvatarCard(const std::string& name, const std::string& url, bool isPhone)
      : UserAvatar({.radius = 20,
                    .profilePictureUrl = url,
                    .label = upperInitial(trimmed(name)),
                    .labelSize = .76,
                    .background = 0x3DFFFFFF,
                    .foreground = isPhone ? 0 : 0xFFFFFFFF}),
        isPhone_(isPhone) {
    root().align(kFill, kFill);
  }

 protected:
  // Asks for no room, so the picture does not keep a tile from shrinking; its size is settled when
  // it is drawn.
  Size minimum() const override { return {}; }
  void draw(cairo_t* cr, Size size) override {
    // The disc is .42 of the shorter side, between 40 and 130 pixels across: a tile of 300 by 200
    // gets 84, thus a radius of 42.
    options_.radius = std::clamp(.42 * std::min(size.width, size.height), 40., 130.) / 2;
    UserAvatar::draw(cr, size);
    if (isPhone_) drawPhone(cr, int(.9 * options_.radius));
  }
  void drawPhone(cairo_t* cr, int side) {
    const int scale = gtk_widget_get_scale_factor(root());
    const GdkRGBA white{1, 1, 1, 1};
    GtkIconInfo* file = gtk_icon_theme_lookup_icon_for_scale(
        gtk_icon_theme_get_default(), "qarn-phone_in_talk-fill-symbolic", side, scale, GTK_ICON_LOOKUP_FORCE_SIZE);
    GdkPixbuf* phone = gtk_icon_info_load_symbolic(file, &white, nullptr, nullptr, nullptr, nullptr, nullptr);
    // The pixels are loaded for the screen's scale, and the surface is told of it, so that the
    // icon stays sharp and still measures `side`.
    cairo_surface_t* surface = gdk_cairo_surface_create_from_pixbuf(phone, scale, nullptr);
    cairo_set_source_surface(cr, surface, -side / 2, -side / 2);  // the middle, as the avatar left it
    cairo_paint(cr);
    cairo_surface_destroy(surface);
    g_object_unref(phone);
    g_object_unref(file);
  }

 private:
  bool isPhone_;
};

/// The last part of the address stands in the metadata, a JSON text that may hold anything else.
std::string avatarUrlOf(const media::Participant& participant, const AuthState& auth) {
  // The user's own account is asked first, so a new picture shows without waiting for the
  // metadata. Without one there, the metadata decide as for everybody else.
  if (participant.isLocal && auth.user()) {
    const auto own = auth.user()->profilePictureUrl.value_or("");
    if (!own.empty()) return own;
  }
  // The text is searched, not parsed, so metadata of another form simply give no address. The
  // pattern wants at least one character, so an empty address counts as none.
  static const Pattern entry(R"re("avatarUrl"\s*:\s*"([^"]+)")re");
  return entry.find(participant.metadata, 1).value_or("");
}

/// The first live picture of the camera, else of anything but a screen.
const media::Publication* videoOf(const media::Participant& participant) {
  // The result points into the participant's own list and is valid no longer than that.
  const media::Publication* other = nullptr;
  for (const auto& sent : participant.publications) {
    if (!sent.video || sent.muted || sent.source == media::Source::screen) continue;
    if (sent.source == media::Source::camera) return &sent;
    if (!other) other = &sent;
  }
  return other;
}

}  // namespace

std::vector<ParticipantTile*> showTiles(El box, const std::vector<ParticipantTile*>& before,
                                        const Participants& participants, const RoomScene& scene) {
  std::map<std::string, ParticipantTile*> left;
  for (auto* tile : before) left[tile->participant().sid] = tile;
  std::vector<ParticipantTile*> tiles;
  for (const auto& participant : participants) {
    // Taking a known tile out of the map leaves those whose people have gone. From A, B, C to C,
    // D, A: C and A are kept, D is made, B is destroyed.
    if (const auto known = left.extract(participant->sid)) {
      tiles.push_back(known.mapped());
      tiles.back()->show(participant, scene);
    } else {
      tiles.push_back(new ParticipantTile(participant, scene));
      // The box keeps the order in which tiles were added. Where people stand follows from the
      // returned list, so whoever lays out must use that.
      box.add(tiles.back()->root());
    }
  }
  for (const auto& [sid, gone] : left) gtk_widget_destroy(gone->root());
  return tiles;
}

std::string displayNameOf(const media::Participant& participant) {
  // A phone number keeps its direction, or a right-to-left text would put its parts in the wrong
  // order.
  if (!participant.name.empty()) return participant.isPhone ? leftToRight(participant.name) : participant.name;
  return participant.identity.empty() ? texts.room_participant : participant.identity;
}

ParticipantTile::ParticipantTile(media::ParticipantPtr participant, const RoomScene& scene) {
  // The fit is a question the view asks back, not a fixed value, so refreshing the view is enough
  // after a setting has changed.
  video_ = new VideoView({.radius = kRadius, .fit = [this](double video, double area) { return fit(video, area); }});
  video_->onShown([this](bool shown) { card_.visible(!shown); });
  card_ = column(0).id("no-picture");

  const El touch = gtk_event_box_new();
  // Without a visible window the box catches events but paints nothing over the picture.
  gtk_event_box_set_visible_window(touch.as<GtkEventBox>(), FALSE);
  // For the gallery, whose pages can be turned anywhere.
  gtk_widget_add_events(touch, GDK_SCROLL_MASK | GDK_SMOOTH_SCROLL_MASK | GDK_BUTTON1_MOTION_MASK);
  onEvent(touch, "button-press-event", [this](GdkEvent* event) {
    if (isDoubleClick(event->button)) prefs_->toggleFit(participant_->identity);
    // Lets the press go on, since the gallery's swipe begins with the same button.
    return false;
  });

  muted_ = icon("mic_off-fill", 17).css("muted").id("muted");
  waiting_ =
      icon("signal_cellular_connected_no_internet_0_bar", 15).id("waiting").tooltip(texts.room_waitingForNetworkTitle);
  name_ = text("");
  speakingWord_ = text(texts.room_speaking);
  speakingMark_ = row(4, {icon("graphic_eq", 12), speakingWord_}).css("tile-speaking").id("speaking");
  hand_ = row(0, {icon("back_hand-fill", 15).align(kCenter, kCenter).expand(true, true)})
              .css("tile-hand")
              .id("hand")
              .align(kEnd, kCenter)
              .expand(false, false);
  const El menu = participantMenuButton(*this, [this] { return participant_; }).id("participant-menu");
  const El corner = drawnOnce(row(4, {hand_, menu}).css("tile-corner")).align(kEnd, kStart);
  unpin_ = iconButton(
               "keep-fill", texts.room_tileUnpin, "tile-unpin", [this] { prefs_->unpin(participant_->identity); }, 18)
               .align(kStart, kStart);
  const El start = row(4, {unpin_, reaction_->root()}).css("tile-corner").align(kStart, kStart);
  smallHand_ = icon("back_hand-fill", 15).css("hand").id("hand");
  encrypted_ = row(4, {icon("lock-fill", 12), text(texts.room_encrypted)}).css("encrypted").id("encrypted");
  const El name =
      column(0, {row(4, {smallHand_, muted_, waiting_, name_}).expand(true, true), encrypted_}).css("tile-name");
  const El label = drawnOnce(row(6, {name, speakingMark_}).css("tile-label")).align(kStart, kEnd);
  // Later children lie above earlier ones: the box for touches covers card and video, while label
  // and buttons come after it and still get their clicks.
  root().css("participant-tile").role(ATK_ROLE_PANEL).add({card_, video_->root(), touch, label, corner, start});
  // The stored corners were made for the old scale and would look coarse or too fine on the new
  // one.
  on(root(), "notify::scale-factor", [this] { corners_.reset(); });
  watch(root(), prefs_, [this](const RoomViewPrefs&) { video_->refresh(); });
  followLayout(root(), [this](bool isWide) {
    // The small floating window is narrow as well, but is not treated as a compact layout.
    isCompact_ = !isWide && !desktopPipProvider()->state();
    root().css("compact", isCompact_);
    showHand();
  });
  // participant_ is empty until this call, and the watcher below reads it, so the order of the two
  // matters.
  show(std::move(participant), scene);
  const auto ownPicture = [](const AuthState& auth) {
    return auth.user() ? auth.user()->profilePictureUrl.value_or("") : "";
  };
  watch(root(), auth_, ownPicture, [this](const std::string&) {
    if (participant_->isLocal) showCard();
  });
}

void ParticipantTile::show(media::ParticipantPtr participant, const RoomScene& scene) {
  isHandRaised_ = scene.raisedHands.contains(participant->identity);
  showHand();
  unpin_.visible(scene.isPinned(*participant));
  reaction_->showFor(participant->identity);
  const auto* video = videoOf(*participant);
  video_->setTrack(video ? video->video : nullptr, participant->isLocal && scene.mirrored);
  // What comes from the scene, such as hand, pin and mirroring, can change with the same
  // participant and is therefore handled above. The rest depends on the participant alone, and
  // this relies on a change arriving as a new object.
  if (participant == participant_) return;
  const auto former = std::exchange(participant_, std::move(participant));
  const auto& now = *participant_;
  // Only name and metadata are compared, so that speaking or muting does not build the avatar anew
  // each time.
  if (!former || former->name != now.name || former->metadata != now.metadata) showCard();
  const bool isSpeaking = showsAsSpeaking(now);
  speaking_.moveTo(isSpeaking, std::chrono::milliseconds(180));
  speakingMark_.visible(isSpeaking);
  muted_.visible(isMuted(now));
  const bool isEncrypted = std::ranges::any_of(now.publications, &media::Publication::encrypted);
  encrypted_.visible(isEncrypted);
  const bool isWaiting = std::ranges::any_of(now.publications, &media::Publication::waiting);
  waiting_.visible(isWaiting);
  // Dims the last picture while the network is awaited; draw() then has to paint a ground behind
  // it.
  gtk_widget_set_opacity(video_->root(), isWaiting ? .35 : 1);
  const auto name = displayNameOf(now);
  name_.text(now.isLocal ? texts.room_youLabel(name) : name);
  // For screen readers, which get one state only: encryption goes before muting, and muting before
  // speaking.
  root()
      .label(gtk_label_get_text(name_.as<GtkLabel>()))
      .description(isEncrypted    ? texts.room_encrypted
                   : isMuted(now) ? texts.room_tileMuted
                   : isSpeaking   ? texts.room_speaking
                                  : "");
}

// Two icons for one state, in the corner or beside the name, and at most one of them is shown.
void ParticipantTile::showHand() {
  hand_.visible(isHandRaised_ && !isCompact_);
  smallHand_.visible(isHandRaised_ && isCompact_);
}

void ParticipantTile::showCard() {
  const auto url = avatarUrlOf(*participant_, auth_->state());
  card_.clear().add(make<AvatarCard>(displayNameOf(*participant_), url, participant_->isPhone).expand(true, true));
}

// Starts from the fit that suits the two proportions; a double click turns it into the opposite
// for this person, whatever it was.
media::View::Fit ParticipantTile::fit(double video, double area) const {
  const auto fit = videoFitFor(video, area);
  if (!prefs_->state().hasFlippedFit(participant_->identity)) return fit;
  return fit == media::View::Fit::cover ? media::View::Fit::contain : media::View::Fit::cover;
}

void ParticipantTile::layout(const GtkAllocation& area) {
  // Decided before the children are laid out, so that the label is measured with or without the
  // word. The icon stays in either case.
  speakingWord_.visible(area.width >= widthForText(kRoomForWords));
  Custom::layout(area);
  GdkRectangle lit{area.x - kGlow, area.y - kGlow, area.width + 2 * kGlow, area.height + 2 * kGlow};
  // GTK would cut off the light at the tile's edge. With 10 pixels on each side, a tile of 200 by
  // 100 may paint on 220 by 120. It comes after the layout, which sets a clip of its own.
  gtk_widget_set_clip(root(), &lit);
}

void ParticipantTile::draw(cairo_t* cr, Size size) {
  // A picture that covers everything needs no ground, unless it is dimmed and the ground shows
  // through.
  if (video_->fillsArea() && !gtk_widget_get_visible(waiting_)) return;
  const Color color = gtk_widget_get_visible(card_) ? AppColors::cameraOffColor(participant_->identity) : 0xFF17181C;
  cairo_set_source_rgb(cr, (color >> 16 & 255) / 255., (color >> 8 & 255) / 255., (color & 255) / 255.);
  roundedPath(cr, 0, 0, size.width, size.height, kRadius);
  cairo_fill(cr);
}

/// Calls line(inset, width) for each line of the frame, in its colour. Someone who speaks shines.
static void eachFrameLine(cairo_t* cr, double speaking, auto line) {
  // An inset is measured from the tile's edge to the middle of the line; negative ones lie
  // outside. The white line fades as the blue one comes.
  cairo_set_source_rgba(cr, 1, 1, 1, .06 * (1 - speaking));
  line(.5, 1);
  if (speaking <= 0) return;
  cairo_set_source_rgba(cr, 0, .502, 1, speaking);
  line(1.5, 3);
  // Rings of one pixel, fading by the square: the first has .55 of the light, the sixth .1375, the
  // tenth .0055.
  for (int i = 0; i < kGlow; ++i) {
    const double fade = 1 - double(i) / kGlow;
    cairo_set_source_rgba(cr, 0, .502, .937, .55 * fade * fade * speaking);
    line(-i - .5, 1);
  }
}

void ParticipantTile::drawOver(cairo_t* cr, Size size) {
  constexpr int kReach = kGlow + kRadius;
  const double speaking = speaking_.value();
  // The corners depend on the strength of the light alone, not on the tile's size. They are
  // redrawn at each step of the fade and then reused.
  if (!corners_ || cornersSpeaking_ != speaking) {
    // Lines that bend cost more than all the rest, so they are drawn once: the frame of a tile that is all corners.
    corners_.reset(
        cairo_surface_create_similar(cairo_get_target(cr), CAIRO_CONTENT_COLOR_ALPHA, 2 * kReach, 2 * kReach),
        cairo_surface_destroy);
    cornersSpeaking_ = speaking;
    const std::unique_ptr<cairo_t, void (*)(cairo_t*)> corners(cairo_create(corners_.get()), cairo_destroy);
    eachFrameLine(corners.get(), speaking, [&](double inset, double width) {
      // Side and radius make a full circle: an inset of .5 gives 23 and 11.5. The outermost ring,
      // at -9.5, is 43 wide and just fits the surface of 44.
      const double side = 2 * (kRadius - inset);
      roundedPath(corners.get(), kGlow + inset, kGlow + inset, side, side, kRadius - inset);
      cairo_set_line_width(corners.get(), width);
      cairo_stroke(corners.get());
    });
  }
  for (const int x : {-kGlow, size.width - kRadius}) {
    for (const int y : {-kGlow, size.height - kRadius}) {
      // Each corner shows its own quarter of the surface. In a tile 200 wide the right one begins
      // at 188, and the surface is laid at 166, so that its right half appears there.
      cairo_set_source_surface(cr, corners_.get(), x < 0 ? x : x - kReach, y < 0 ? y : y - kReach);
      cairo_rectangle(cr, x, y, kReach, kReach);
      cairo_fill(cr);
    }
  }
  // The straight parts begin where the corner squares end. They must not overlap, as
  // half-transparent colours would show twice.
  const int across = size.width - 2 * kRadius, down = size.height - 2 * kRadius;
  eachFrameLine(cr, speaking, [&](double inset, double width) {
    const double near = inset - width / 2, far = inset + width / 2;
    cairo_rectangle(cr, kRadius, near, across, width);
    cairo_rectangle(cr, kRadius, size.height - far, across, width);
    cairo_rectangle(cr, near, kRadius, width, down);
    cairo_rectangle(cr, size.width - far, kRadius, width, down);
    cairo_fill(cr);
  });
}

}  // namespace app
