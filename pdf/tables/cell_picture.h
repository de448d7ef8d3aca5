#pragma once

#include "core/base/bytes.h"
#include "pdf/tables/cell_content.h"

#include <string>
#include <utility>
#include <variant>

namespace Corvane {

struct TPictureRequest {
    bool IsForeground = true;
    TCellAlignment Alignment;
    TCellSize Size; // a side below 1 isn't given
};

// An image or a template: it keeps its proportions unless the host gives both sides, and is cut off at its cell.
class CCellPicture : public ICellContent
{
public:
    double GetWidth(CTableCanvas& canvas, const TCellState& state, TCellSize room) override;
    double GetHeight(CTableCanvas& canvas, const TCellState& state, TCellSize room) override;
    void Draw(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect) override;

protected:
    CCellPicture(uint32_t kindBit, const TPictureRequest& request);

    virtual TCellSize ReadNaturalSize(CTableCanvas& canvas) const = 0;
    // What counts of the sides that the host gave for a background.
    virtual TCellSize OneSideOf(TCellSize given) const = 0;
    // How far above the bottom of the cell it stands, given the height that it leaves free.
    virtual double Lift(double free) const = 0;
    // With its lower left corner at a point.
    virtual void Place(CTableCanvas& canvas, const TCellState& state, double x, double y, TCellSize size) const = 0;

private:
    double Aspect(CTableCanvas& canvas, const TCellState& state);
    TCellSize Size(CTableCanvas& canvas, const TCellState& state, TCellSize room);
    void PlaceTurned(CTableCanvas& canvas, const TCellState& state, double x, double y, TCellSize size) const;

    const TCellSize m_given;
    std::optional<TCellSize> m_natural;
};

class CCellImage : public CCellPicture
{
public:
    using TSource = std::variant<std::string, DOCDRV::Bytes>; // the path of a file, or its bytes

    CCellImage(TSource source, int32_t index, const TPictureRequest& request)
        : CCellPicture(PDF_TABLE_CLEAR_IMAGES, request), m_source(std::move(source)), m_index(index)
    {}

private:
    TCellSize ReadNaturalSize(CTableCanvas& canvas) const override;
    TCellSize OneSideOf(TCellSize given) const override
    {
        return given.Height > 0 ? TCellSize{0, given.Height} : given;
    }
    double Lift(double free) const override;
    void Place(CTableCanvas& canvas, const TCellState& state, double x, double y, TCellSize size) const override;

    const TSource m_source;
    const int32_t m_index;
};

class CCellTemplate : public CCellPicture
{
public:
    CCellTemplate(int32_t handle, const TPictureRequest& request)
        : CCellPicture(PDF_TABLE_CLEAR_TEMPLATES, request), m_handle(handle)
    {}

private:
    TCellSize ReadNaturalSize(CTableCanvas& canvas) const override;
    TCellSize OneSideOf(TCellSize given) const override { return given.Width > 0 ? TCellSize{given.Width, 0} : given; }
    double Lift(double free) const override;
    void Place(CTableCanvas& canvas, const TCellState& state, double x, double y, TCellSize size) const override;

    const int32_t m_handle;
};

} // namespace Corvane
