import { MonitorPlay, Plus } from 'lucide-react';
import { type ComponentProps, type MouseEvent, useState } from 'react';
import { Button, cn } from '@/components/ui';
import { leaveKeysToService } from '@/services/commands/leaveKeysToService';
import { addCardToService, showCardNow } from '@/services/library/cardActions';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';

interface CardQuickActionsProps {
  itemLabel: string;
  data: DropSlideData;
  canShow: boolean;
}

/** A button over a card's picture. Its press starts no drag, and leaves Space to the service. */
export function CardButton({ className, ...button }: ComponentProps<typeof Button>) {
  return (
    <Button
      size="sm"
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={leaveKeysToService}
      {...button}
      className={cn('h-6.5 gap-1 px-2 text-caption shadow-md', className)}
    />
  );
}

export function CardQuickActions({ itemLabel, data, canShow }: CardQuickActionsProps) {
  const [busy, setBusy] = useState<'add' | 'show' | null>(null);

  const run = (action: 'add' | 'show') => async (event: MouseEvent) => {
    // With a modifier held, the click is one on the card, which selects it. The second of a double click means the first.
    if (busy || event.detail > 1 || event.metaKey || event.ctrlKey || event.shiftKey) return;

    setBusy(action);
    await (action === 'add' ? addCardToService(data) : showCardNow(data));
    setBusy(null);
  };

  return (
    <div className="absolute right-1.5 bottom-1.5 z-30 flex gap-1 opacity-0 transition-opacity group-hover/card:opacity-100 group-focus-visible/card:opacity-100 focus-within:opacity-100 pointer-coarse:opacity-100">
      {canShow && (
        <CardButton
          variant="secondary"
          icon={MonitorPlay}
          aria-label={`Show ${itemLabel} now`}
          aria-busy={busy === 'show'}
          onClick={run('show')}
        >
          Show
        </CardButton>
      )}
      <CardButton
        icon={Plus}
        aria-label={`Add ${itemLabel} to the service`}
        aria-busy={busy === 'add'}
        onClick={run('add')}
      >
        Add
      </CardButton>
    </div>
  );
}
