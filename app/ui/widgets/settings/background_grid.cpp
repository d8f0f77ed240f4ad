/*
 * Offers the background effects as a grid of tiles: none, blur, a picture of the user's own and
 * the presets. A press hands an effect to `media_`; the check mark follows the stored preference
 * through a watch and refresh(), not the press. Tiles start with a symbol and read their pictures
 * in the background, into a store that later grids use too. The grid asks each tile for its least
 * width to decide how many columns fit.
 */
#include "ui/widgets/settings/background_grid.h"

#include <algorithm>
#include <map>

#include "core/utils/hand_over.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/network_image.h"

using namespace ui;

namespace app {

using Type = BackgroundEffect::Type;

/// Equally wide columns, as many as have room for their names, and as many rows as it takes.
class TileColumns : public Custom {
 public:
  explicit TileColumns(int most) : most_(most) {}

 protected:
  Size minimum() const override { return {most_ * 40, 40}; }
  int heightFor(int width) const override {
    // Rounds up: 7 tiles in 3 columns give (7 + 2) / 3 = 3 rows. The next line takes off one gap,
    // as there is none below the last row.
    const int columns = columnsIn(width), rows = (int(children.size()) + columns - 1) / columns;
    return rows * (tile(width).height + kGap) - kGap;
  }
  void layout(const GtkAllocation& area) override {
    const auto [width, height] = tile(area.width);
    const int columns = columnsIn(area.width);
    for (int i = 0; i < int(children.size()); ++i) {
      // Mirrored for languages written from right to left: with 3 columns, tile 0 goes to column
      // 2.
      const int column = rtl() ? columns - 1 - i % columns : i % columns;
      GtkAllocation place{area.x + column * (width + kGap), area.y + i / columns * (height + kGap), width, height};
      gtk_widget_size_allocate(children[i], &place);
    }
  }

 private:
  static constexpr int kGap = 8;
  int columnsIn(int width) const {
    int widest = 0;
    for (GtkWidget* tile : children) {
      int least = 0;
      gtk_widget_get_preferred_width(tile, &least, nullptr);
      widest = std::max(widest, least);
    }
    // n columns have n - 1 gaps; adding one gap to the width lets each column count with its own.
    // For a width of 300 and a widest name of 70, 308 / 78 = 3. At least one column is kept, so
    // the divisions by the count hold.
    return std::clamp((width + kGap) / (widest + kGap), 1, most_);
  }
  Size tile(int width) const {
    // With 300 and 3 columns each tile is (300 - 16) / 3 = 94 wide and 58 high. The 2 pixels left
    // over stay empty.
    const int columns = columnsIn(width), each = (width - (columns - 1) * kGap) / columns;
    return {each, int(each / 1.6)};
  }

  const int most_;
};

/// The width of its one line, or of its widest word if it wraps.
static int leastWidth(El label, bool wraps) {
  // A copy, because the layout belongs to the label and new wrapping would change how it is drawn.
  PangoLayout* layout = pango_layout_copy(gtk_label_get_layout(label.as<GtkLabel>()));
  int width = 0;
  pango_layout_set_wrap(layout, PANGO_WRAP_WORD);
  // Width 0 breaks the text after every word, so the widest word remains; -1 turns wrapping off.
  pango_layout_set_width(layout, wraps ? 0 : -1);
  pango_layout_get_pixel_size(layout, &width, nullptr);
  g_object_unref(layout);
  return width;
}

/// A picture with its name on it; without one, a symbol above the name.
class BackgroundEffectGrid::Tile : public Custom {
 public:
  Tile(const std::string& called, const char* symbol, bool compact)
      : name(called),
        isCompact_(compact),
        symbol_(column(4, {icon(symbol, compact ? 12 : 22).align(kCenter), paragraph(name).centered()})),
        name_(paragraph(name, "effect-name").centered()) {
    root().css("effect-face").css("compact", compact);
    root().add({symbol_.align(kFill, kCenter), name_.align(kFill, kEnd),
                row(0, {icon("check", compact ? 8 : 12)}).css("effect-check").align(kEnd, kStart)});
    showPicture(nullptr);
  }
  // Declared before the labels, whose initialisers read it.
  const std::string name;
  /// The picture of this file; none if there is no name.
  void showFile(const std::string& file) {
    // Stores the new name even before loading starts, so load() can later tell whether its file is
    // still wanted.
    if (std::exchange(file_, file) == file) return;
    if (file.empty()) return showPicture(nullptr);
    spawn(load(file));
  }

 protected:
  // Measures the label directly, so the result does not depend on whether the name or the symbol
  // is visible.
  Size minimum() const override { return {leastWidth(name_, !isCompact_) + widthAround(name_), 20}; }
  Size natural() const override { return minimum(); }
  void draw(cairo_t* cr, Size size) override {
    if (!picture_) return;
    const double width = gdk_pixbuf_get_width(picture_.get()), height = gdk_pixbuf_get_height(picture_.get());
    // The larger scale fills the tile and lets the rest be cut off. A picture of 240 x 120 in a
    // tile of 160 x 100 gets 0.83, becomes 200 x 100 and is moved 20 to the left.
    const double scale = std::max(size.width / width, size.height / height);
    roundedPath(cr, 0, 0, size.width, size.height, 8);
    cairo_clip(cr);
    cairo_translate(cr, (size.width - width * scale) / 2, (size.height - height * scale) / 2);
    cairo_scale(cr, scale, scale);
    gdk_cairo_set_source_pixbuf(cr, picture_.get(), 0, 0);
    cairo_paint(cr);
  }

 private:
  void showPicture(Picture picture) {
    picture_ = std::move(picture);
    symbol_.visible(!picture_);
    name_.visible(picture_ != nullptr);
    gtk_widget_queue_draw(root());
  }
  // `file` is taken by value, as a reference might not outlast the wait.
  Task<void> load(std::string file) {
    static std::map<std::string, Picture> known;  // for the next grid
    // A std::map keeps its entries in place, so this reference holds while other tiles add theirs
    // during the wait. A file that could not be read leaves null and is tried again next time.
    Picture& picture = known[file];
    if (!picture) {
      constexpr int kWidth = 240;  // of a tile on a fine screen
      picture = co_await inBackground([file] {
        GdkPixbuf* read = gdk_pixbuf_new_from_file_at_scale(file.c_str(), kWidth, -1, TRUE, nullptr);
        return read ? Picture(read, g_object_unref) : nullptr;
      });
    }
    // Another file may have been asked for meanwhile; then this one is only stored.
    if (file == file_) showPicture(picture);
  }

  const bool isCompact_;  // too low for a second line
  const El symbol_, name_;
  std::string file_;
  Picture picture_;
};

BackgroundEffectGrid::BackgroundEffectGrid(int columns, bool compact) {
  setRoot(make<TileColumns>(columns).role(ATK_ROLE_PANEL).label(texts.room_background));
  const auto uses = [this](BackgroundEffect effect) {
    return [this, effect] { return media_->setBackgroundEffect(effect); };
  };
  const BackgroundEffect none, blur{.type = Type::blur, .displayName = "Blur"}, own{.type = Type::customImage};
  add(none, new Tile(texts.room_backgroundNone, "block", compact), uses(none));
  add(blur, new Tile(texts.room_backgroundBlur, "blur_on", compact), uses(blur));
  own_ = new Tile(texts.room_bgCustomTile, "add_photo_alternate", compact);
  add(own, own_, [this] { return useOwnPicture(); });
  for (const auto& preset : kBackgroundPresets) {
    auto* tile = new Tile(backgroundPresetLabel(preset), "wallpaper", compact);
    tile->showFile(preset.file());
    add(preset.effect(), tile, uses(preset.effect()));
  }
  // Comes after the tiles, since refresh() needs `choices_` and `own_` filled.
  watch(root(), preMeetingPreferencesProvider(), &PreMeetingPreferences::backgroundEffect,
        [this](const BackgroundEffect& chosen) { refresh(chosen); });
}

void BackgroundEffectGrid::add(BackgroundEffect effect, Tile* tile, Action use) {
  const El choice = pressable(tile->root(), tile->name, "effect-tile", std::move(use));
  choices_.emplace_back(std::move(effect), choice);
  root().add(choice);
}

void BackgroundEffectGrid::refresh(const BackgroundEffect& chosen) {
  // The file path is left out on purpose of the match: the user's own tile was added without one
  // and must match whichever picture was chosen.
  for (const auto& [effect, choice] : choices_)
    setChecked(choice, effect.type == chosen.type && effect.assetPath == chosen.assetPath);
  own_->showFile(chosen.type == Type::customImage ? chosen.filePath.value_or("") : "");
}

Task<void> BackgroundEffectGrid::useOwnPicture() {
  const std::string file = co_await choosePicture();
  // No file was chosen, so the present background stays.
  if (file.empty()) co_return;
  const auto effect = co_await backgroundEffectServiceProvider()->keepPicture(file);
  if (!effect) co_return showAppToast(root(), texts.room_backgroundUnreadable);
  co_await media_->setBackgroundEffect(*effect);
}

std::string backgroundPresetLabel(const BackgroundPreset& preset) {
  // Built on each call, so the names are read from `texts` at that time. An id that is not listed
  // falls back to the preset's own label.
  const std::map<std::string, const char*> labels = {
      {"glass_warm", texts.room_bgPresetGlassWarm},           {"glass_reeded", texts.room_bgPresetGlassReeded},
      {"glass_frost", texts.room_bgPresetGlassFrost},         {"executive_office", texts.room_bgPresetExecutiveOffice},
      {"conference_room", texts.room_bgPresetConferenceRoom}, {"tech_office", texts.room_bgPresetTechOffice},
      {"home_office", texts.room_bgPresetHomeOffice},         {"library", texts.room_bgPresetLibrary},
      {"urban_loft", texts.room_bgPresetUrbanLoft},           {"living_room", texts.room_bgPresetLivingRoom},
      {"beach_house", texts.room_bgPresetBeachHouse},         {"tropical_garden", texts.room_bgPresetTropicalGarden},
      {"mountain_lake", texts.room_bgPresetMountainLake}};
  const auto found = labels.find(preset.id);
  return found == labels.end() ? preset.label : found->second;
}

}  // namespace app
