import { cn } from '@/components/ui';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { boxStyle } from '../surface/boxStyle';

const OUTLINE = 'pointer-events-none rounded-lg border-2 border-focus bg-accent-soft';

/** Where the drop would land. An empty service has no place to mark, so there the whole panel lights up. */
export function DropMarker({ fillsPanel = false }: { fillsPanel?: boolean }) {
  const target = useDragStore((state) => state.target);
  if (target?.verdict !== 'allowed') return null;
  if (fillsPanel) return <div className={cn(OUTLINE, 'absolute inset-2 border-dashed')} />;
  if (!target.marker) return null;

  const isLine = target.marker.width === 0 || target.marker.height === 0;
  return (
    <div
      data-drop-marker
      style={boxStyle(target.marker, isLine ? 2 : 4)}
      className={isLine ? 'pointer-events-none rounded-full bg-focus ring-3 ring-focus/25' : OUTLINE}
    />
  );
}
