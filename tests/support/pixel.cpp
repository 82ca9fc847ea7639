#include "support/pixel.h"

#include <cstdlib>
#include <ostream>

bool is_near(Pixel a, Pixel b, int32_t tolerance)
{
    return std::abs(a.red - b.red) <= tolerance && std::abs(a.green - b.green) <= tolerance &&
           std::abs(a.blue - b.blue) <= tolerance && std::abs(a.alpha - b.alpha) <= tolerance;
}

std::ostream& operator<<(std::ostream& out, Pixel pixel)
{
    return out << "red " << pixel.red << ", green " << pixel.green << ", blue " << pixel.blue
               << ", alpha " << pixel.alpha;
}
