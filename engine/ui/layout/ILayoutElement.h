#pragma once

namespace Engine
{

// A component that knows how large its rectangle should be. A layout pass first has the inputs calculated, from the
// innermost rectangles outwards: all horizontal ones before anything gets a width, then the vertical ones, which may
// depend on it. A size below 0 is none.
class ILayoutElement
{
public:
    virtual ~ILayoutElement() = default;

    virtual void CalculateLayoutInputHorizontal() {}
    virtual void CalculateLayoutInputVertical() {}

    virtual float MinWidth() { return -1; }
    virtual float PreferredWidth() { return -1; }
    virtual float FlexibleWidth() { return -1; } // A share of the room that is left.
    virtual float MinHeight() { return -1; }
    virtual float PreferredHeight() { return -1; }
    virtual float FlexibleHeight() { return -1; }

    // Among the elements of one object the highest decides; of equal ones the largest size counts.
    virtual int LayoutPriority() { return 0; }
};

// A component that sets sizes and places, from the outermost rectangles inwards: widths first.
class ILayoutController
{
public:
    virtual ~ILayoutController() = default;
    virtual void SetLayoutHorizontal() = 0;
    virtual void SetLayoutVertical() = 0;
};

// One that arranges the rectangle's children.
class ILayoutGroup : public ILayoutController
{
};

// One that sets the size of its own rectangle. It goes before the object's other controllers.
class ILayoutSelfController : public ILayoutController
{
};

// A component that may keep its rectangle out of the parent's layout.
class ILayoutIgnorer
{
public:
    virtual ~ILayoutIgnorer() = default;
    virtual bool IgnoreLayout() = 0;
};

} // namespace Engine
