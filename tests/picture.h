#pragma once

#include "tests/pdf_file.h"

#include <cstddef>
#include <cstdlib>
#include <ostream>
#include <sstream>
#include <string>

struct TPixel {
    int Red, Green, Blue;

    // Programs differ a little in how they mix colours.
    friend bool operator==(const TPixel& a, const TPixel& b)
    {
        const auto isNear = [](int x, int y) { return std::abs(x - y) <= 3; };
        return isNear(a.Red, b.Red) && isNear(a.Green, b.Green) && isNear(a.Blue, b.Blue);
    }
    friend std::ostream& operator<<(std::ostream& out, const TPixel& pixel)
    {
        return out << "(" << pixel.Red << ", " << pixel.Green << ", " << pixel.Blue << ")";
    }
};

inline constexpr TPixel kWhite{255, 255, 255}, kBlack{0, 0, 0}, kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255};

// A page as another program shows it, with one pixel for each unit.
class Picture
{
public:
    explicit Picture(const PdfFile& file, int page = 1, const std::string& options = {})
    {
        const std::string number = std::to_string(page);
        m_data = OutputOf("pdftoppm " + options + " -r 72 -f " + number + " -l " + number + " " + file.Path());
        std::istringstream header(m_data);
        std::string kind;
        int highest = 0;
        header >> kind >> m_width >> m_height >> highest;
        m_begin = static_cast<size_t>(header.tellg()) + 1;
        const auto pixels = static_cast<size_t>(m_width) * static_cast<size_t>(m_height);
        if (!header || kind != "P6" || m_data.size() != m_begin + 3 * pixels)
            throw std::runtime_error("no picture: " + m_data.substr(0, 1000));
    }

    // The pixel whose lower left corner has these coordinates, from the lower left corner of the page.
    TPixel At(int x, int y) const
    {
        const auto at = m_begin + 3 * static_cast<size_t>((m_height - 1 - y) * m_width + x);
        const auto component = [&](size_t i) {
            return static_cast<int>(static_cast<unsigned char>(m_data.at(at + i)));
        };
        return {component(0), component(1), component(2)};
    }

private:
    std::string m_data;
    size_t m_begin = 0;
    int m_width = 0, m_height = 0;
};
