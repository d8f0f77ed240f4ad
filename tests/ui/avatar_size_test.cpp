/*
 * Makes PNG pictures in memory and checks what decoding gives back: the picture at its own size, a
 * smaller one of the same proportions, or nothing for bytes that are no picture or for far too
 * many pixels.
 */
#include "support/await.h"
#include "ui/widgets/common/network_image.h"

using namespace app;

namespace {

/// As large as it says, and all of one colour: a small file.
std::vector<std::uint8_t> png(int width, int height) {
  GdkPixbuf* picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, width, height);
  gdk_pixbuf_fill(picture, 0x336699FF);
  gchar* data = nullptr;
  gsize size = 0;
  gdk_pixbuf_save_to_buffer(picture, &data, &size, "png", nullptr, nullptr);
  std::vector<std::uint8_t> bytes(data, data + size);
  g_free(data);
  g_object_unref(picture);
  return bytes;
}

TEST(Avatars, AreNeverLargerThanAScreenNeedsThem) {
  const Picture small = await(decodePicture(png(64, 32)));
  ASSERT_TRUE(small);
  EXPECT_EQ(gdk_pixbuf_get_width(small.get()), 64);
  // Both sides shrink by the same factor: 4096 / 4 = 1024 and 1024 / 4 = 256.
  const Picture large = await(decodePicture(png(4096, 1024)));
  ASSERT_TRUE(large);
  EXPECT_EQ(gdk_pixbuf_get_width(large.get()), 1024);
  EXPECT_EQ(gdk_pixbuf_get_height(large.get()), 256);
  EXPECT_FALSE(await(decodePicture(png(9000, 9000))));
  EXPECT_FALSE(await(decodePicture({1, 2, 3})));
}

TEST(Avatars, DoNotFadeAtTheEdgesHoweverSmallTheirPictureIs) {
  const auto drawn = coverWith(await(decodePicture(png(2, 2))), 64, 64);
  // An ARGB32 pixel has its alpha in the highest byte, which is byte 3 on a little-endian machine.
  EXPECT_EQ(cairo_image_surface_get_data(drawn.get())[3], 255) << "the first corner's alpha";
}

}  // namespace
