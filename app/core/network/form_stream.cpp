/*
 * Turns the parts of a form into one multipart body that is read as a GInputStream. `formBody`
 * lists the pieces, texts in memory and files by their path, and adds up their sizes. A FormStream
 * owns the Reading that walks through this list, and passes reads and rewinds on to it. The pieces
 * stay unchanged while being read, so the same body can be sent again from its start.
 */
#include "core/network/form_stream.h"

#include <algorithm>
#include <cstring>
#include <filesystem>

#include "core/utils/uuid.h"

namespace {

/// Text, or a file.
struct Piece {
  // Null for a file. Shared, so that a part's data isn't copied.
  std::shared_ptr<const std::string> text;
  std::string file;
  // Fixed when the form is built, as the announced length is the sum of these.
  goffset size = 0;
};

// Takes over the caller's reference. Null is fine, as when a file could not be opened.
std::shared_ptr<GInputStream> owned(gpointer stream) {
  return {static_cast<GInputStream*>(stream), [](GInputStream* object) { g_clear_object(&object); }};
}

class Reading {
 public:
  explicit Reading(std::vector<Piece> pieces) : pieces_(std::move(pieces)) {}

  // Closes the file too, so that the next read opens it again at its first byte.
  void rewind() { piece_ = 0, at_ = 0, file_.reset(); }
  bool isAtStart() const { return piece_ == 0 && at_ == 0; }

  // Gives at most the rest of one piece, so a short count is normal and 0 means the form's end.
  // Empty pieces are skipped first, as their 0 would end the body too early.
  gssize read(void* to, gsize room, GCancellable* cancellable, GError** error) {
    while (piece_ < pieces_.size() && at_ == pieces_[piece_].size) ++piece_, at_ = 0, file_.reset();
    if (piece_ == pieces_.size()) return 0;
    const Piece& piece = pieces_[piece_];
    // With 60 of 100 bytes read and room for 64, this is 40. What a file has gained since the form
    // was built is left out.
    auto count = gssize(std::min<goffset>(goffset(room), piece.size - at_));
    if (piece.text) {
      std::memcpy(to, piece.text->data() + at_, count);
    } else if (open(piece.file, error)) {
      count = g_input_stream_read(file_.get(), to, count, cancellable, error);
      // Passed on, this 0 would look like the end of a body that is shorter than announced.
      if (count == 0) {
        g_set_error_literal(error, G_IO_ERROR, G_IO_ERROR_FAILED, "The file has become shorter.");
        return -1;
      }
    } else {
      return -1;
    }
    // A failed read gives -1, which must not move the position.
    if (count > 0) at_ += count;
    return count;
  }

 private:
  bool open(const std::string& path, GError** error) {
    // The file stays open from one read to the next, and so keeps its own position.
    if (file_) return true;
    GFile* file = g_file_new_for_path(path.c_str());
    file_ = owned(g_file_read(file, nullptr, error));
    g_object_unref(file);
    return file_ != nullptr;
  }

  const std::vector<Piece> pieces_;
  std::size_t piece_ = 0;
  goffset at_ = 0;  // in the piece
  std::shared_ptr<GInputStream> file_;
};

// GObject needs the parent as the first member. It runs no C++ constructors, hence the plain
// pointer, which is deleted in `finalize`.
struct FormStream {
  GInputStream parent;
  Reading* reading;
};
using FormStreamClass = GInputStreamClass;

Reading& readingOf(gpointer stream) { return *static_cast<FormStream*>(stream)->reading; }

/// A request that has to be made again begins anew; nothing else is asked for.
void beSeekable(GSeekableIface* seekable) {
  // Tells the start from everything else only: 1 stands for any later position.
  seekable->tell = [](GSeekable* stream) -> goffset { return readingOf(stream).isAtStart() ? 0 : 1; };
  seekable->can_seek = [](GSeekable*) -> gboolean { return TRUE; };
  seekable->seek = [](GSeekable* stream, goffset offset, GSeekType from, GCancellable*, GError** error) -> gboolean {
    if (offset == 0 && from == G_SEEK_SET) return readingOf(stream).rewind(), TRUE;
    g_set_error_literal(error, G_IO_ERROR, G_IO_ERROR_NOT_SUPPORTED, "A form is read from its start.");
    return FALSE;
  };
  seekable->can_truncate = [](GSeekable*) -> gboolean { return FALSE; };
}

G_DEFINE_TYPE_WITH_CODE(FormStream, form_stream, G_TYPE_INPUT_STREAM,
                        G_IMPLEMENT_INTERFACE(G_TYPE_SEEKABLE, beSeekable))

void form_stream_class_init(FormStreamClass* type) {
  type->read_fn = [](GInputStream* stream, void* to, gsize room, GCancellable* cancellable, GError** error) {
    return readingOf(stream).read(to, room, cancellable, error);
  };
  G_OBJECT_CLASS(type)->finalize = [](GObject* stream) {
    delete &readingOf(stream);
    G_OBJECT_CLASS(form_stream_parent_class)->finalize(stream);
  };
}
void form_stream_init(FormStream*) {}

/// With the file's name as browsers write it. On the disk it may be no text at all.
std::string headerOf(const app::HttpPart& part) {
  // Bytes that aren't UTF-8 are replaced, so that the header is valid text.
  const std::unique_ptr<char, decltype(&g_free)> text(g_utf8_make_valid(part.fileName.data(), part.fileName.size()),
                                                      g_free);
  std::string fileName;
  for (const char c : std::string_view(text.get())) {
    // A quote or line break would end the name or the header: a"b.txt becomes a%22b.txt.
    fileName += c == '"' ? "%22" : c == '\r' ? "%0D" : c == '\n' ? "%0A" : std::string(1, c);
  }
  return "Content-Disposition: form-data; name=\"" + part.name + "\"; filename=\"" + fileName +
         "\"\r\nContent-Type: " + part.contentType + "\r\n\r\n";
}

}  // namespace

namespace app {

FormBody formBody(const std::vector<HttpPart>& parts) {
  const std::string boundary = randomUuid();
  FormBody form{.contentType = "multipart/form-data; boundary=" + boundary};
  std::vector<Piece> pieces;
  const auto add = [&](Piece piece) {
    form.length += piece.size;
    pieces.push_back(std::move(piece));
  };
  const auto addText = [&](std::shared_ptr<const std::string> text) {
    // Measured before the next line moves the text away.
    const auto size = goffset(text->size());
    add({.text = std::move(text), .size = size});
  };
  for (const HttpPart& part : parts) {
    addText(std::make_shared<std::string>("--" + boundary + "\r\n" + headerOf(part)));
    if (part.data) {
      addText(part.data);
    } else {
      std::error_code failure;
      const auto size = std::filesystem::file_size(part.file, failure);
      // One missing file gives up the whole form; the caller sees the null stream.
      if (failure) return {};
      add({.file = part.file, .size = goffset(size)});
    }
    // This line break belongs to the boundary that follows, not to the part's data.
    addText(std::make_shared<std::string>("\r\n"));
  }
  addText(std::make_shared<std::string>("--" + boundary + "--\r\n"));
  form.stream = owned(g_object_new(form_stream_get_type(), nullptr));
  // Must be set before anybody reads, since the stream's functions use it unchecked.
  reinterpret_cast<FormStream*>(form.stream.get())->reading = new Reading(std::move(pieces));
  return form;
}

}  // namespace app
