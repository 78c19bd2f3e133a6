import type { ComponentProps } from 'react';
import { useTransitionsStore } from '@/stores/live/transitionsStore';

/** Fades content that the operator clears, at the speed of a slide change. It stays mounted meanwhile. */
export function LayerFade({ isHidden, ...rest }: ComponentProps<'div'> & { isHidden: boolean }) {
  const durationMs = useTransitionsStore((state) => state.durationMs);

  return (
    <div
      data-visibility-fade="true"
      className="absolute inset-0"
      style={{ opacity: isHidden ? 0 : 1, transition: `opacity ${durationMs}ms ease-in-out` }}
      {...rest}
    />
  );
}
