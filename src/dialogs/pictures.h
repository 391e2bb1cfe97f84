#pragma once
// The provider's pictures, by their numbers (TGxU::PictureFileName).
#include <optional>

#include "toolkit/Canvas.h"

// From today's copy in the temporary folder, else from the data service. None: it is missing or damaged.
std::optional<ui::Canvas> GetImageBitmap(int picture);
inline std::optional<ui::Canvas> GetImageJpeg(int picture) { return GetImageBitmap(picture); }

// Stretched. A missing bitmap leaves the place as it is; a missing JPEG is also told for a second and logged, once.
void DrawImage(ui::Canvas& canvas, const ui::Rect& rect, int picture);
