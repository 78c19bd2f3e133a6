/*
 * Draws one seat as a button that shows whether it is chosen. The row holds no choice itself:
 * highlighted comes from SeatSelectionScreen, and a click goes back to it through onSelect.
 */
import { Check, Monitor } from 'lucide-react';
import { Badge, cn, Icon } from '@/components/ui';
import type { Seat } from '@/stores/account/teamDocuments';

/** Later rows of a long list would otherwise keep the operator waiting. */
const MAX_STAGGER = 8;

interface SeatRowProps {
  seat: Seat;
  /**
   * Counts from zero and sets nothing but the delay of the entrance: index 3 waits three stagger
   * steps, while index 8 and index 20 both wait eight.
   */
  index: number;
  highlighted: boolean;
  onSelect(): void;
}

export function SeatRow({ seat: { name, location, isDefault }, index, highlighted, onSelect }: SeatRowProps) {
  // The choice is told by more than colour: aria-pressed carries it to screen readers, and a tick
  // appears at the end. The visually hidden "Select " makes the button read as an action followed
  // by the seat's name. The location line is left out when it is empty.
  return (
    <button
      type="button"
      aria-pressed={highlighted}
      onClick={onSelect}
      style={{ animationDelay: `calc(${Math.min(index, MAX_STAGGER)} * var(--stagger-cards))` }}
      className={cn(
        'flex shrink-0 animate-rise-in items-center gap-3 rounded-md border p-3 text-left transition',
        highlighted ? 'border-accent bg-accent-soft' : 'border-default hover:bg-hover',
      )}
    >
      <Icon icon={Monitor} color="secondary" className={cn(highlighted && 'text-accent-text')} />
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2">
          <span className="truncate text-small font-medium">
            <span className="sr-only">Select </span>
            {name}
          </span>
          {isDefault && <Badge>Default</Badge>}
        </span>
        {location && <span className="block truncate text-caption text-secondary">{location}</span>}
      </span>
      {highlighted && <Icon icon={Check} size="sm" className="text-accent-text" />}
    </button>
  );
}
