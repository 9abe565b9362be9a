// From the trees below all canvases to one batch of quads.
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/GlyphPages.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/Painter.h"

namespace engine {

namespace {

// Axis-aligned, on the canvas.
struct Box {
    Vec2 min, max;
    bool IsEmpty() const { return min.x >= max.x || min.y >= max.y; }
    Box And(const Box& o) const {
        return {{std::max(min.x, o.min.x), std::max(min.y, o.min.y)},
                {std::min(max.x, o.max.x), std::min(max.y, o.max.y)}};
    }
};

// What pressed controls do to places, without moving any object.
struct Shift {
    float scale = 1;
    Vec2 offset;
    Vec2 operator()(Vec2 p) const { return p * scale + offset; }
};

struct Context {
    float alpha = 1, tone = 0, brightness = 1;
    Shift shift;
    Box seen;
};

class Drawing {
public:
    Drawing(Batch& batch, const Canvas& canvas, Vec2 screen) : painter(batch) {
        const Matrix& world = canvas.Owner().WorldMatrix();
        const Vec2 center{world.m[12], world.m[13]};
        // From world places to -1..1.
        Vec2 half = screen * (world.m[0] / (2 * canvas.Scale()));
        Matrix toClip;
        toClip.m[0] = 1 / half.x;
        toClip.m[5] = 1 / half.y;
        toClip.m[10] = 0;
        toClip.m[12] = -center.x / half.x;
        toClip.m[13] = -center.y / half.y;
        batch.SetSpace(toClip);
        pixels = screen.x / (2 * half.x);
        whole = {center - half, center + half};
        Context context;
        context.seen = whole;
        Draw(*canvas.Owner().rect, context);
    }

private:
    void Draw(RectTransform& rect, Context context) {
        if (CanvasGroup* group = rect.group; group && group->IsActive()) {
            context.alpha *= Clamp01(group->alpha);
            context.brightness *= Clamp01(group->light);
            context.tone = std::max(context.tone, group->tone);
            if (context.alpha <= 0) return;
        }
        const Matrix& world = rect.Owner().WorldMatrix();
        Control* control = rect.control && rect.control->IsActive() ? rect.control : nullptr;
        if (control) {
            const ControlLook look = control->Look();
            context.brightness *= look.brightness;
            context.tone = std::max(context.tone, look.tone);
            Vec2 middle = context.shift(world.Point(AsPoint(rect.LocalRect().Center())).XY());
            context.shift.scale *= look.scale;
            context.shift.offset = middle + (context.shift.offset - middle) * look.scale;
        }
        Graphic* graphic = rect.graphic && rect.graphic->IsActive() ? rect.graphic : nullptr;
        Mask* mask = rect.mask && rect.mask->IsActive() ? rect.mask : nullptr;
        if (!mask) {
            if (graphic) DrawGraphic(*graphic, world, context);
            DrawChildren(rect, control, world, context);
        } else if (mask->shaped && graphic) {
            Place(world, context);
            painter.batch.BeginMask();
            painter.alpha = 1;
            graphic->Draw(painter);
            painter.batch.UseMask();
            if (mask->showsGraphic) DrawGraphic(*graphic, world, context);
            DrawChildren(rect, control, world, context);
            painter.batch.EndMask();
        } else {
            if (graphic && mask->showsGraphic) DrawGraphic(*graphic, world, context);
            Box outer = context.seen;
            context.seen = outer.And(BoxOf(rect.LocalRect(), world, context.shift));
            if (context.seen.IsEmpty()) return;
            Clip(context.seen);
            DrawChildren(rect, control, world, context);
            Clip(outer);
        }
    }

    void DrawChildren(RectTransform& rect, Control* control, const Matrix& world, Context& context) {
        if (control) {
            const ControlLook look = control->Look();
            context.brightness *= look.contentLight;
            context.shift.offset += world.Direction({0, -look.contentDrop, 0}).XY() * context.shift.scale;
        }
        for (auto& child : rect.Owner().Children())
            if (child->IsActive() && child->rect) Draw(*child->rect, context);
    }

    void DrawGraphic(Graphic& graphic, const Matrix& world, const Context& context) {
        if (graphic.color.a * context.alpha <= 0) return;
        if (BoxOf(graphic.DrawnArea(), world, context.shift).And(context.seen).IsEmpty()) return;
        Place(world, context);
        painter.tone = std::uint8_t(Clamp01(std::max(context.tone, graphic.tone)) * 255);
        graphic.Draw(painter);
        if (context.brightness <= 1) return;
        painter.alpha *= context.brightness - 1;
        painter.glow = 255;
        graphic.Draw(painter);
        painter.glow = 0;
    }

    void Place(const Matrix& world, const Context& context) {
        float scale = context.shift.scale;
        painter.origin = context.shift({world.m[12], world.m[13]});
        painter.right = Vec2{world.m[0], world.m[1]} * scale;
        painter.up = Vec2{world.m[4], world.m[5]} * scale;
        painter.alpha = context.alpha;
        painter.brightness = context.brightness;
    }

    static Vec3 AsPoint(Vec2 p) { return {p.x, p.y, 0}; }
    static Box BoxOf(const Rect& local, const Matrix& world, const Shift& shift) {
        Vec2 middle = shift(world.Point(AsPoint(local.Center())).XY()), half = local.Size() / 2 * shift.scale;
        Vec2 reach{std::abs(world.m[0]) * half.x + std::abs(world.m[4]) * half.y,
                   std::abs(world.m[1]) * half.x + std::abs(world.m[5]) * half.y};
        return {middle - reach, middle + reach};
    }

    void Clip(const Box& box) {
        if (box.min == whole.min && box.max == whole.max) return painter.batch.SetClip({});
        Vec2 size = (box.max - box.min) * pixels;
        painter.batch.SetClip(
            Rect{(box.min.x - whole.min.x) * pixels, (whole.max.y - box.max.y) * pixels, size.x, size.y});
    }

    Painter painter;
    float pixels; // to a unit of the world
    Box whole;
};

}

void Canvas::Record(Batch& batch, Vec2 pixels) {
    ObjectView::BeginCanvasFrame();
    for (Canvas* canvas : All()) Drawing(batch, *canvas, pixels);
    UpdateGlyphPages(); // drawing may have made some
}

}
