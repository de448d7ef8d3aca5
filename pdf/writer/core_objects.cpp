/*
 * Writes streams and kept values through two templates, one for each form, so that objects and
 * resources of the same form come out alike.
 */
#include "core/objects/stream_obj.h"
#include "core/objects/unknown_obj.h"
#include "pdf/writer/writer.h"

// How the objects of the core write themselves: the core knows no documents.
namespace DOCDRV {

namespace {

template <class Object>
void WriteStream(const Object& object, Corvane::CPDFWriter& writer)
{
    writer.BeginDictionary(object);
    writer.EndStream(object, object.Stream);
}

template <class Object>
void WriteValue(const Object& object, Corvane::CPDFWriter& writer)
{
    // The value may be of any kind, not just a dictionary. The object's own reference goes along
    // as the owner of the strings in it.
    writer.BeginValue(object);
    writer.WriteKeptValue(object.Value, object.Reference());
    writer.EndValue();
}

} // namespace

void CStreamObj::Write(Corvane::CPDFWriter& writer)
{
    WriteStream(*this, writer);
}

void CStreamRes::Write(Corvane::CPDFWriter& writer)
{
    WriteStream(*this, writer);
}

void CUnknownObj::Write(Corvane::CPDFWriter& writer)
{
    WriteValue(*this, writer);
}

void CUnknownRes::Write(Corvane::CPDFWriter& writer)
{
    WriteValue(*this, writer);
}

} // namespace DOCDRV
