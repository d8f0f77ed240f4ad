/*
 * Decodes pictures in two steps on worker threads: the first finds a still picture in the file and
 * its number of pixels, the second decodes and scales it. Each Decoder owns one thread, hands it
 * jobs by turns, and looks at the asker's flag when a turn comes. The pixel count decides between
 * the two decoders before any full decoding starts. Fetched pictures take the same path once the
 * download, limited in size, is there.
 */
#include "ui/widgets/common/picture_decoder.h"

#include <algorithm>

#include "core/network/web_client.h"
#include "core/utils/still_picture.h"
#include "toolkit/async/turns.h"

namespace app {
namespace {

constexpr std::size_t kLargestFile = 40 << 20;
constexpr double kMostPixels = 64'000'000, kUsualPixels = 16'000'000;

/// A thread for one picture after the other.
class Decoder {
 public:
  /// Nothing if the asker is gone when its turn comes.
  template <class Work, class Result = std::invoke_result_t<Work>>
  Task<Result> run(Lifetime::Flag asker, Work work) {
    const auto turn = co_await turns_.next();
    if (asker && !*asker) co_return Result();
    const Completer<Result> done;
    // The job refers to `work` in this coroutine's frame, so the frame must last until the future
    // is complete. `done` is copied into the job, which the thread deletes after running it.
    g_thread_pool_push(thread_, new Job([&work, done] { done.complete(work()); }), nullptr);
    co_return co_await done.future();
  }

 private:
  using Job = std::function<void()>;
  Turns turns_;
  GThreadPool* const thread_ = g_thread_pool_new(
      [](gpointer job, gpointer) { (*std::unique_ptr<Job>(static_cast<Job*>(job)))(); }, nullptr, 1, FALSE, nullptr);
};

Picture decode(const StillPicture& still, int largestSide) {
  const std::unique_ptr<GdkPixbufLoader, void (*)(gpointer)> loader(
      gdk_pixbuf_loader_new_with_type(still.format, nullptr), g_object_unref);
  if (!loader) return nullptr;
  auto limit = +[](GdkPixbufLoader* loader, int width, int height, gpointer largestSide) {
    // The cap at 1 keeps small pictures as they are. With a limit of 1024, 2048 by 1024 becomes
    // 1024 by 512. For 5000 by 2 the short side would be cut to 0, so it is raised to 1.
    const double scale = std::min(1., double(GPOINTER_TO_INT(largestSide)) / std::max(width, height));
    gdk_pixbuf_loader_set_size(loader, std::max(1, int(width * scale)), std::max(1, int(height * scale)));
  };
  g_signal_connect(loader.get(), "size-prepared", G_CALLBACK(limit), GINT_TO_POINTER(largestSide));
  const auto* bytes = reinterpret_cast<const guchar*>(still.file.data());
  const bool isRead = gdk_pixbuf_loader_write(loader.get(), bytes, still.file.size(), nullptr);
  // A loader has to be closed before its last reference goes, even after a failed write. Closing
  // also tells whether the file was complete.
  const bool isWhole = gdk_pixbuf_loader_close(loader.get(), nullptr);
  GdkPixbuf* raw = isRead && isWhole ? gdk_pixbuf_loader_get_pixbuf(loader.get()) : nullptr;
  if (!raw) return nullptr;
  // `raw` belongs to the loader, which goes away on return. This call gives a reference of its
  // own, turned upright if the file says how.
  return {gdk_pixbuf_apply_embedded_orientation(raw), g_object_unref};
}

}  // namespace

/// Huge pictures have a thread to themselves: only one of them fills the memory, and the others don't wait for it.
Task<Picture> decodePictureFor(Lifetime::Flag asker, std::string file, int largestSide) {
  static auto *const usual = new Decoder, *const huge = new Decoder;
  const auto still = co_await usual->run(asker, [&] { return stillPictureIn(std::exchange(file, {})); });
  // Null stands for a file without a usable picture and also for an asker who has gone.
  if (!still || still->pixels > kMostPixels) co_return nullptr;
  // 20 million pixels go to the huge decoder, exactly 16 million to the usual one.
  Decoder* decoder = still->pixels > kUsualPixels ? huge : usual;
  co_return co_await decoder->run(asker, [&] { return decode(*still, largestSide); });
}

Task<Picture> fetchPictureFor(Lifetime::Flag asker, std::string url, int largestSide) {
  auto reply = co_await webClientProvider()->send(
      {.path = std::move(url), .headers = {{"Accept", "image/*"}}, .limit = kLargestFile});
  if (!reply) co_return nullptr;
  co_return co_await decodePictureFor(std::move(asker), std::move(reply->data), largestSide);
}

}  // namespace app
