// The first-generation engine's helpers for paths, and for words and lines of text files.

#ifndef SPEECH_VELKO_ENGINE_COMMON_CORE_FILE_UTILS_H_
#define SPEECH_VELKO_ENGINE_COMMON_CORE_FILE_UTILS_H_

#include <string>

namespace speech::tts {
class FileResource;
}  // namespace speech::tts

namespace speech::velko::file_utils {

// "a/b/c.cc" is in the folder "a/b/" and has the name "c.cc". A path that ends with '/' is
// its own name; one without '/' is its own folder.
std::string Filename(const std::string& path);
std::string Directory(const std::string& path);

// The text after the last '/', cut before the extension where that occurs first. "*" stands
// for what follows the last dot, "?" for what follows the first: "a/b.c.d" is "b.c" or "b".
std::string Basename(const std::string& path, const std::string& extension);

// The next word, between blanks or control characters; empty at the end of the file. A word
// of more than 8192 bytes comes in pieces.
std::string GetToken(speech::tts::FileResource* file);

// The next line without blanks around it; empty at the end of the file too.
std::string getline(speech::tts::FileResource* file);

// Reads a word. Logs an error and returns false when it is another than the expected one.
bool Expect(const char* expected, speech::tts::FileResource* file);

// The next word of a text, between blanks, tabs and line feeds. `consumed` is the position
// of the character after it. True when the text ends there.
bool GetTokenFromChars(const char* text, std::string* token, int* consumed);

// The first line of a text, without its ending. `consumed` is where the next line starts.
// True, with an empty line and 0, when no line feed is left.
bool getlineFromChars(const char* text, std::string* line, int* consumed);

}  // namespace speech::velko::file_utils

#endif  // SPEECH_VELKO_ENGINE_COMMON_CORE_FILE_UTILS_H_
