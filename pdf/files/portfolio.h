#pragma once

#include "pdf/files/collection.h"
#include "pdf/files/collection_item.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <optional>

namespace Corvane {

// Makes the document a portfolio: a list of its attached files, with columns of the host's choice.
class CPDFPortfolio : public CPDFArea
{
public:
    explicit CPDFPortfolio(CPDFCore& core) : CPDFArea(core) {}

    bool Exists() const { return m_collection.has_value(); }
    // For an imported one, which brings its own settings.
    CPDFCollection& Add();
    // Changes only the view when it exists.
    CPDFCollection& Create(int32_t view);

    // Adds a column, or changes the one of that title with the same type or place. Returns its handle.
    int32_t SetField(TColField field);
    void SetSortField(int32_t handle, bool isAscending);

    // These take the handle of an attached file.
    void SetItem(int32_t file, TColItemEntry entry);
    void SetInitialFile(int32_t file);
    void DeleteFile(int32_t file);

    // Throws when the values of the files don't fit the columns. Without a portfolio it drops them.
    void Check();

    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override { m_collection.reset(); }

private:
    CPDFCollection& Collection();
    void CheckValues(const TColField& field) const;

    std::optional<CPDFCollection> m_collection;
};

} // namespace Corvane
