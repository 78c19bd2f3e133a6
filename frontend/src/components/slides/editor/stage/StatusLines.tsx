/*
 * Turns a slide's state and fit reports into short messages. Problems on the viewed screen become
 * separate warning lines, while the rest is joined into a single quiet line. A status role lets
 * screen readers announce changes.
 */
import { TriangleAlert } from 'lucide-react';
import { Icon } from '@/components/ui';
import type { FitReport } from '@/hooks/slides/useFitReports';
import type { SlideCard } from '@/services/slides/editor/deckView';

interface StatusLinesProps {
  card: SlideCard;
  fits: readonly FitReport[];
  /** Of the screen that is not looked at. */
  unseenFits: readonly FitReport[];
  isOnline: boolean;
  wordsHidden: boolean;
}

/** Says what the operator is looking at, and what the screens will not show. */
export function StatusLines(props: StatusLinesProps) {
  const { fits, unseenFits, isOnline, wordsHidden } = props;
  const { locked, editable } = props.card;
  const overflows = fits.some((fit) => fit.overflows);
  // An overflow on the viewed screen silences the one on the other, so the operator gets one such
  // message at a time.
  const overflowsUnseen = !overflows && unseenFits.some((fit) => fit.overflows);
  // Locked words cannot be shortened here, so the advice differs.
  const remedy = locked
    ? 'Try a shorter passage or another preset.'
    : 'Shorten them, or move some to a new slide.';

  // A condition that fails leaves false in the list, and the filter removes it.
  const warnings = [
    wordsHidden && "Some words don't show in this layout. Pick another layout to see them.",
    overflows && `These words don't fit. ${remedy}`,
  ].filter((line) => line !== false);

  // Several notes can apply together: a locked card with shrunk text on the main screen gets the
  // size note followed by the Bible one.
  const notes = [
    !overflows && fits.some((fit) => fit.shrunk) && 'Words were made smaller to fit.',
    // No warning, since not every church has a livestream.
    overflowsUnseen && `Too long for the ${isOnline ? 'Main' : 'Online'} screen.`,
    locked && "Bible words can't be changed here.",
    editable && !isOnline && !wordsHidden && 'Click the words to change them.',
    isOnline && (editable ? 'Preview. Change words on Main screen.' : 'Preview of the Online screen.'),
  ].filter((line) => line !== false);

  return (
    <div
      role="status"
      className="flex min-w-0 flex-1 flex-col items-center text-center text-caption text-secondary"
    >
      {warnings.map((line) => (
        <p key={line} className="flex items-center gap-1.5 text-warning">
          <Icon icon={TriangleAlert} size={13} />
          {line}
        </p>
      ))}
      {notes.length > 0 && <p>{notes.join(' ')}</p>}
    </div>
  );
}
