#include "core/syntax/pdf_date.h"

#include "core/errors/error.h"
#include "core/syntax/format.h"
#include "core/syntax/scanner.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <utility>

namespace DOCDRV {

namespace {

std::optional<int32_t> ReadField(Scanner& in, size_t maxDigits)
{
    Scanner field(in.Rest().first(std::min(maxDigits, in.Left())));
    const auto value = field.ParseUInt();
    in.Skip(field.Position());
    return value;
}

} // namespace

std::optional<TPDFDate> ParsePDFDate(TextView text)
{
    constexpr size_t kShortest = 16; // up to the seconds
    constexpr size_t kLongest = 23;
    if (text.size() < kShortest) return std::nullopt;
    std::string ascii;
    for (size_t i = 0; i < std::min(text.size(), kLongest); ++i)
        ascii += text[i] < 128 ? static_cast<char>(text[i]) : '?';

    Scanner in(ascii);
    if (!in.Accept('D') || !in.Accept(':')) return std::nullopt;
    const auto year = ReadField(in, 4);
    if (!year) return std::nullopt;

    TPDFDate date{.Year = *year};
    for (int32_t* const field : {&date.Month, &date.Day, &date.Hour, &date.Minute, &date.Second}) {
        const auto value = ReadField(in, 2);
        if (!value) return date;
        *field = *value;
    }
    if (in.Accept('Z')) return date;
    const bool west = in.Accept('-');
    if (!west) in.Accept('+');
    const int32_t hours = ReadField(in, 2).value_or(0);
    const int32_t minutes = in.Accept('\'') ? ReadField(in, 2).value_or(0) : 0;
    date.UTCOffset = (west ? -1 : 1) * (hours * 3600 + minutes * 60);
    return date;
}

std::string FormatPDFDate(const TPDFDate& date)
{
    const std::string time =
        Format("D:%.4l%.2l%l%l%l%l", date.Year, date.Month, date.Day, date.Hour, date.Minute, date.Second);
    const int32_t hours = std::abs(date.UTCOffset / 3600);
    const int32_t minutes = std::abs(date.UTCOffset % 3600) / 60;
    if (hours == 0) return time + "Z";
    return time + (date.UTCOffset < 0 ? "-" : "+") + Format("%l'%l'", hours, minutes);
}

std::optional<TPDFDate> LocalTimeWithOffset(std::time_t time)
{
    // All instances share the C library's time zone, which tzset makes anew. A thread sanitizer in the host's program
    // can't see the lock that the C library has for it.
    static std::mutex zone;
    const std::scoped_lock lock(zone);
    tzset(); // localtime_r may keep the zone that it found first
    std::tm local;
    if (!localtime_r(&time, &local)) return std::nullopt;
    return TPDFDate{local.tm_year + 1900,
                    local.tm_mon + 1,
                    local.tm_mday,
                    local.tm_hour,
                    local.tm_min,
                    local.tm_sec,
                    static_cast<int32_t>(local.tm_gmtoff)};
}

std::string FormatPDFDateTZ(int64_t time)
{
    const auto date =
        std::in_range<std::time_t>(time) ? LocalTimeWithOffset(static_cast<std::time_t>(time)) : std::nullopt;
    if (!date) throw CDrvException(Error::InvalidDateTimeValue);
    return FormatPDFDate(*date);
}

} // namespace DOCDRV
