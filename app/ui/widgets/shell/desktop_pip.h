// The mini window: the client's one window in a small form that stays above the other programs.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

constexpr int kMostMiniTiles = 3;
/// The window's size for so many tiles.
ui::Size miniWindowSize(int tiles);

/// True while the window is the mini window.
class DesktopPip : public StateNotifier<bool> {
 public:
  DesktopPip() : StateNotifier(false) {}
  /// The window that takes both forms. In the full one, its content is at least 900 × 600. To be called before it is
  /// shown: it begins no larger than the screen.
  void manage(GtkWindow* window);

  /// Turns true as soon as the window has the size, or not at all: where the window manager refuses, the
  /// window goes back to what it was and isn't asked to shrink again. A minimised window comes back for it.
  void enterMini(int tiles);
  /// Goes back to the size and place from before, or to a maximised window. Turns false as soon as the window grows.
  void exitMini();
  /// The same for somebody who asks for the full window: it comes before the others, with the keyboard.
  void openFull();
  /// While the window grows, and for a moment after: a second press may hit another program and mean this one.
  bool wasJustOpened() const { return opened_.running(); }
  /// For when the meeting is over: if nobody is at the window, it also goes below the others.
  void endMini();
  void resizeMini(int tiles);
  /// The window returns to full screen after the mini window, too.
  void setFullscreen(bool on);
  /// The pointer that has just pressed moves the window.
  void startDrag(GdkEvent* press);

 private:
  enum class Form { full, shrinking, mini, growing };
  static constexpr int kTitleBar = 50;  // at most
  GtkWindow* window() const { return GTK_WINDOW(window_.get()); }
  void follow(ui::Size size);
  bool isAsSmallAsItCan(ui::Size size) const;
  void rememberSize();
  void fitInto(const ui::Rect& room);
  void keepMinimumSize();
  ui::Rect miniFrame() const;
  ui::Rect roomForMini(const ui::Rect& frame) const;
  void takeCorner();
  void limitTo(ui::Size size);
  void comeForward();
  void makeWay();
  void becomeFull();
  void giveSizeBack();
  void askForFullSize();

  ui::WidgetMark window_;
  Form form_ = Form::full;
  bool refused_ = false, wasMaximized_ = false, isFullscreen_ = false, isOver_ = false;
  ui::Size wanted_;                                                      // of the mini window
  ui::Size fullSize_{1280, 720};                                         // neither maximised nor full screen
  ui::Rect frame_{0, 0, fullSize_.width, fullSize_.height + kTitleBar};  // around it then, on the screen
  int border_ = 0, titleBar_ = 0;  // between the frame and the content; 0 where GTK draws them
  ui::Size limited_;               // the window's size when its least one was given last
  Timer patience_, calm_, giveBack_, opened_;
  Subscription following_;
};

inline Provider<DesktopPip> desktopPipProvider{Keep::always};

}  // namespace app
