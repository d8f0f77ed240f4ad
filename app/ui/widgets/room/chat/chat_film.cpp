/*
 * Shows a film as a tile with a play sign and, if it is known, its length. A press asks for the
 * film's links and plays the view address in the client; the download address isn't used in its
 * place.
 */
#include "ui/widgets/room/chat/chat_film.h"

#include "core/utils/date_time_utils.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/film_player.h"

using namespace ui;

namespace app {
namespace {

class FilmTile : public Component {
 public:
  FilmTile(ChatAttachment film, std::shared_ptr<ChatLinks> links) : film_(std::move(film)), links_(std::move(links)) {
    auto* tile = new Custom;
    tile->root().add(icon("play_arrow-fill", 28).css("film-play").align(kCenter, kCenter));
    if (film_.durationMs) {
      const std::chrono::milliseconds length(*film_.durationMs);
      // Rounded down to whole seconds: 61,999 ms count as 61 seconds.
      const El time = text(lengthInDigits(floor<std::chrono::seconds>(length)), "film-length");
      tile->root().add(time.align(kEnd, kEnd));
    }
    setRoot(pressable(tile->root(), film_.fileName, "chat-film", [this] { return open(); }).id("chat-film"));
  }

 private:
  Task<void> open() {
    const auto links = co_await links_->of(film_);
    if (links && links->viewUrl) co_return showFilm(listAround(root()), *links->viewUrl);
    // Links can arrive without a view address. Then there is no error to read, and the general
    // notice is shown.
    showAppToast(root(), links ? texts.chat_accessDenied : fileFailure(links.error()));
  }
  const ChatAttachment film_;
  const std::shared_ptr<ChatLinks> links_;
};

}  // namespace

El chatFilm(const ChatAttachment& film, const std::shared_ptr<ChatLinks>& links) { return make<FilmTile>(film, links); }

}  // namespace app
