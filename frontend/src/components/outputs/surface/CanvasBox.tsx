import { placeCanvas, type ScaleMode } from '@shared/frames/scaleMode';
import type { CanvasSize } from '@shared/presets/canvas';
import type { ReactNode } from 'react';

interface CanvasBoxProps {
  canvas: CanvasSize;
  surface: CanvasSize;
  scaleMode?: ScaleMode;
  children: ReactNode;
}

/** Lays its children out in canvas pixels and scales the result, so that lines break alike at every size. */
export function CanvasBox({ canvas, surface, scaleMode, children }: CanvasBoxProps) {
  const { left, top, scaleX, scaleY } = placeCanvas(canvas, surface, scaleMode);

  return (
    <div
      className="absolute origin-top-left overflow-hidden"
      style={{
        left,
        top,
        width: canvas.width,
        height: canvas.height,
        transform: `scale(${scaleX}, ${scaleY})`,
      }}
    >
      {children}
    </div>
  );
}
