/*
 * Lays a texture over its positioned parent in three nested boxes: the outer one clips, masks and
 * sets the strength, the middle one applies the offset, and the inner one is painted and animated.
 * Offset and motion need separate elements because both set `translate`, and a running animation
 * would override the offset.
 */
import type { MediaFit, NodeTexture } from '@shared/presets/node';
import { useEffect, useRef } from 'react';
import { pictureMaskStyle } from '@/utils/drawing/imageSource';
import { textureDefinitionOf } from './textures';

interface TextureOverlayProps {
  texture: NodeTexture | undefined;
  borderRadius?: string;
  /** A picture outside whose shape the texture does not show. */
  maskSrc?: string;
  maskFit?: MediaFit;
  /** False keeps an animated texture still. */
  canAnimate?: boolean;
}

/** The texture reaches past its box, so that no edge shows as it moves or is offset. */
const OVERHANG = 'calc(-20% - 110px)';

export function TextureOverlay({
  texture,
  borderRadius,
  maskSrc,
  maskFit,
  canAnimate = true,
}: TextureOverlayProps) {
  const {
    intensity = 50,
    theme = 'dark',
    animate = false,
    scale = 1,
    offset = { x: 0, y: 0 },
  } = texture ?? {};
  const definition = textureDefinitionOf(texture?.type);
  // Undefined unless the texture asks for motion, the caller allows it and the kind has one. When
  // it becomes undefined, the effect's cleanup cancels the running animation.
  const motion = animate && canAnimate ? definition?.motion : undefined;
  const ref = useRef<HTMLDivElement>(null);

  // Motions are constants of their module, so the animation restarts only for another motion or
  // scale, not on each render.
  useEffect(() => {
    if (!motion) return;

    const [keyframes, timing] = motion(scale);
    const animation = ref.current?.animate(keyframes, { ...timing, iterations: Number.POSITIVE_INFINITY });
    return () => animation?.cancel();
  }, [motion, scale]);

  // Stands after the hooks, which must run on every render.
  if (!definition) return null;

  return (
    <div
      data-texture={definition.id}
      style={{
        position: 'absolute',
        inset: 0,
        overflow: 'hidden',
        pointerEvents: 'none',
        borderRadius,
        opacity: intensity / 100,
        ...pictureMaskStyle(maskSrc, maskFit),
      }}
    >
      <div style={{ position: 'absolute', inset: 0, translate: `${offset.x}% ${offset.y}%` }}>
        <div
          ref={ref}
          style={{
            position: 'absolute',
            inset: OVERHANG,
            background: definition.paint(theme === 'light' ? '#FFFFFF' : '#000000', scale),
          }}
        />
      </div>
    </div>
  );
}
