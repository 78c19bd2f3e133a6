/*
 * Draws a shape as layers in a box of fixed pixel size: the fill is the box's own background, the
 * children lie over it and the border comes last. Rectangles and circles take a corner radius and
 * a CSS border. A triangle is clipped to a polygon and outlined in SVG, since a CSS border would
 * follow the box and not the slanted sides.
 */
import { cssColorOf } from '@shared/color/color';
import type { PresetNode } from '@shared/presets/node';
import { fillCss } from '@shared/presets/style/fill';
import { nodeCornerRadius, shapeKindOf } from '@shared/presets/style/shapes';
import type { ReactNode } from 'react';

interface ShapeElementProps
  extends Pick<
    PresetNode,
    'shapeType' | 'width' | 'height' | 'fill' | 'stroke' | 'strokeWidth' | 'cornerRadius' | 'cornerRadii'
  > {
  /** Drawn over the fill and under the border, cut to the shape. */
  children?: ReactNode;
}

/**
 * Pins a layer to all four sides. A bordered layer without a width of its own therefore grows its
 * border inwards.
 */
const FILL_BOX = { position: 'absolute', inset: 0 } as const;

/** A rectangle, circle or triangle. Its border lies inside its box. */
export function ShapeElement(props: ShapeElementProps) {
  const { width, height, fill, strokeWidth = 0, children } = props;
  const stroke = cssColorOf(props.stroke);
  const kind = shapeKindOf(props.shapeType);
  const hasBorder = Boolean(stroke) && strokeWidth > 0;
  const box = { position: 'relative', width, height, background: fillCss(fill) } as const;

  // The clip cuts the children too, so they need no wrapper. At 200 by 100 the corners are
  // (100,0), (200,100) and (0,100); a `strokeWidth` of 4 is drawn 8 wide, and the inner 4 remain.
  if (kind === 'triangle') {
    return (
      <div data-shape={kind} style={{ ...box, clipPath: 'polygon(50% 0, 100% 100%, 0 100%)' }}>
        {children}
        {hasBorder && (
          <svg aria-hidden width={width} height={height} style={FILL_BOX}>
            {/* The clip cuts off the outer half of the line. */}
            <polygon
              points={`${width / 2},0 ${width},${height} 0,${height}`}
              fill="none"
              stroke={stroke}
              strokeWidth={strokeWidth * 2}
            />
          </svg>
        )}
      </div>
    );
  }

  // In a box that is not square, 50% gives an ellipse.
  const borderRadius = kind === 'circle' ? '50%' : nodeCornerRadius(props, width, height);
  return (
    <div data-shape={kind} style={{ ...box, borderRadius }}>
      {children && <div style={{ ...FILL_BOX, borderRadius, overflow: 'hidden' }}>{children}</div>}
      {hasBorder && <div style={{ ...FILL_BOX, borderRadius, border: `${strokeWidth}px solid ${stroke}` }} />}
    </div>
  );
}
