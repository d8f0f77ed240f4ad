// The moving pictures of a track, in a widget: shown as they come, and at no cost while hidden.
#pragma once

#include "media/view.h"
#include "toolkit/widgets/ui.h"

namespace app {

class VideoView : public ui::Custom {
 public:
  using Fit = media::View::Fit;
  struct Look {
    int radius = 0;  // of the corners
    /// Is asked with the shapes (width / height) of the pictures and of the area.
    std::function<Fit(double video, double area)> fit = [](double, double) { return Fit::cover; };
  };
  explicit VideoView(Look look);
  ~VideoView() override;

  /// Null shows nothing. One track after another: the last picture stays until there is a new one.
  void setTrack(std::shared_ptr<media::VideoTrack> track, bool mirrored = false);
  /// Brings what is at this point of the widget closer, or moves it away: from 1 to 4 times.
  void zoomBy(double factor, double x, double y);
  /// Moves a picture that is zoomed, by so many pixels.
  void drag(double x, double y);
  /// Whether nothing can be seen of what lies under it.
  bool fillsArea() const;
  void setRadius(int radius);
  /// Asks for the fit again.
  void refresh();
  /// Called once there is a picture to see, and once there is none any more.
  void onShown(std::function<void(bool)> call) { shown_ = std::move(call); }

 protected:
  void layout(const GtkAllocation& area) override;
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  struct Wake;
  void open();
  void follow();
  void arrived();
  void tell();
  std::pair<double, double> wholeSize() const;
  void setZoom(media::View::Zoom zoom);

  Look look_;
  std::shared_ptr<media::VideoTrack> track_;
  bool mirrored_ = false;
  std::shared_ptr<Wake> wake_;
  int framesWithout_ = 0;
  ui::Size size_;
  media::View::Zoom zoom_;
  std::shared_ptr<const media::View::Picture> picture_;
  std::function<void(bool)> shown_ = [](bool) {};
  bool told_ = false;
  std::unique_ptr<media::View> view_;  // only while it is on screen
};

}  // namespace app
