#include "media/codes.h"

#include <zbar.h>

#include <algorithm>

namespace media {

std::vector<std::string> codesIn(const Frame& frame) {
  zbar::ImageScanner scanner;
  scanner.set_config(zbar::ZBAR_NONE, zbar::ZBAR_CFG_ENABLE, 0);
  scanner.set_config(zbar::ZBAR_QRCODE, zbar::ZBAR_CFG_ENABLE, 1);

  std::vector<uint8_t> grey(size_t(frame.width) * frame.height);
  for (int y = 0; y < frame.height; ++y)
    std::copy_n(frame.plane[0] + size_t(y) * frame.stride[0], frame.width, grey.data() + size_t(y) * frame.width);
  zbar::Image image(frame.width, frame.height, "Y800", grey.data(), grey.size());
  scanner.scan(image);

  std::vector<std::string> texts;
  for (auto code = image.symbol_begin(); code != image.symbol_end(); ++code) texts.push_back(code->get_data());
  return texts;
}

}  // namespace media
