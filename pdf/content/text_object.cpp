#include "pdf/content/text_object.h"

#include <cmath>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kSameLine = 0.001;    // how far text may lie beside a line that it goes on with
constexpr double kGreatestGap = 16383; // of an array, in its units

} // namespace

void CTextObject::Begin(CStream& out, bool isClip)
{
    out.Write("BT\n");
    *this = {};
    m_isOpen = true;
    m_isClip = isClip;
}

void CTextObject::End(CStream& out)
{
    EndArray(out);
    out.Write("ET\n");
    m_isOpen = false;
}

void CTextObject::EndArray(CStream& out)
{
    if (m_hasArray) out.Write(")]TJ\n");
    m_hasArray = false;
}

void CTextObject::BeginString(CStream& out, const CMatrix& matrix, double unit)
{
    const auto distance = DistanceTo(matrix);
    const double gap = distance ? -*distance / unit : 0; // positive ones lead back
    if (distance && std::abs(gap) < kGreatestGap) {
        if (std::abs(gap) < 1) return; // nobody sees it, and what follows knows where the text really stands
        out.Printf(")%.0f(", gap);
        m_position -= std::round(gap) * unit;
        return;
    }
    EndArray(out);
    if (const auto& [a, b, c, d, e, f] = matrix; a == 1 && b == 0 && c == 0 && d == 1) // most text, and much faster
        out.Printf("1 0 0 1 %.2f %.2f Tm\n[(", e, f);
    else
        out.Printf("%f %f %f %f %.2f %.2f Tm\n[(", a, b, c, d, e, f);
    m_hasArray = true;
    m_matrix = matrix;
    m_position = 0;
}

// How far the origin of the matrix lies behind the end of the array, when both are on the same line.
std::optional<double> CTextObject::DistanceTo(const CMatrix& matrix) const
{
    const auto& [a, b, c, d, e, f] = m_matrix;
    if (!m_hasArray || matrix.a != a || matrix.b != b || matrix.c != c || matrix.d != d) return std::nullopt;
    const double x = matrix.e - e;
    const double y = matrix.f - f;
    const double determinant = m_matrix.Determinant();
    if (determinant == 0 || std::abs(a * y - b * x) > kSameLine * std::abs(determinant)) return std::nullopt;
    return (d * x - c * y) / determinant - m_position;
}

} // namespace Corvane
