// Reading background pictures from files.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace bg_engine {

/// Reads a JPEG, PNG or BMP file as B, G, R, A. On failure the outputs stay as they are.
bool loadImageBGRA(const std::string& path, std::vector<uint8_t>& out, int& width, int& height);

}  // namespace bg_engine
