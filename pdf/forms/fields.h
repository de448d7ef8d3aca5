#pragma once

#include "pdf/forms/fields/base_field.h"
#include "pdf/ground/core.h"
#include "pdf/ground/handles.h"

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Corvane {

// The fields of the document's form, known by their handles, and the tree that they make.
//
// A field that is deleted keeps its handle, and none is freed before the document: actions and kept entries refer to
// them.
class CPDFFields : public CPDFArea
{
public:
    explicit CPDFFields(CPDFCore& core);

    CPDFAcroForm& Form() const { return *m_form; }
    int32_t Count() const { return static_cast<int32_t>(m_fields.size()); }
    std::span<const std::unique_ptr<CPDFBaseField>> All() const { return m_fields; }

    // Throws for an invalid handle, and the error given for a field of another class.
    template <class Field = CPDFBaseField>
    Field& Get(int32_t handle, int32_t error = Error::InvalidHandle) const
    {
        auto* const field = dynamic_cast<Field*>(ItemAt(m_fields, handle).get());
        if (!field) throw CDrvException(error);
        return *field;
    }
    // The same for changing it.
    template <class Field = CPDFBaseField>
    Field& Edit(int32_t handle, int32_t error = Error::PropertyNotDefinedForField)
    {
        RequireEditable();
        return Get<Field>(handle, error);
    }
    // Throws while the form has XFA data, which would no longer agree with its fields, and once it's written.
    void RequireEditable() const;

    // By its full name, and by its partial name below a parent or at the top. Null when there's none.
    CPDFBaseField* Find(std::u16string_view fullName) const;
    CPDFBaseField* FindKid(const CPDFBaseField* parent, std::u16string_view name) const;
    // The name, with a number behind it when the parent has a field of that name already.
    DOCDRV::CString FreeName(const CPDFBaseField* parent, const DOCDRV::CString& name) const;
    // The handle of one that has the name and the parent of another, or -1.
    int32_t CheckNames() const;

    // A field of a type (PDF_FIELD_...) that has its handle, but no place in the tree yet.
    CPDFBaseField& Add(int32_t type, bool isWidget);
    // Gives it its place: below a parent or at the top under its name, or as a part of a holder.
    void Attach(CPDFBaseField& field, CPDFBaseField* parent);
    void AttachPart(CPDFBaseField& widget, CPDFBaseField& holder);
    // The holder that further widgets of a field are parts of. One that was a widget itself becomes its first part.
    CPDFBaseField& MakeHolder(CPDFBaseField& field);
    void ExchangeHandles(CPDFBaseField& first, CPDFBaseField& second);
    void Rename(CPDFBaseField& field, DOCDRV::CString name);

    // With all below them and the parents that have no other kids. The structure tree goes too. Fails for the widgets
    // of pages that are written.
    void Delete(std::vector<CPDFBaseField*> fields);
    // Handles begin anew.
    void DeleteForm();
    void DeleteXFA();

    // The widgets of a page, also those that were deleted.
    static std::vector<CPDFBaseField*> OfPage(const CPDFPage& page);
    // Orders all annotations of the open page.
    void SortByIndex();

    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void LeavePage(const CPDFPage& page) override;
    void Free() noexcept override;

private:
    void AddName(CPDFBaseField& field);
    void RemoveName(const CPDFBaseField& field);
    size_t SearchRank(const CPDFBaseField& field) const;
    void Detach(std::vector<CPDFBaseField*> fields);
    void DropFromActions(size_t count); // from that many, the first ones
    std::map<std::string, DOCDRV::CBaseObject*> FontsOfImportedTexts() const;
    bool ListFonts();

    std::unique_ptr<CPDFAcroForm> m_form = std::make_unique<CPDFAcroForm>();
    std::vector<std::unique_ptr<CPDFBaseField>> m_fields;
    std::vector<std::unique_ptr<CPDFBaseField>> m_retired; // of forms that were deleted
    // Those in use that have a name, by their parent and that name.
    std::multimap<std::pair<const CPDFBaseField*, std::u16string>, CPDFBaseField*> m_names;
};

} // namespace Corvane
