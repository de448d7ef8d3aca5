#pragma once

#include "pdf/operators/operator_reader.h"

#include <cstdint>
#include <set>
#include <unordered_map>
#include <vector>

struct IFont;

namespace Corvane {

class CContentWalk;

// The fonts that content chooses, and the codes that it shows in each.
class CShownCodes
{
public:
    // For each operator that the walk visits.
    void See(const CContentWalk& walk, const TOperation& operation);
    // With no codes, unless it has some.
    void Add(IFont& font);

    // In the order in which they came.
    const std::vector<IFont*>& Fonts() const { return m_fonts; }
    const std::set<uint32_t>& Of(const IFont& font) const { return m_codes.at(&font); }

private:
    std::vector<IFont*> m_fonts;
    std::unordered_map<const IFont*, std::set<uint32_t>> m_codes;
};

} // namespace Corvane
