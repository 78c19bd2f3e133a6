/*
 * Works out the inline style of a picture or video. At rest it comes from the crop or from the
 * layout box for the rotation. During a change of rotation, the turn's own box and transform take
 * over until the animation ends. The returned ref must be on the styled element, as the turn is
 * measured and animated there.
 */
import { normalizeRotation } from '@shared/media/rotation';
import type { Crop } from '@shared/presets/style/crop';
import { cssTransformOf } from '@shared/presets/style/transforms';
import type { CSSProperties } from 'react';
import { cropPlacementStyle, turnedLayoutBox } from '@/utils/playback/mediaLayout';
import { type RotationTurnOptions, useRotationTurn } from './useRotationTurn';

interface PlacementOptions<Target extends HTMLElement> extends RotationTurnOptions<Target> {
  /** Ignored while the picture is rotated. */
  crop?: Crop;
  scaleX?: number;
  scaleY?: number;
}

/** The style that places a picture or video in its box: fitted, cropped or turned. */
export function useMediaPlacement<Target extends HTMLElement>(options: PlacementOptions<Target>) {
  const { box, fit, crop, scaleX, scaleY, transformPrefix = '' } = options;
  const rotation = normalizeRotation(options.rotation);
  const { ref, turning } = useRotationTurn(options);

  // A crop counts only at rotation 0; otherwise the box and fit decide. An empty transform becomes
  // undefined, so none is set.
  const atRest = {
    ...(crop && rotation === 0
      ? cropPlacementStyle(crop, box)
      : { ...turnedLayoutBox(rotation, box), objectFit: fit }),
    transform: `${transformPrefix} ${cssTransformOf({ rotation, scaleX, scaleY }) ?? ''}`.trim() || undefined,
  };
  const placement = turning
    ? { ...turning.box, objectFit: 'fill' as const, transform: turning.transform }
    : atRest;
  // Lifts any max-width from a stylesheet, which would squeeze an element laid out wider than its
  // box.
  const style = { position: 'absolute', maxWidth: 'none', ...placement } satisfies CSSProperties;

  return { ref, style };
}
