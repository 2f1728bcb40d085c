// FileResource: the one way to the bytes of voice data, lexicons, grammars, models and
// configuration, whether they lie in a file, a memory map, a buffer or an app package.
//
//   auto file = SimpleFileResource::Open(path, FileResource::kRead);
//   uint32_t count;
//   if (file == nullptr || file->SafeRead(&count, 1) != 1) ...
//
// It works like a C stream. Loaders of large tables use the bytes in place where
// is_memory_mapped() says that they can, and copy them otherwise.

#ifndef SPEECH_TTS_ENGINE_FILE_RESOURCE_H_
#define SPEECH_TTS_ENGINE_FILE_RESOURCE_H_

#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>

namespace speech::tts {

// A resource belongs to one thread at a time; others read through a Clone().
class FileResource {
 public:
  enum Mode : int32_t { kRead = 0, kWrite = 1 };
  enum SeekWhence : int32_t { kSeekSet = 0, kSeekCur = 1, kSeekEnd = 2 };
  // What the data is for. No resource treats the two differently.
  enum Hint : int32_t { kHintNone = 0, kHintVoiceData = 1 };

  FileResource() = default;
  virtual ~FileResource() = default;
  FileResource(const FileResource&) = delete;
  FileResource& operator=(const FileResource&) = delete;

  // Opens the named data, once per resource. On failure logs the cause and returns false;
  // the resource can then only be destroyed.
  virtual bool Get(const std::string& name, Mode mode, Hint hint) = 0;

  // The same data, for reading from its start; null when it cannot be opened again.
  virtual std::unique_ptr<FileResource> Clone() const = 0;

  // The name given to Get, or "buffer" for a view of bytes in memory.
  const std::string& filename() const { return filename_; }
  Mode mode() const { return mode_; }

  // True when all the data lies in memory. BufferPtr() is then the byte at the current
  // position, valid as long as the resource; otherwise it is null.
  virtual bool is_memory_mapped() const = 0;
  virtual const char* BufferPtr() const = 0;

  virtual int64_t length() const = 0;
  virtual int64_t Tell() const = 0;
  // How many bytes follow the current position. Data that claims to hold more is damaged:
  // compare before allocating.
  int64_t bytes_left() const { return length() - Tell(); }

  // Seeking to the very end is allowed. A refused seek leaves the position where it was.
  virtual bool Seek(SeekWhence whence, int64_t offset) = 0;
  virtual void rewind() = 0;

  // True when nothing is left to read. A plain file knows only after a read has met the
  // end; any resource answers true after a read error, so loops until eof() end.
  virtual bool eof() const = 0;

  // Reads up to `count` elements of `size` bytes and returns how many whole ones it read.
  int64_t read(void* target, int64_t size, int64_t count);

  // Reads numbers or characters as they are stored (little-endian), or byte-reversed.
  template <typename T>
  int64_t SafeRead(T* elements, int64_t count, bool swap = false) {
    static_assert(std::is_arithmetic_v<T>);
    return swap ? ReadReversed(elements, sizeof(T), count) : read(elements, sizeof(T), count);
  }

  // The next byte, 0 to 255, or -1 at the end.
  virtual int get_char() = 0;
  // Takes back the character that get_char() returned last, and returns it.
  virtual int un_get_char(int c) = 0;
  // Reads up to size - 1 characters, or up to and with a line feed, and adds a NUL.
  // Null when nothing was left.
  virtual char* gets(char* buffer, int size);

  // Replaces `text` by the data from its start, at most `maximum` bytes of it unless that
  // is negative. Returns the size of `text`, or -1 when not all could be read.
  int64_t ReadToString(std::string* text, int64_t maximum = -1);

  // Writes `count` elements of `size` bytes and returns how many were written; 0, with an
  // error line, when the resource is not one to write to.
  int64_t write(const void* source, int64_t size, int64_t count);

  // Write text: fprintf returns the number of bytes written, fputc the character and
  // fputs 1, or -1 on failure. Numbers are written as in the C locale.
  int64_t fprintf(const char* format, ...) __attribute__((format(printf, 2, 3)));
  int fputc(int c);
  int fputs(const char* text);

  // Hands written data to the operating system; false when that, or an earlier write, failed.
  virtual bool flush() = 0;

 protected:
  void SetOpened(const std::string& name, Mode mode) {
    filename_ = name;
    mode_ = mode;
  }
  // Get for the static Open functions: a failure is logged once more, with its purpose.
  bool GetOrLog(const std::string& name, Mode mode, const char* purpose);

  // read and write with a positive size and count whose product fits ptrdiff_t.
  virtual int64_t ReadImp(void* target, int64_t size, int64_t count) = 0;
  virtual int64_t WriteImp(const void* source, int64_t size, int64_t count) = 0;

 private:
  int64_t ReadReversed(void* target, int64_t size, int64_t count);

  std::string filename_;
  Mode mode_ = kRead;
};

// A string as stored in binary files: its length in 4 bytes, then its bytes.
bool WriteString(const std::string& text, FileResource* file);
bool ReadString(FileResource* file, std::string* text);

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_FILE_RESOURCE_H_
