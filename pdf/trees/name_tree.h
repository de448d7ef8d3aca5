#pragma once

#include "core/base/bytes.h"
#include "core/text/text_string.h"
#include "pdf/trees/key_tree.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Corvane {

// Objects of the document that are known by a name, such as attached files. Others own them.
class CPDFNameTree : public TKeyTree<DOCDRV::Bytes>
{
public:
    struct TNamedObject {
        DOCDRV::CString Name;
        DOCDRV::CBaseObject* Object;
    };

    // The key under which the catalog lists the tree, such as "/EmbeddedFiles".
    explicit CPDFNameTree(std::string key) : m_key(std::move(key)) {}
    const std::string& Key() const { return m_key; }

    // Texts of names that the host got stay where they are when others come and go.
    const TNamedObject& At(size_t index) const { return *m_objects[index]; }
    size_t Count() const { return m_objects.size(); }
    std::optional<size_t> Find(const DOCDRV::CString& name) const;

    void Add(DOCDRV::CString name, DOCDRV::CBaseObject& object);
    // With a name as a file has it. It keeps these bytes, by which other objects of that file know it.
    void AddAsRead(DOCDRV::Bytes name, DOCDRV::CBaseObject& object);
    // Puts a number in front of the name when another object has it already.
    void AddUnique(const DOCDRV::CString& name, DOCDRV::CBaseObject& object);
    void Rename(size_t index, DOCDRV::CString name);
    void Remove(size_t index);

    // Sorts the names as readers look for them, when no more come.
    void Complete();
    // The name as the file has it. Whoever refers to the object by its name must write these bytes.
    DOCDRV::Bytes PdfName(const DOCDRV::CString& name) const;

private:
    struct TListed : TNamedObject {
        std::optional<DOCDRV::Bytes> AsRead;
    };

    DOCDRV::Bytes Encoded(const DOCDRV::CString& name) const;

    std::string m_key;
    std::vector<std::unique_ptr<TListed>> m_objects;
    mutable std::unordered_multimap<std::u16string, size_t> m_places; // of the first objects; Find adds the others
    bool m_isUTF16 = false;
};

} // namespace Corvane
