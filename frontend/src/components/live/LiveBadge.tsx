import { EyeOff } from 'lucide-react';
import { cn } from '@/components/ui';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';

/** Marks what is live, and says so when the operator has cleared every screen. */
export function LiveBadge({ className }: { className?: string }) {
  const isCleared = useHiddenLayersStore(selectIsAllCleared);

  return (
    <span
      className={cn(
        'inline-flex h-5 shrink-0 items-center gap-1 rounded-xs px-1.5 text-micro font-bold tracking-wider text-on-color uppercase',
        isCleared ? 'bg-black/80' : 'bg-live',
        className,
      )}
    >
      {isCleared ? <EyeOff size={11} /> : <span className="size-1.5 rounded-full bg-current" />}
      {isCleared ? 'Cleared' : 'Live'}
    </span>
  );
}
