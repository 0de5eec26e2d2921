#include "platform/screen/screen.h"

#include <algorithm>
#include <utility>

#include "platform/screen/deadline.h"

namespace platform {
namespace {

std::optional<Rect> CommonPart(Rect a, Rect b) {
    const Rect part{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                    std::min(a.bottom, b.bottom)};
    if (part.left > part.right || part.top > part.bottom) return std::nullopt;
    return part;
}

}  // namespace

void Screen::SetLayers(std::vector<Layer> layers) {
    std::swap(layers_, layers);
    for (const auto* changed : {&layers_, &layers})
        for (const Layer& layer : *changed) uncovered_.push_back(layer.area);
}

Picture& Screen::Shown() {
    std::vector<Rect> changed = std::exchange(uncovered_, {});
    if (const auto area = picture_.TakeChanged()) changed.push_back(*area);
    for (const Layer& layer : layers_) {
        const auto area = layer.picture->TakeChanged();
        if (const auto part = area ? CommonPart(*area, layer.area) : area) changed.push_back(*part);
    }
    for (const Rect& area : changed) {
        shown_.Copy(picture_, area);
        for (const Layer& layer : layers_)
            if (const auto part = CommonPart(area, layer.area)) shown_.Copy(*layer.picture, *part);
    }
    shown_.SetPalette(picture_.GetPalette());
    return shown_;
}

bool Screen::WaitForEsc(int millis) {
    const Deadline end(millis);
    do {
        const Key key = WaitKey(end.MillisLeft());
        if (key == kEsc) return true;
        if (key == kNoKey) return false;
    } while (!end.HasCome());
    return false;
}

}  // namespace platform
