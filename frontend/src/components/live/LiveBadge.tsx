import { EyeOff, MonitorOff } from 'lucide-react';
import { cn } from '@/components/ui';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';

const UNSEEN = {
  cleared: { Icon: EyeOff, text: 'Cleared' },
  preview: { Icon: MonitorOff, text: 'Preview' },
};

/**
 * Marks what is live, and says so when no audience sees it: every screen is cleared, or none is open. A press goes to
 * what it lies on.
 */
export function LiveBadge({ className }: { className?: string }) {
  const isCleared = useHiddenLayersStore(selectIsAllCleared);
  const hasScreen = useUnifiedStore(anyOutputLive);
  const unseen = isCleared ? UNSEEN.cleared : hasScreen ? null : UNSEEN.preview;

  return (
    <span
      className={cn(
        'pointer-events-none inline-flex h-5 shrink-0 items-center gap-1 rounded-xs px-1.5 text-micro font-bold tracking-wider text-on-color uppercase',
        unseen ? 'bg-black/80' : 'bg-live',
        className,
      )}
    >
      {unseen ? <unseen.Icon size={11} /> : <span className="size-1.5 rounded-full bg-current" />}
      {unseen?.text ?? 'Live'}
    </span>
  );
}
