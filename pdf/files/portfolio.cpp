/*
 * Manages the one collection that a document can have, with its columns, sorting, initial file and
 * the values of each file. Create or SetField brings it into being; sorting and the initial file
 * need it to exist already. Values can be set in any order with the columns, so whether they fit
 * is left to Check, which also looks for repeated column orders. The catalog refers to the
 * collection only when there is one.
 */
#include "pdf/files/portfolio.h"

#include "pdf/files/files.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CPDFCollection& CPDFPortfolio::Add()
{
    // An earlier collection is destroyed by this, and references to it end.
    return m_collection.emplace(m_core.In<CPDFFiles>());
}

CPDFCollection& CPDFPortfolio::Create(int32_t view)
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    // Version and page mode are set just once; a later call changes only the view. A version above
    // 1.7 stays.
    if (!m_collection) {
        Add();
        auto& settings = m_core.Settings.Document;
        settings.PDFVersion = std::max<int32_t>(settings.PDFVersion, PDF_VERSION_1_7);
        settings.PageMode = PDF_PAGE_MODE_ATTACHMENTS;
    }
    m_collection->Change(m_collection->View, view, "/View");
    return *m_collection;
}

CPDFCollection& CPDFPortfolio::Collection()
{
    if (!m_collection) throw CDrvException(Error::NoOpenCollection);
    m_core.In<CPDFOutput>().RequireUnwritten();
    return *m_collection;
}

int32_t CPDFPortfolio::SetField(TColField field)
{
    if (field.Title.IsEmpty() || (field.IsCustom() && field.Key.IsEmpty())) throw CDrvException(Error::StringIsNull);
    // Columns that show a property of the file itself get their key from the title, whatever key
    // came with them.
    if (!field.IsCustom()) field.Key = TNameValue::FromText(field.Title);
    auto& schema = (Exists() ? Collection() : Create(PDF_COLLECTION_TILE)).Schema;

    auto known = std::ranges::find_if(schema, [&](const TColField& other) {
        // The same title with the same type or order means the same column, so its type can change
        // if the order stays. The test of field.Order keeps two missing orders from counting as
        // equal.
        return other.Title == field.Title && (other.Type == field.Type || (field.Order && other.Order == field.Order));
    });
    // The schema is a dictionary, which has no key twice.
    if (known == schema.end()) known = std::ranges::find(schema, field.Key, &TColField::Key);
    // Taken before push_back, which can invalidate the iterator. For a new column it's the old
    // number of columns.
    const auto handle = static_cast<int32_t>(known - schema.begin());
    if (known == schema.end()) {
        schema.push_back(std::move(field));
    } else {
        // Items and the sorting refer to a column by its key, so the old one stays.
        field.Key = known->Key;
        field.Kept = std::move(known->Kept);
        if (!field.Order) field.Order = known->Order;
        *known = std::move(field);
    }
    return handle;
}

void CPDFPortfolio::SetSortField(int32_t handle, bool isAscending)
{
    CPDFCollection& collection = Collection();
    if (handle < 0 || handle >= std::ssize(collection.Schema)) throw CDrvException(Error::InvalidHandle);
    const TNameValue& key = collection.Schema[static_cast<size_t>(handle)].Key;
    collection.Change(collection.Sort, CPDFCollection::TSort{key, isAscending}, "/Sort");
}

void CPDFPortfolio::SetItem(int32_t file, TColItemEntry entry)
{
    auto& files = m_core.In<CPDFFiles>();
    CPDFFileSpec& spec = files.AttachedToChange(file);
    const auto* const text = std::get_if<CString>(&entry.Value);
    if (entry.Key.IsEmpty() || (text && text->IsEmpty())) throw CDrvException(Error::StringIsNull);
    if (!spec.Item) {
        // A kept reference would stand beside the one that the specification now writes for the
        // new item.
        spec.RemoveEntry("/CI");
        spec.Item = &files.Keep(std::make_unique<CPDFColItem>());
    }
    spec.Item->Set(std::move(entry));
}

void CPDFPortfolio::SetInitialFile(int32_t file)
{
    CPDFCollection& collection = Collection();
    // The name is stored because handles move when a file is deleted.
    collection.InitialFile = m_core.In<CPDFFiles>().NameOf(file);
}

void CPDFPortfolio::DeleteFile(int32_t file)
{
    auto& files = m_core.In<CPDFFiles>();
    // Compared before deleting, since the handle then belongs to the next file or to none. The
    // name is cleared only once Delete has succeeded.
    const bool isInitial = m_collection && m_collection->InitialFile == files.NameOf(file);
    files.Delete(file);
    if (isInitial) m_collection->InitialFile = {};
}

void CPDFPortfolio::Check()
{
    const auto& files = m_core.In<CPDFFiles>();
    if (files.Count() == 0) return;
    if (!m_collection) {
        // Without a collection the values have no columns, so the files let go of them. The items
        // stay owned by CPDFFiles.
        for (int32_t i = 0; i < files.Count(); ++i) files.Attached(i).Item = nullptr;
        return;
    }
    for (const TColField& field : m_collection->Schema) {
        if (field.IsCustom()) CheckValues(field);
        // The count includes the column itself, so more than 1 means that another has the same
        // order.
        if (field.Order && std::ranges::count(m_collection->Schema, field.Order, &TColField::Order) > 1) {
            throw CDetailedException(InClass(ErrorClass::Argument, Error::DuplicateColumnIndex),
                                     {std::to_string(*field.Order)});
        }
    }
}

void CPDFPortfolio::CheckValues(const TColField& field) const
{
    const auto& files = m_core.In<CPDFFiles>();
    for (int32_t i = 0; i < files.Count(); ++i) {
        const CPDFColItem* const item = files.Attached(i).Item;
        const TColItemEntry* const entry = item ? item->Find(field.Key) : nullptr;
        // A number column needs a double, the other custom ones a text: the text "12" in a number
        // column throws. A file without a value passes.
        if (entry && std::holds_alternative<double>(entry->Value) != (field.Type == PDF_COLUMN_CUSTOM_NUMBER)) {
            // The key starts with "/", which the message leaves out.
            throw CDetailedException(InClass(ErrorClass::Argument, Error::CollectionTypeMismatch),
                                     {field.Key.Text().substr(1)});
        }
    }
}

void CPDFPortfolio::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::Portfolio && m_collection) visit(*m_collection);
}

void CPDFPortfolio::WriteCatalogEntries(CPDFWriter& writer) const
{
    if (m_collection) writer.WriteReference("/Collection", &*m_collection);
}

} // namespace Corvane
