import { ChevronDown } from 'lucide-react';
import { Button } from '@/components/ui';
import type { EarlierServices } from '@/hooks/sundayPosts/useEarlierServices';

interface HistoryFooterProps {
  /** Absent where only older weeks can be had. */
  earlier?: Pick<EarlierServices, 'looking' | 'look'>;
  /** Absent when there are no older weeks. */
  onShowOlder?(): void;
}

/** Under the weeks: the way to older ones, and how the search for earlier services goes. */
export function HistoryFooter({ earlier, onShowOlder }: HistoryFooterProps) {
  const looking = earlier?.looking;
  return (
    <footer className="flex flex-col items-center gap-2 py-3 text-caption text-tertiary">
      {onShowOlder && (
        <Button
          size="sm"
          variant="secondary"
          icon={ChevronDown}
          data-tour="sundayposts.history-show-older"
          onClick={onShowOlder}
        >
          Show older weeks
        </Button>
      )}
      {looking === 'looking' && <p role="status">Looking for earlier services</p>}
      {looking === 'partly' && <p>Some earlier services couldn't be read.</p>}
      {looking === 'failed' && (
        <p role="alert">
          Couldn't look for earlier services.{' '}
          <Button size="sm" variant="text" onClick={() => void earlier?.look()}>
            Try again
          </Button>
        </p>
      )}
    </footer>
  );
}
