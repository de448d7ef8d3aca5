/*
 * Prepares shadings for painting and writes them as PDF objects. CheckShading gets a converter
 * from the colour space and lets MakePaint build the colour functions and, for a mesh, the decoded
 * triangles or patches. Faults thrown on the way end there as a log entry and a null answer.
 * Converter, paint and fault are kept between calls, so repeated painting costs little.
 */
#include "pdf/paint/shading.h"

#include "core/errors/error.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/write_matrix.h"
#include "pdf/writer/writer.h"

#include <new>

namespace Corvane {

using namespace DOCDRV;

namespace {

void WriteFunctions(CStream& out, const std::vector<IPDFFunction*>& functions)
{
    if (functions.empty()) return;
    if (functions.size() == 1) return out.Printf("/Function %R", functions[0]->Reference());
    out.Write("/Function[");
    for (const IPDFFunction* const function : functions) out.Printf("%R ", function->Reference());
    out.Put(']');
}

void WriteMeshFormat(CStream& out, TShadingType type, const TMeshFormat& format)
{
    out.Printf("/BitsPerCoordinate %d/BitsPerComponent %d", format.BitsPerCoordinate, format.BitsPerComponent);
    if (type == TShadingType::LatticeTriangles)
        out.Printf("/VerticesPerRow %d", format.VerticesPerRow);
    else
        out.Printf("/BitsPerFlag %d", format.BitsPerFlag);
    WriteArray(out, "/Decode", format.Decode);
}

} // namespace

const CPDFShading::TPaint* CPDFShading::CheckShading(CErrorLog& log, ColorModel target, TRenderingIntent intent)
{
    const char* fault = nullptr;
    try {
        if (!ColorSpace) throw TShadingFault{"Missing shading color space!"};
        const TConverterPtr converter = ColorSpace->Converter(target, intent);
        // The same converter means the same outcome, a failed one included: then m_paint is empty
        // and the answer is null without another attempt.
        if (converter == m_converter) return m_paint ? &*m_paint : nullptr;
        // Both members are set before MakePaint, which may throw. A failure thus leaves no old
        // paint behind and is remembered for this converter.
        m_paint.reset();
        m_converter = converter;
        m_paint = MakePaint(converter);
        return &*m_paint;
    } catch (const TShadingFault& thrown) {
        fault = thrown.Text;
    } catch (const CDrvException& error) {
        fault = LogText(error.Code());
    } catch (const std::bad_alloc&) {
        fault = "Out of Memory!";
    }
    // Content can paint a damaged shading a million times.
    if (fault != m_fault) log.Add("pdf_objects", fault);
    // Pointers are compared, not texts, and success doesn't clear this, so the same fault isn't
    // logged again after a good conversion in between.
    m_fault = fault;
    return nullptr;
}

CPDFShading::TPaint CPDFShading::MakePaint(const TConverterPtr& converter) const
{
    if (IsMesh(Type)) {
        // In place of a colour, the corners may have a parameter for the functions.
        const auto& decode = MeshFormat.Decode;
        // The first two ranges of Decode are x and y, the third is the parameter's. DecodeMesh
        // checks the size later, so a short array has to be caught here.
        const CShadingColors colors(Functions, 1, converter, decode.size() > 2 ? decode[2] : TInterval{0, 1});
        return {colors, DecodeMesh(Type, MeshFormat, Stream.Decoded(), colors)};
    }

    // Axial shadings need 2 points, radial ones 2 points with a radius each. A function-based
    // shading takes x and y as inputs and needs no coordinates.
    size_t inputs = 1, coords = 0;
    switch (Type) {
    case TShadingType::Function: inputs = 2; break;
    case TShadingType::Axial: coords = 4; break;
    case TShadingType::Radial: coords = 6; break;
    default: throw TShadingFault{"Skipped unknown shading type!"};
    }
    // A mesh can hold its colours itself, but these types get them from functions.
    if (Functions.empty()) throw TShadingFault{"Invalid shading function!"};
    if (Coords.size() < coords) throw TShadingFault{"Missing shading coords!"};
    return {CShadingColors(Functions, inputs, converter), {}};
}

void CPDFShading::ForEachChild(const Visitor& visit) const
{
    if (ColorSpace && !ColorSpace->IsDevice()) visit(*ColorSpace);
    for (IPDFFunction* const function : Functions) visit(*function);
    CStreamRes::ForEachChild(visit);
}

void CPDFShading::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Printf("/Type/Shading/ShadingType %d", static_cast<int32_t>(Type));
    if (AntiAlias) out.Write("/AntiAlias true");
    if (BBox) out.Printf("/BBox[%f %f %f %f]", BBox->Left, BBox->Bottom, BBox->Right, BBox->Top);
    WriteArray(out, "/Background", Background);
    if (ColorSpace) {
        out.Write("/ColorSpace");
        ColorSpace->WriteReference(out);
    }
    WriteFunctions(out, Functions);

    switch (Type) {
    case TShadingType::Function:
        if (Functions.empty()) throw CDrvException(Error::UnknownError); // readers would refuse the page
        WriteArray(out, "/Domain", Domain);
        WriteMatrix(out, Matrix);
        break;
    case TShadingType::Axial:
    case TShadingType::Radial:
        WriteArray(out, "/Coords", Coords);
        WriteArray(out, "/Domain", Domain);
        // Left out when both are false, the default in PDF.
        if (ExtendsStart || ExtendsEnd)
            out.Printf("/Extend[%s %s]", ExtendsStart ? "true" : "false", ExtendsEnd ? "true" : "false");
        break;
    default:
        if (!IsMesh(Type)) throw CDrvException(Error::UnknownError);
        WriteMeshFormat(out, Type, MeshFormat);
        // A mesh ends as a stream, as its vertices are the stream's data.
        return writer.EndStream(*this, Stream);
    }
    writer.EndDictionary(*this);
}

} // namespace Corvane
