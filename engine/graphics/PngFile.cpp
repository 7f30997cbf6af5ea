/*
 * Carries pictures between PNG files and plain pixels by way of cairo. savePng writes pixels from
 * memory as an opaque picture; unpackPng writes the bare pixels of a picture to a file with no
 * header, so its result is needed to know how wide the rows are.
 */
#include "engine/graphics/PngFile.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"

#include <cairo.h>

#include <memory>
#include <string>

namespace engine {

bool savePng(const std::filesystem::path& file, int width, int height, std::span<std::uint32_t> pixels)
{
    // The surface borrows the caller's pixels, which must number width * height. RGB24 ignores the
    // fourth byte, whatever alpha it holds.
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()), CAIRO_FORMAT_RGB24, width, height, width * 4);
    const cairo_status_t status = cairo_surface_write_to_png(surface, file.c_str());
    cairo_surface_destroy(surface);
    if (status != CAIRO_STATUS_SUCCESS)
        logWarning("can't write {}: {}", file.string(), cairo_status_to_string(status));
    return status == CAIRO_STATUS_SUCCESS;
}

PngSize unpackPng(const std::filesystem::path& file, const std::filesystem::path& pixels)
{
    constexpr int largest = 2048;
    const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface{
        cairo_image_surface_create_from_png(file.c_str()), cairo_surface_destroy};
    const PngSize size{cairo_image_surface_get_width(surface.get()), cairo_image_surface_get_height(surface.get())};
    // For a file that can't be read, cairo gives a surface in an error state rather than null.
    // Nothing is written then.
    if (cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS || size.width > largest || size.height > largest)
        return {};
    const bool hasAlpha = cairo_image_surface_get_format(surface.get()) == CAIRO_FORMAT_ARGB32;
    const unsigned char* const data = cairo_image_surface_get_data(surface.get());
    const int stride = cairo_image_surface_get_stride(surface.get());
    std::string page;
    page.reserve(std::size_t(size.width) * std::size_t(size.height) * 4);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const unsigned char* const pixel = data + y * stride + x * 4;  // blue, green, red, alpha
            // Cairo's colours are already multiplied by alpha, so a change of order is enough.
            // Without an alpha channel the fourth byte has no meaning and becomes 255.
            page += {char(pixel[2]), char(pixel[1]), char(pixel[0]), hasAlpha ? char(pixel[3]) : char(255)};
        }
    }
    writeFile(pixels, page);
    return size;
}

}  // namespace engine
