#include "engine/graphics/PngFile.h"

#include "engine/base/Log.h"

#include <cairo.h>

namespace engine {

bool savePng(const std::filesystem::path& file, int width, int height, std::span<std::uint32_t> pixels)
{
    cairo_surface_t* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                                                   CAIRO_FORMAT_RGB24, width, height, width * 4);
    const cairo_status_t status = cairo_surface_write_to_png(surface, file.c_str());
    cairo_surface_destroy(surface);
    if (status != CAIRO_STATUS_SUCCESS)
        logWarning("can't write {}: {}", file.string(), cairo_status_to_string(status));
    return status == CAIRO_STATUS_SUCCESS;
}

}  // namespace engine
