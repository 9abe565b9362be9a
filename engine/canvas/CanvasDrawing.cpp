// How canvases are drawn: from the trees of their objects to one batch of quads.
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/GlyphPages.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/Painter.h"

namespace engine {

namespace {

// An upright rectangle in the world, in which canvases lie flat.
struct Box {
    Vec2 min, max;
    bool IsEmpty() const { return min.x >= max.x || min.y >= max.y; }
    Box And(const Box& o) const {
        return {{std::max(min.x, o.min.x), std::max(min.y, o.min.y)},
                {std::min(max.x, o.max.x), std::min(max.y, o.max.y)}};
    }
};

// What pressed controls do to the places of all that they hold, without moving any object.
struct Shift {
    float scale = 1;
    Vec2 offset;
    Vec2 operator()(Vec2 place) const { return place * scale + offset; }
};

// What an object gets from the groups, masks and controls above it.
struct Context {
    float alpha = 1, tone = 0, brightness = 1;
    Shift shift;
    Box seen; // nothing is seen outside of it
};

Vec3 AsPoint(Vec2 p) { return {p.x, p.y, 0}; }

Box BoxOf(const Rect& local, const Matrix& world, const Shift& shift) {
    const Vec2 middle = shift(world.Point(AsPoint(local.Center())).XY());
    const Vec2 half = local.Size() / 2 * shift.scale;
    const Vec2 reach{std::abs(world.m[0]) * half.x + std::abs(world.m[4]) * half.y,
                     std::abs(world.m[1]) * half.x + std::abs(world.m[5]) * half.y};
    return {middle - reach, middle + reach};
}

class CanvasDrawing {
public:
    // Canvases stand upright in the world, and `screen` has a pixel at least.
    CanvasDrawing(Batch& batch, const Canvas& canvas, Vec2 screen) : canvas(canvas), painter(batch) {
        const Matrix& world = canvas.Owner().WorldMatrix();
        const Vec2 center{world.m[12], world.m[13]};
        const Vec2 half = screen * (world.m[0] / (2 * canvas.Scale()));
        Matrix toClip; // from places in the world to -1..1
        toClip.m[0] = 1 / half.x;
        toClip.m[5] = 1 / half.y;
        toClip.m[10] = 0;
        toClip.m[12] = -center.x / half.x;
        toClip.m[13] = -center.y / half.y;
        batch.SetSpace(toClip);
        pixelsPerUnit = screen.x / (2 * half.x);
        whole = {center - half, center + half};
    }

    void Draw() {
        Context context;
        context.seen = whole;
        DrawObject(*canvas.Owner().rect, context);
    }

private:
    void DrawObject(const RectTransform& rect, Context context) {
        if (const CanvasGroup* group = IfActive(rect.group)) {
            context.alpha *= Clamp01(group->alpha);
            context.brightness *= Clamp01(group->light);
            context.tone = std::max(context.tone, group->tone);
            if (context.alpha <= 0) return;
        }
        if (const Control* control = IfActive(rect.control)) AddLook(control->Look(), rect, context);
        Graphic* graphic = IfActive(rect.graphic);
        const Mask* mask = IfActive(rect.mask);
        if (!mask) {
            if (graphic) DrawGraphic(*graphic, context);
            DrawChildren(rect, context);
        } else if (mask->shaped && graphic) {
            DrawInShape(rect, *graphic, *mask, context);
        } else {
            if (graphic && mask->showsGraphic) DrawGraphic(*graphic, context);
            DrawInRectangle(rect, context);
        }
    }

    static void AddLook(const ControlLook& look, const RectTransform& rect, Context& context) {
        context.brightness *= look.brightness;
        context.tone = std::max(context.tone, look.tone);
        const Matrix& world = rect.Owner().WorldMatrix();
        const Vec2 middle = context.shift(world.Point(AsPoint(rect.LocalRect().Center())).XY());
        context.shift.scale *= look.scale;
        context.shift.offset = middle + (context.shift.offset - middle) * look.scale;
    }

    void DrawInShape(const RectTransform& rect, Graphic& graphic, const Mask& mask, const Context& context) {
        SetPainter(graphic, context);
        painter.batch.BeginMask(); // if drawing throws, it ends with the whole batch
        painter.alpha = 1;
        graphic.Draw(painter);
        painter.batch.UseMask();
        if (mask.showsGraphic) DrawGraphic(graphic, context);
        DrawChildren(rect, context);
        painter.batch.EndMask();
    }

    void DrawInRectangle(const RectTransform& rect, Context context) {
        const Box outer = context.seen;
        context.seen = outer.And(BoxOf(rect.LocalRect(), rect.Owner().WorldMatrix(), context.shift));
        if (context.seen.IsEmpty()) return;
        SetClip(context.seen);
        DrawChildren(rect, context);
        SetClip(outer);
    }

    void DrawChildren(const RectTransform& rect, Context context) {
        if (const Control* control = IfActive(rect.control)) {
            const ControlLook look = control->Look();
            const Vec3 drop = rect.Owner().WorldMatrix().Direction({0, -look.contentDrop, 0});
            context.brightness *= look.contentLight;
            context.shift.offset += drop.XY() * context.shift.scale;
        }
        for (auto& child : rect.Owner().Children())
            if (child->IsActive() && child->rect) DrawObject(*child->rect, context);
    }

    void DrawGraphic(Graphic& graphic, const Context& context) {
        if (graphic.color.a * context.alpha <= 0) return;
        const Box area = BoxOf(graphic.DrawnArea(), graphic.Owner().WorldMatrix(), context.shift);
        if (area.And(context.seen).IsEmpty()) return;
        SetPainter(graphic, context);
        graphic.Draw(painter);
        if (context.brightness <= 1) return;
        // Colours can't be brighter than they are, so the rest is added as light.
        painter.alpha *= context.brightness - 1;
        painter.glow = 255;
        graphic.Draw(painter);
    }

    void SetPainter(const Graphic& graphic, const Context& context) {
        const Matrix& world = graphic.Owner().WorldMatrix();
        const float scale = context.shift.scale;
        painter.origin = context.shift({world.m[12], world.m[13]});
        painter.right = Vec2{world.m[0], world.m[1]} * scale;
        painter.up = Vec2{world.m[4], world.m[5]} * scale;
        painter.alpha = context.alpha;
        painter.brightness = context.brightness;
        painter.tone = std::uint8_t(Clamp01(std::max(context.tone, graphic.tone)) * 255);
        painter.glow = 0;
    }

    void SetClip(const Box& box) {
        if (box.min == whole.min && box.max == whole.max) return painter.batch.SetClip({});
        const Vec2 size = (box.max - box.min) * pixelsPerUnit;
        painter.batch.SetClip(Rect{(box.min.x - whole.min.x) * pixelsPerUnit,
                                   (whole.max.y - box.max.y) * pixelsPerUnit, size.x, size.y});
    }

    const Canvas& canvas;
    Painter painter;
    float pixelsPerUnit; // of the world
    Box whole;           // the screen
};

}

void Canvas::Record(Batch& batch, Vec2 pixels) {
    ObjectView::BeginCanvasFrame();
    for (const Canvas* canvas : All()) CanvasDrawing(batch, *canvas, pixels).Draw();
    UpdateGlyphPages(); // drawing may have made some letters
}

}
