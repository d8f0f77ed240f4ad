// The media server that the tests talk to.
#pragma once

#include <array>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

class MediaServer {
 public:
  static bool isThere() { return std::getenv("MEDIA_SERVER"); }
  std::string url() const { return "ws" + http_.substr(4); }
  std::string token(const std::string& room, const std::string& identity) const {
    return call("/admin/token?room=" + room + "&identity=" + identity);
  }
  std::string call(const std::string& path, const char* method = "GET") const {
    const std::string command =
        std::string("curl -sSf -X ") + method + " '" + http_ + path + "' 2>&1";
    FILE* pipe = popen(command.c_str(), "r");
    std::string answer;
    std::array<char, 4096> piece;
    while (const size_t size = fread(piece.data(), 1, piece.size(), pipe))
      answer.append(piece.data(), size);
    if (pclose(pipe)) throw std::runtime_error(command + ": " + answer);
    return answer;
  }

 private:
  std::string http_ = std::getenv("MEDIA_SERVER");
};
