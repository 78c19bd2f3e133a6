import { Lock } from 'lucide-react';
import { Icon } from '@/components/ui';

/** Keeps its size on the screen at any zoom. */
export function ThemeNodeBadge() {
  return (
    <span
      title="Theme Layout Element (Locked)"
      className="pointer-events-none absolute top-0 left-0 z-(--z-raised) m-1 grid size-5 origin-top-left scale-[calc(1/var(--canvas-scale))] place-items-center rounded-xs bg-accent text-on-color"
    >
      <Icon icon={Lock} size={12} />
    </span>
  );
}
