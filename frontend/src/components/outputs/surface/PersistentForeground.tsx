import { parseColorRgba } from '@shared/color/color';
import { splitAtBackground } from '@shared/frames/backgroundNode';
import { canvasSizeOf } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { useMemo } from 'react';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SurfaceNodes } from './SurfaceNodes';

/** The gate draws these nodes too, so anything see-through would show twice as dense while a slide changes. */
function isSolid(node: PresetNode): boolean {
  if ((node.opacity ?? 1) < 1 || (node.blendMode ?? 'normal') !== 'normal' || node.videoSrc) return false;
  return node.type === 'shape' ? parseColorRgba(node.fill)?.a === 1 : /\.jpe?g$/i.test(node.src ?? '');
}

/** Holds the nodes that two slides share steady under the gate, for as long as the change lasts. */
export function PersistentForeground() {
  const { role } = useSurface();
  const frame = useUnifiedStore((state) => state.outputs.frames[role]);
  const stableIds = useUnifiedStore((state) => state.outputs.transitionPlan[role]?.stableNodeIds);

  const nodes = useMemo(
    () =>
      splitAtBackground(frame?.nodes).above.filter((node) => stableIds?.includes(node.id) && isSolid(node)),
    [frame, stableIds],
  );
  if (nodes.length === 0) return null;

  return (
    <div data-persistent-foreground="true" className="absolute inset-0">
      <SurfaceNodes nodes={nodes} frameNodes={frame?.nodes} canvasSize={canvasSizeOf(frame)} />
    </div>
  );
}
