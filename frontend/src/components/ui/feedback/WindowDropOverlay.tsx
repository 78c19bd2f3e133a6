import { Import } from 'lucide-react';

/** Covers the nearest positioned element while files are dragged over it; the drop passes through. */
export function WindowDropOverlay({ visible }: { visible: boolean }) {
  if (!visible) return null;

  return (
    <div
      aria-hidden
      data-testid="window-drop-overlay"
      className="pointer-events-none absolute inset-0 z-(--z-fixed) grid animate-fade-in place-items-center bg-black/55 p-5 backdrop-saturate-120"
    >
      <div className="flex flex-col items-center gap-3 rounded-xl border-2 border-dashed border-white/60 bg-black/40 p-8 text-center text-h3 font-semibold text-white">
        <Import size={48} strokeWidth={1.5} />
        Drop to add to your media library
      </div>
    </div>
  );
}
