import type { PresetNode } from '@shared/presets/node';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui';

interface NodeNoteProps {
  node: PresetNode;
  /** Beside the node, so that it covers nothing of it. */
  isOutside?: boolean;
  children: ReactNode;
}

/** A few words about one node, at its place on the canvas. */
export function NodeNote({ node: { x, y, height }, isOutside = false, children }: NodeNoteProps) {
  // Above the canvas's own edge it would run into the toolbar.
  const isBelow = isOutside && y < 0.06;

  return (
    <span
      role="status"
      style={{ left: `${x * 100}%`, top: `${(isBelow ? y + height : y) * 100}%` }}
      className={cn(
        'pointer-events-none absolute z-(--z-raised) m-2 rounded-xs bg-screen/75 px-2 py-1 text-caption font-medium whitespace-nowrap text-on-color',
        isOutside && !isBelow && '-mt-8',
      )}
    >
      {children}
    </span>
  );
}
