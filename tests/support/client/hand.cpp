// The hand and the eyes of somebody who uses the client: belongs to its application module in tests.
// Every line of the program's input is an order in JSON, ["press", "leave"], and gets one line as its
// answer. The client ends with its input.
#include <glib-unix.h>
#include <qrencode.h>

#include <iostream>

#include "config/env_config.h"
#include "core/utils/json.h"
#include "l10n/texts.h"
#include "providers/app_router.h"
#include "providers/room/room_provider.h"
#include "services/connectivity.h"
#include "services/device_service.h"
#include "support/driver.h"
#include "support/mouse.h"
#include "ui/widgets/room/shared_media/shared_player.h"

namespace app {
namespace {

GtkWidget* window() {
  GtkWidget* found = nullptr;
  GList* all = gtk_window_list_toplevels();
  for (GList* each = all; each && !found; each = each->next)
    if (GTK_IS_APPLICATION_WINDOW(each->data) && gtk_widget_get_mapped(GTK_WIDGET(each->data)))
      found = GTK_WIDGET(each->data);
  g_list_free(all);
  return found;
}

std::string textOf(GtkWidget* widget) {
  if (GTK_IS_LABEL(widget)) return gtk_label_get_text(GTK_LABEL(widget));
  return GTK_IS_ENTRY(widget) ? gtk_entry_get_text(GTK_ENTRY(widget)) : "";
}

void visit(GtkWidget* widget, const std::function<void(GtkWidget*)>& tell) {
  if (!widget || !gtk_widget_get_mapped(widget)) return;
  tell(widget);
  const auto next = +[](GtkWidget* child, gpointer tell) {
    visit(child, *static_cast<const std::function<void(GtkWidget*)>*>(tell));
  };
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), next, gpointer(&tell));
}

std::string tooltipOf(GtkWidget* widget) {
  char* text = gtk_widget_get_tooltip_text(widget);
  const std::string tooltip = text ? text : "";
  g_free(text);
  return tooltip;
}

/// By its id, or by what can be read on it. The last one, which lies on top.
GtkWidget* find(const std::string& what) {
  GtkWidget *named = nullptr, *written = nullptr;
  visit(window(), [&](GtkWidget* widget) {
    if (gtk_widget_get_name(widget) == what) named = widget;
    if (textOf(widget) == what || tooltipOf(widget) == what) written = widget;
  });
  return named ? named : written;
}

std::string everythingReadable() {
  std::string all;
  visit(window(), [&](GtkWidget* widget) {
    const std::string text = textOf(widget);
    if (!text.empty()) all += (all.empty() ? "" : " | ") + text;
  });
  return all;
}

bool canPress(GtkWidget* widget) { return widget && gtk_widget_is_sensitive(widget) && driver::isInView(widget); }

bool isPointedAt(const std::string& what) {
  GtkWidget* widget = find(what);
  return canPress(widget) && driver::placeOfMouse() == driver::placeOf(widget);
}

/// False while it moves or can't be pressed, and outside of the screen, where no mouse comes.
bool pointAt(const std::string& what) {
  GtkWidget* widget = find(what);
  if (!canPress(widget)) return false;
  driver::moveMouse(driver::placeOf(widget));
  // What has just come or gone moves the rest, and a page may scroll to what has come a frame or two later.
  for (int frame = 0; frame < 3; ++frame) gtk_test_widget_wait_for_draw(window());
  return isPointedAt(what);
}

bool press(const std::string& what, int times = 1) {
  return pointAt(what) && driver::pressMouse(times, [&] { return isPointedAt(what); });
}

/// From the slides, which lie in the middle of the screen. What is said to it there; "" if it isn't taken.
std::string dragPicture(const std::string& to) {
  GdkWindow* screen = gdk_get_default_root_window();
  const int x = gdk_window_get_width(screen) / 2, y = gdk_window_get_height(screen) / 2;
  driver::moveMouse({x, y});
  driver::turnButton(true);
  std::string said;
  for (int step = 1; step <= 4 || (said.empty() && step < 20); ++step) {
    driver::settle();
    const auto [right, down] = driver::placeOf(find(to));
    const int part = std::min(step, 4);  // and then it moves a little
    driver::moveMouse({x + (right - x) * part / 4 + step % 2, y + (down - y) * part / 4});
    said.clear();
    visit(find("file-drop"), [&](GtkWidget* widget) { said += textOf(widget); });
  }
  driver::turnButton(false);
  driver::settle();  // the slides may still have the mouse
  return said;
}

/// Whether the microphone is off once its button was pressed; nothing if it was off, or there is no button.
Value mute() {
  const auto isWanted = [] { return preMeetingPreferencesProvider()->state().micEnabled; };
  GtkWidget* button = find("microphone");
  if (!isWanted() || !GTK_IS_BUTTON(button)) return {};
  gtk_button_clicked(GTK_BUTTON(button));
  return !isWanted() && !localMediaProvider()->microphone.isOn();
}

/// With the keyboard, which brings into view what has been scrolled away.
bool reach(const std::string& what) {
  GtkWidget* widget = find(what);
  if (GTK_IS_LABEL(widget))  // what it is written on
    while (widget && !gtk_widget_get_can_focus(widget)) widget = gtk_widget_get_parent(widget);
  if (!widget) return false;
  if (gtk_widget_get_can_focus(widget)) gtk_widget_grab_focus(widget);
  GtkWidget* focus = gtk_window_get_focus(GTK_WINDOW(window()));
  const bool isThere = focus && (focus == widget || gtk_widget_is_ancestor(focus, widget));
  return isThere || gtk_widget_child_focus(widget, GTK_DIR_TAB_FORWARD);
}

/// Such as the one in which a file is chosen. Meanwhile the client's window can't be used.
GtkWidget* dialogOfTheDesktop() {
  GtkWidget* dialog = nullptr;
  GList* all = gtk_window_list_toplevels();
  for (GList* each = all; each; each = each->next)
    if (GTK_IS_DIALOG(each->data) && gtk_widget_get_mapped(GTK_WIDGET(each->data))) dialog = GTK_WIDGET(each->data);
  g_list_free(all);
  return dialog;
}

/// As the file that such a dialog asks for. False until it has it.
bool choose(const std::string& file) {
  GtkWidget* dialog = dialogOfTheDesktop();
  if (!GTK_IS_FILE_CHOOSER(dialog)) return false;
  const std::unique_ptr<char, decltype(&g_free)> chosen(gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(dialog)),
                                                        g_free);
  const bool isChosen = chosen && chosen.get() == file;
  if (isChosen)
    gtk_dialog_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
  else
    gtk_file_chooser_set_filename(GTK_FILE_CHOOSER(dialog), file.c_str());
  return isChosen;
}

/// One of all the things that can be pressed, in the topmost menu or dialog if there is one: the same
/// for the same number. What it is.
std::string pressAny(unsigned long number) {
  if (GtkWidget* dialog = dialogOfTheDesktop()) return gtk_window_close(GTK_WINDOW(dialog)), "its close button";
  std::vector<GtkWidget*> all;
  std::size_t below = 0;
  visit(window(), [&](GtkWidget* widget) {
    if (gtk_style_context_has_class(gtk_widget_get_style_context(widget), "layer")) below = all.size();
    if ((GTK_IS_BUTTON(widget) || GTK_IS_ENTRY(widget)) && canPress(widget)) all.push_back(widget);
  });
  if (all.empty()) return "";
  if (below < all.size()) all.erase(all.begin(), all.begin() + below);
  GtkWidget* widget = all[number % all.size()];
  const std::string name = driver::nameOf(widget);
  driver::click(widget);
  return name;
}

/// As "#ff0000". The place is a part of the widget's size.
std::string colourIn(GtkWidget* widget, double x, double y) {
  cairo_surface_t* picture = driver::pictureNow(widget);
  const int column = int(x * cairo_image_surface_get_width(picture)),
            row = int(y * cairo_image_surface_get_height(picture));
  const unsigned char* pixel =
      cairo_image_surface_get_data(picture) + row * cairo_image_surface_get_stride(picture) + column * 4;
  char colour[8];
  g_snprintf(colour, sizeof colour, "#%02x%02x%02x", pixel[2], pixel[1], pixel[0]);
  cairo_surface_destroy(picture);
  return colour;
}

bool keep(const std::string& file) {
  driver::settle();
  cairo_surface_t* picture = driver::picture(window());
  const bool written = cairo_surface_write_to_png(picture, file.c_str()) == CAIRO_STATUS_SUCCESS;
  cairo_surface_destroy(picture);
  return written;
}

/// The colour in the middle of somebody's picture, as "#ff0000". Empty if there is no tile of theirs. A preview, a
/// video for all and the buttons of the meeting's bar have ids of their own.
std::string colourOf(const std::string& person) {
  const auto isPicture = [](GtkWidget* widget) {
    GtkStyleContext* style = gtk_widget_get_style_context(widget);
    return gtk_style_context_has_class(style, "participant-tile") ||
           gtk_style_context_has_class(style, "camera-preview") || gtk_style_context_has_class(style, "shared-media") ||
           gtk_style_context_has_class(style, "bar-button");
  };
  gtk_test_widget_wait_for_draw(window());
  GtkWidget* tile = find(person);
  while (tile && !isPicture(tile)) tile = gtk_widget_get_parent(tile);
  if (!tile) return "";
  return colourIn(tile, .5, .5);
}

/// Of the screen, just beyond the window's right edge, where its shadow falls. As "#ff0000".
std::string colourBeside() {
  GtkWindow* const whole = GTK_WINDOW(window());
  int x = 0, y = 0, width = 0, height = 0;
  gtk_window_get_position(whole, &x, &y);
  gtk_window_get_size(whole, &width, &height);
  GdkPixbuf* pixel = gdk_pixbuf_get_from_window(gdk_get_default_root_window(), x + width + 12, y + height / 2, 1, 1);
  const guchar* colour = gdk_pixbuf_read_pixels(pixel);
  char text[8];
  g_snprintf(text, sizeof text, "#%02x%02x%02x", colour[0], colour[1], colour[2]);
  g_object_unref(pixel);
  return text;
}

/// Over the whiteboard with the mouse: x and y, x and y, ... as parts of its size.
bool draw(const std::vector<std::string>& way) {
  GtkWidget* board = find("whiteboard");
  if (!board) return false;
  std::vector<std::pair<double, double>> points;
  for (std::size_t i = 0; i + 1 < way.size(); i += 2) points.emplace_back(std::stod(way[i]), std::stod(way[i + 1]));
  driver::drag(board, points);
  return true;
}

/// The colour of the whiteboard in one place, as "#ff0000". Empty while there is none.
std::string inkAt(double x, double y) {
  gtk_test_widget_wait_for_draw(window());
  GtkWidget* board = find("whiteboard");
  return board ? colourIn(board, x, y) : "";
}

/// How high somebody's voice is, or a film's sound, in Hz: its swings in half a second. 0 while nothing is heard.
int pitchOf(const std::string& person) {
  std::shared_ptr<media::AudioTrack> voice;  // the room may change while it is listened to
  for (const auto& who : roomNotifierProvider()->state().participants)
    if (const auto* microphone = who->find(media::Source::microphone); microphone && who->name == person)
      voice = microphone->audio;
  for (int film = 1; person == "shared-video" && !voice && film < 100; ++film)
    voice = media::TrackRegistry::audio("player-" + std::to_string(film));
  if (!voice) return 0;
  std::atomic<int> pieces = 0, turns = 0;
  const auto tap = voice->tap([&, up = false](const media::Piece& piece) mutable {
    if (++pieces > 50) return;
    for (const int sample : piece)
      if (up ? sample < -500 : sample > 500) up = !up, ++turns;
  });
  waitFor([&] { return pieces >= 50; });
  return turns;
}

/// Where the video is that all watch together, in ms; -1 while it doesn't play.
int videoPosition() {
  using Owned = std::vector<std::unique_ptr<ui::Component>>;
  int position = -1;
  visit(window(), [&](GtkWidget* widget) {
    const auto* owned = static_cast<Owned*>(g_object_get_data(G_OBJECT(widget), "components"));
    if (!owned) return;
    for (const auto& component : *owned)
      if (const auto* player = dynamic_cast<SharedPlayer*>(component.get()))
        if (player->now().phase == SharedPlayer::Phase::playing) position = int(player->now().position.count());
  });
  return position;
}

/// As from a file manager, into the field that has the keyboard; false if none has it.
bool pasteFiles(const std::vector<std::string>& files) {
  GtkWidget* field = gtk_window_get_focus(GTK_WINDOW(window()));
  if (!field || !g_signal_lookup("paste-clipboard", G_OBJECT_TYPE(field))) return false;
  static std::vector<std::string> uris;
  uris.clear();
  for (const auto& file : files) uris.push_back("file://" + file);
  const auto give = +[](GtkClipboard*, GtkSelectionData* data, guint, gpointer) {
    std::vector<char*> list;
    for (std::string& uri : uris) list.push_back(uri.data());
    list.push_back(nullptr);
    gtk_selection_data_set_uris(data, list.data());
  };
  char type[] = "text/uri-list";
  const GtkTargetEntry entry{type, 0, 0};
  gtk_clipboard_set_with_data(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), &entry, 1, give, nullptr, nullptr);
  g_signal_emit_by_name(field, "paste-clipboard");
  return true;
}

/// Atoms that the window manager has given the window.
std::vector<GdkAtom> hintOf(GdkWindow* window, const char* name) {
  int length = 0;
  guchar* data = nullptr;
  gdk_property_get(window, gdk_atom_intern(name, FALSE), gdk_atom_intern("ATOM", FALSE), 0, 1024, FALSE, nullptr,
                   nullptr, &length, &data);
  const auto* first = reinterpret_cast<GdkAtom*>(data);
  const std::vector<GdkAtom> hint(first, first + length / sizeof(GdkAtom));
  g_free(data);
  return hint;
}

/// Its size, and how the window manager treats it, of which GTK does not know all: "1280x720 maximized".
std::string formOf(GtkWidget* widget) {
  GdkWindow* window = gtk_widget_get_window(widget);
  int width = 0, height = 0;
  gtk_window_get_size(GTK_WINDOW(widget), &width, &height);
  std::string form = std::to_string(width) + "x" + std::to_string(height);
  const auto states = hintOf(window, "_NET_WM_STATE");
  const std::pair<const char*, const char*> names[] = {{"_NET_WM_STATE_ABOVE", " above"},
                                                       {"_NET_WM_STATE_HIDDEN", " hidden"},
                                                       {"_NET_WM_STATE_FULLSCREEN", " fullscreen"},
                                                       {"_NET_WM_STATE_MAXIMIZED_VERT", " maximized"}};
  for (const auto& [name, word] : names)
    if (std::ranges::count(states, gdk_atom_intern(name, FALSE))) form += word;
  return form;
}

/// A camera in front of a sheet with this QR code.
std::string cameraBefore(const std::string& text) {
  constexpr int kDot = 8, kEdge = 10 * kDot;
  QRcode* code = QRcode_encodeString(text.c_str(), 0, QR_ECLEVEL_M, QR_MODE_8, 1);
  const int side = code->width * kDot + 2 * kEdge;
  cairo_surface_t* sheet = cairo_image_surface_create(CAIRO_FORMAT_RGB24, side, side);
  cairo_t* cr = cairo_create(sheet);
  cairo_set_source_rgb(cr, 1, 1, 1);
  cairo_paint(cr);
  for (int i = 0; i < code->width * code->width; ++i)
    if (code->data[i] & 1)
      cairo_rectangle(cr, kEdge + i % code->width * kDot, kEdge + i / code->width * kDot, kDot, kDot);
  cairo_set_source_rgb(cr, 0, 0, 0);
  cairo_fill(cr);
  const std::string file = std::string(g_get_home_dir()) + "/code.png";
  cairo_surface_write_to_png(sheet, file.c_str());
  cairo_destroy(cr);
  cairo_surface_destroy(sheet);
  QRcode_free(code);
  return "filesrc location=" + file +
         " ! pngdec ! imagefreeze is-live=true ! videoconvert ! videoscale add-borders=true";
}

/// Only these are plugged in from now on. What a device is like is in its name.
void plugIn(Device::Kind kind, const std::vector<std::string>& names) {
  const auto lists = deviceListsProvider();
  await(lists->found());  // what it finds itself would come later, and win
  const bool isCamera = kind == Device::Kind::camera;
  DeviceList devices;
  for (const auto& name : names) {
    std::string elements =
        isCamera ? "videotestsrc is-live=true" : "audiotestsrc is-live=true wave=silence samplesperbuffer=480";
    if (name.starts_with("Humming")) elements = "audiotestsrc is-live=true freq=440 volume=0.3 samplesperbuffer=480";
    if (name.starts_with("Code: ")) elements = cameraBefore(name.substr(6));
    if (name.starts_with("Red")) elements += " pattern=red";
    if (name.starts_with("Slow")) elements += " ! identity sleep-time=1000000";
    if (name.starts_with("Broken")) elements = "nothing";
    devices.push_back({.kind = kind, .id = name, .name = name, .elements = elements});
  }
  (isCamera ? lists->cameras : lists->microphones)->set(std::move(devices));
}

/// What the system says of the network; it stays as it is.
struct Network : ConnectivityNotifier {
  void change(bool isThere) { set(isThere ? Connectivity::online : Connectivity::offline); }
};
const auto network = connectivityProvider.replace([] { return std::make_shared<Network>(); });

/// Until the program ends: other dialogs come first, and a form may ask whether it may go.
gboolean leave(gpointer) {
  if (!window()) return G_SOURCE_REMOVE;
  GtkWidget* dialog = dialogOfTheDesktop();
  if (!dialog) press("confirm");
  if (dialog || window()) gtk_window_close(GTK_WINDOW(dialog ? dialog : window()));
  return G_SOURCE_CONTINUE;
}

Value obey(std::vector<std::string> words) {
  const std::string order = words.at(0);
  words.erase(words.begin());
  if (!window() && order != "open") return {};  // not yet, or no more
  if (order == "press") return press(words.at(0));
  if (order == "press twice") return press(words.at(0), 2);
  if (order == "point at") return pointAt(words.at(0));
  if (order == "press again") return driver::pressMouse();
  if (order == "drag")
    return pointAt(words.at(0)) && (driver::dragMouse(std::stoi(words.at(1)), std::stoi(words.at(2))), true);
  if (order == "drag picture") return dragPicture(words.at(0));
  if (order == "hold" || order == "let go") return driver::turnKey(words.at(0), order == "hold"), true;
  if (order == "strike") return driver::strike(words), true;
  if (order == "mute") return mute();
  if (order == "reach") return reach(words.at(0));
  if (order == "focus") {
    GtkWidget* focus = gtk_window_get_focus(GTK_WINDOW(window()));
    return focus ? driver::nameOf(focus) : "";
  }
  if (order == "choose") return choose(words.at(0));
  if (order == "dialog") return dialogOfTheDesktop() != nullptr;
  if (order == "press any") return pressAny(std::stoul(words.at(0)));
  if (order == "sees") return find(words.at(0)) != nullptr;
  if (order == "read all") return everythingReadable();
  if (order == "keep") return keep(words.at(0));
  if (order == "draw") return draw(words);
  if (order == "ink at") return inkAt(std::stod(words.at(0)), std::stod(words.at(1)));
  if (order == "colour of") return colourOf(words.at(0));
  if (order == "colour beside") return colourBeside();
  if (order == "pitch of") return pitchOf(words.at(0));
  if (order == "video") return videoPosition();
  if (order == "location") return appRouterProvider()->location();
  if (order == "cameras") return plugIn(Device::Kind::camera, words), true;
  if (order == "microphones") return plugIn(Device::Kind::microphone, words), true;
  if (order == "network")
    return std::static_pointer_cast<Network>(connectivityProvider())->change(words.at(0) == "on"), true;
  if (order == "paste") return pasteFiles(words);
  if (order == "clipboard") {
    char* text = gtk_clipboard_wait_for_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD));
    const std::string copied = text ? text : "";
    g_free(text);
    return copied;
  }
  if (order == "key") return driver::press(window(), gdk_keyval_from_name(words.at(0).c_str())), true;
  if (order == "type") {
    gunichar* letters = g_utf8_to_ucs4_fast(words.at(0).c_str(), -1, nullptr);
    for (gunichar* letter = letters; *letter; ++letter)
      driver::press(window(), *letter == '\n' ? GDK_KEY_Return : gdk_unicode_to_keyval(*letter));
    g_free(letters);
    return true;
  }
  if (order == "open") {
    GFile* link = g_file_new_for_uri(words.at(0).c_str());
    g_application_open(g_application_get_default(), &link, 1, "");
    g_object_unref(link);
    return true;
  }
  if (order == "text size")  // as in the desktop's settings
    return g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * 1024 * std::stod(words.at(0))), nullptr),
           true;
  if (order == "window") return formOf(window());
  if (order == "offers to maximize")
    return std::ranges::count(hintOf(gtk_widget_get_window(window()), "_NET_WM_ALLOWED_ACTIONS"),
                              gdk_atom_intern("_NET_WM_ACTION_MAXIMIZE_VERT", FALSE)) > 0;
  if (order == "move")
    return gtk_window_move(GTK_WINDOW(window()), std::stoi(words.at(0)), std::stoi(words.at(1))), true;
  if (order == "place") {
    GdkRectangle frame;
    gdk_window_get_frame_extents(gtk_widget_get_window(window()), &frame);
    // A title bar of our own comes with a shadow.
    if (gtk_window_get_titlebar(GTK_WINDOW(window())))
      gtk_window_get_position(GTK_WINDOW(window()), &frame.x, &frame.y);
    return std::to_string(frame.x) + "," + std::to_string(frame.y);
  }
  if (order == "maximize") return gtk_window_maximize(GTK_WINDOW(window())), true;
  if (order == "unmaximize") return gtk_window_unmaximize(GTK_WINDOW(window())), true;
  if (order == "minimize") return gtk_window_iconify(GTK_WINDOW(window())), true;
  if (order == "close") return gtk_window_close(GTK_WINDOW(window())), true;
  if (order == "leave") return g_timeout_add(50, leave, nullptr), true;
  if (order == "size")
    return gtk_window_resize(GTK_WINDOW(window()), std::stoi(words.at(0)), std::stoi(words.at(1))), true;
  return {};
}

gboolean listen(int, GIOCondition, gpointer) {
  std::string line;
  if (!std::getline(std::cin, line)) _exit(0);  // its threads are still at work, and need what exit() destroys
  std::vector<std::string> words;
  const auto order = parseJson(line);
  for (const Value& word : *order->as<ValueList>()) words.push_back(*word.as<std::string>());
  std::cout << "> " << toJsonText(obey(std::move(words))) << std::endl;
  return G_SOURCE_CONTINUE;
}

/// Exists before the module is started.
const struct Hand {
  Hand() {
    const char* wanted = g_getenv("LC_ALL");  // a locale that isn't there changes nothing, and so tests nothing
    if (wanted && !g_str_equal(wanted, setlocale(LC_CTYPE, nullptr))) g_error("There is no locale %s.", wanted);
    for (const char* name : {"API_BASE_URL", "WS_BASE_URL", "WEB_APP_BASE_URL", "VIDEO_SITE_URL", "VIDEO_PICTURE_URL"})
      if (const char* address = g_getenv(name)) EnvConfig::runtime[name] = address;
    g_unix_fd_add(STDIN_FILENO, GIOCondition(G_IO_IN | G_IO_HUP), listen, nullptr);
  }
} hand;

}  // namespace
}  // namespace app
