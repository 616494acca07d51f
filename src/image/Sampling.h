#pragma once

enum class Interpolation {
    NearestNeighbour = 1,
    Bilinear,
    BSpline,
    Bicubic,
    GeneralisedBicubic,
    Lanczos,
    Box,
    Hermite,
    Hamming,
    Sinc,
    Blackman,
    Bessel,
    Gaussian,
    Quadratic,
    Mitchell,
    CatmullRom
};

/// What is found outside a picture: a given colour, the picture's transparent colour, nothing, or its own pixels.
enum class Overflow { Color = 1, Background, Transparent, Wrap, Repeat, Mirror };
