// Param: options, as on a command line.
//
//   -m model -n3 --cost-factor=0.5 --output out.txt file
//
// A long name stands before its value and "=" or a blank, a letter directly before it or with a
// blank between.

#ifndef CRF_TTS_PARAM_H_
#define CRF_TTS_PARAM_H_

#include <iosfwd>
#include <map>
#include <string>
#include <vector>

namespace crf_tts {

struct Option {
  const char* name;  // null behind the last option
  char short_name;
  const char* default_value;    // or null
  const char* arg_description;  // null for a flag, which has no value
  const char* description;
};

// Those of the tagger. -v is "verbose".
extern const Option long_options[];

// Operations that fail return false, and what() tells why.
class Param {
 public:
  // Set the defaults, then what the arguments say, of which the first names the program. The last
  // value of an option counts. What follows "--" is ignored.
  bool open(int argc, const char* const* argv, const Option* options);
  bool open(const char* arg, const Option* options);  // words, without the program's name
  // Adds the settings of a file that are new: lines like "nbest = 3". Those that begin with ";" or
  // "#" are comments.
  bool load(const std::string& filename);
  void clear();  // the settings and arguments

  // The value as a std::string, int, double or bool (1 or 0). If there is none, or it is no such
  // value, the result is T().
  template <typename T>
  T get(const std::string& name) const;
  void set(const std::string& name, int value, bool rewrite = true);

  // The arguments that are no options.
  const std::vector<std::string>& rest_args() const { return rest_; }
  const std::string& help() const { return help_text_; }
  const std::string& version() const { return version_text_; }
  // Prints one of these texts and returns 0 if an option asks for it; otherwise returns 1.
  int help_version() const;
  void dump_config(std::ostream* os) const;

  const std::string& what() const { return what_; }

 private:
  void BuildTexts(const Option* options);

  std::map<std::string, std::string> conf_;
  std::vector<std::string> rest_;
  std::string program_name_, help_text_, version_text_;
  std::string what_;
};

template <>
std::string Param::get(const std::string& name) const;
template <>
int Param::get(const std::string& name) const;
template <>
double Param::get(const std::string& name) const;
template <>
bool Param::get(const std::string& name) const;

// Read the options of the tagger. On failure they note in `what` why.
bool OpenOptions(int argc, char** argv, Param* param, std::string* what);
bool OpenOptions(const char* arg, Param* param, std::string* what);

}  // namespace crf_tts

#endif  // CRF_TTS_PARAM_H_
