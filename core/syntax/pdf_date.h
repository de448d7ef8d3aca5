#pragma once

#include "core/text/text_view.h"

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>

namespace DOCDRV {

// A date as PDF files store it: the time that the clock showed, and where.
struct TPDFDate {
    int32_t Year = 0;
    int32_t Month = 1;
    int32_t Day = 1;
    int32_t Hour = 0;
    int32_t Minute = 0;
    int32_t Second = 0;
    int32_t UTCOffset = 0; // in seconds, positive east of Greenwich

    friend bool operator==(const TPDFDate&, const TPDFDate&) = default;
};

// Reads "D:20231231235959+05'30'". What is missing after the year keeps its default, but a text that is
// too short to hold the seconds is refused. The fields aren't checked against the calendar.
std::optional<TPDFDate> ParsePDFDate(TextView text);

// Writes the same form, with "Z" for the offset when it's less than an hour.
std::string FormatPDFDate(const TPDFDate& date);

// The moment as a clock here showed it; nothing when it lies beyond the calendar.
std::optional<TPDFDate> LocalTimeWithOffset(std::time_t time);

// The text of that date. Throws when there is none.
std::string FormatPDFDateTZ(int64_t time);

} // namespace DOCDRV
