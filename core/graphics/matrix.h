#pragma once

namespace DOCDRV {

// Maps (x, y) to (a*x + c*y + e, b*x + d*y + f). The default leaves every point where it is.
struct CMatrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    // Turns counter-clockwise. Multiples of 90 degrees are exact.
    static CMatrix Rotation(double degrees);

    void transform(double& x, double& y) const;

    // Applies the other one after this one.
    void Multiply(const CMatrix& other) { *this = Product(*this, other); }
    // Applies the other one before this one, as the operator "cm" does.
    void PreMultiply(const CMatrix& other) { *this = Product(other, *this); }
    static CMatrix Product(const CMatrix& first, const CMatrix& second);

    // How much longer it makes a diagonal line, which stands for all lines.
    double Scale() const;
    double Determinant() const { return a * d - b * c; }
    // Stays as it is and returns false when no matrix leads back.
    bool Invert();

    friend bool operator==(const CMatrix&, const CMatrix&) = default;
};

} // namespace DOCDRV
