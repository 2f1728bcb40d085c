// Ranges as people write them, and texts in the order of the numbers in them.

#ifndef BASE_STRINGS_NUMBER_RANGES_H_
#define BASE_STRINGS_NUMBER_RANGES_H_

#include <cstddef>
#include <cstdint>

// Which ranges ParseDoubleRange() reads.
struct DoubleRangeOptions {
  const char* separator_chars = "-";     // one of these stands between the bounds; '.' means ".."
  bool separator_required = false;       // else "3" is 3 and more
  const char* terminator_chars = "";     // one of these can follow the range
  bool end_of_text_ok = true;            // or nothing
  bool question_mark_unbounded = false;  // '?' can stand for a bound
  uint32_t required_bounds = 0;          // how many there must be
  bool keep_unbounded_values = false;    // else a missing bound is infinite
  bool currency_allowed = false;         // '$' can precede a bound
  bool comparators_allowed = false;      // "<5", "<=5", ">5" and ">=5"
};

// Reads "1-5", "5-" or, for up to 5, "-5"; a `length` below 0 is that of a text with NUL. Sets
// `end` to what follows the range and, if it isn't null and currency is allowed, whether there was
// a '$'. After a failure the results mean nothing.
bool ParseDoubleRange(const char* text, int length, const char** end, double* from, double* to,
                      bool* is_currency, const DoubleRangeOptions& options);

// Compare texts, runs of digits in them by their value: "a9" is below "a10". The strict forms tell
// "a07", which comes first, from "a7". The result is -1, 0 or 1.
int AutoDigitStrCmp(const char* a, size_t a_size, const char* b, size_t b_size, bool strict);
bool AutoDigitLessThan(const char* a, size_t a_size, const char* b, size_t b_size);
bool StrictAutoDigitLessThan(const char* a, size_t a_size, const char* b, size_t b_size);

#endif  // BASE_STRINGS_NUMBER_RANGES_H_
