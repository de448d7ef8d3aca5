/*
 * Spreads entries sorted by key over a tree of nodes and writes each node as a dictionary. Build
 * drops the entries of unused objects, sorts the rest and keeps them in m_sorted; Fill then hands
 * out parts of that vector as spans, without copying. So m_sorted must not change while the nodes
 * are in use. Write needs a finished tree, because limits and keys come from those spans.
 */
#include "pdf/trees/key_tree.h"

#include "core/crypto/encrypt.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <string_view>
#include <type_traits>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kPerLeaf = 64;
constexpr size_t kPerBranch = 64 * kPerLeaf; // of a node between the root and the leaves

// Encryption of a string goes by the object that holds it, so this takes the node and not the
// listed object.
void WriteKey(CPDFWriter& writer, const Bytes& key, TObjectRef node)
{
    writer.Security().WriteString(writer.Out(), key, node);
}

void WriteKey(CPDFWriter& writer, int32_t key, TObjectRef)
{
    writer.Out().Printf(" %d", key);
}

template <class Key>
constexpr std::string_view kListName = std::is_same_v<Key, Bytes> ? "/Names[" : "/Nums[";

} // namespace

template <class Key>
void TKeyTreeNode<Key>::Fill(std::span<const TEntry> entries, size_t perKid)
{
    // Kept even by a node that gets kids, since Write takes its limits from the first and the last
    // entry.
    m_entries = entries;
    m_kids.clear();
    if (perKid == 0) return;
    // 200 entries with 64 per kid give leaves of 64, 64, 64 and 8. With 5000 and kPerBranch there
    // are two kids, of 4096 and 904, and the second has 15 leaves.
    for (; !entries.empty(); entries = entries.subspan(std::min(perKid, entries.size()))) {
        m_kids.push_back(std::make_unique<TKeyTreeNode>());
        m_kids.back()->Fill(entries.first(std::min(perKid, entries.size())), perKid == kPerBranch ? kPerLeaf : 0);
    }
}

template <class Key>
void TKeyTreeNode<Key>::ForEachChild(const Visitor& visit) const
{
    for (const auto& kid : m_kids) visit(*kid);
    if (m_kids.empty()) {
        for (const TEntry& entry : m_entries) visit(*entry.Object);
    }
    VisitKeptObjects(visit);
}

template <class Key>
void TKeyTreeNode<Key>::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    if (m_hasLimits) {
        out.Write("/Limits[");
        WriteKey(writer, m_entries.front().Name, Reference());
        WriteKey(writer, m_entries.back().Name, Reference());
        out.Put(']');
    }
    if (m_kids.empty()) {
        out.Write(kListName<Key>);
        for (const TEntry& entry : m_entries) {
            WriteKey(writer, entry.Name, Reference());
            writer.WriteReference({}, entry.Object);
        }
    } else {
        out.Write("/Kids[");
        for (const auto& kid : m_kids) writer.WriteReference({}, kid.get());
    }
    out.Put(']');
    writer.EndDictionary(*this);
}

template <class Key>
void TKeyTree<Key>::Build(std::vector<TEntry> entries)
{
    std::erase_if(entries, [](const TEntry& entry) { return !entry.Object->IsUsed(); });
    // Equal keys keep the order in which they came.
    std::ranges::stable_sort(entries, {}, &TEntry::Name);
    m_sorted = std::move(entries);
    const size_t count = m_sorted.size();
    this->m_hasLimits = count >= kPerBranch;
    this->Fill(m_sorted, count <= kPerLeaf ? 0 : count < kPerBranch ? kPerLeaf : kPerBranch);
}

template class TKeyTreeNode<Bytes>;
template class TKeyTreeNode<int32_t>;
template class TKeyTree<Bytes>;
template class TKeyTree<int32_t>;

} // namespace Corvane
