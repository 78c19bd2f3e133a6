/*
 * Shows how many presets are selected, with buttons to delete them or to clear the selection, both
 * carried out by the parent.
 */
import { Trash2 } from 'lucide-react';
import { Button, cn, useLastDefined } from '@/components/ui';

interface SelectionBarProps {
  selectedCount: number;
  onDelete(): void;
  onClearSelection(): void;
}

/** Folds away while nothing is selected. */
export function SelectionBar({ selectedCount, onDelete, onClearSelection }: SelectionBarProps) {
  const isShown = selectedCount > 0;
  // Zero is passed as null so that the last real count stays: going from 3 to 0, the bar folds
  // away still reading "3 selected".
  const shownCount = useLastDefined(isShown ? selectedCount : null);

  // The folded bar stays mounted so that its height can animate, and `inert` keeps its buttons
  // from being focused or clicked.
  return (
    <div
      inert={!isShown}
      className={cn('shrink-0 overflow-hidden transition-all', isShown ? 'h-11' : 'invisible h-0 opacity-0')}
    >
      <div
        role="toolbar"
        aria-label="Selected presets"
        className="flex h-11 items-center gap-2 border-b bg-accent-soft pr-3 pl-5"
      >
        <span className="mr-auto text-control font-medium text-primary">{shownCount} selected</span>
        <Button variant="ghost" size="sm" onClick={onClearSelection}>
          Clear selection
        </Button>
        <Button variant="danger" size="sm" icon={Trash2} onClick={onDelete}>
          Delete
        </Button>
      </div>
    </div>
  );
}
