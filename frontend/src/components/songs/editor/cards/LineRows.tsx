/*
 * Previews a folded card by its first lines, and marks those hidden on screen with a button to
 * bring them back. Which lines are hidden is kept in the document as a set of keys made from the
 * line's text, not per card.
 */
import { hideKey } from '@shared/song/lines/lineKeys';
import { EyeOff } from 'lucide-react';
import { Badge, Button, cn, Icon } from '@/components/ui';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import type { LyricCard } from '@/utils/songs/lyricDocument';
import { HIDDEN_LINE_BAND, HIDDEN_LINE_HINT, showLines } from './hiddenLines';

/**
 * A card with 7 lines shows 5 and fades out at the bottom; one with exactly 5 shows them all
 * without the fade.
 */
const MAX_ROWS = 5;

/** The first lines of a folded card. */
export function LineRows({ card }: { card: LyricCard }) {
  const hiddenLineKeys = useLyricEditorStore((state) => state.document.hiddenLineKeys);
  const { lines } = card.block;
  // The row number goes along as the React key, since the same line can occur twice in a section.
  const rows = lines.slice(0, MAX_ROWS).map((line, row) => ({ line, row }));

  return (
    <div
      className={cn(
        'min-h-8 pb-2 text-control',
        card.isHidden && 'text-secondary',
        lines.length > MAX_ROWS && 'mask-b-from-60%',
      )}
    >
      {rows.map(({ line, row }) => {
        // The key comes from the words alone, so lines with the same key are hidden or shown
        // together wherever they stand.
        const isHidden = hiddenLineKeys.has(hideKey(line));

        return (
          <div
            key={row}
            className={cn('flex h-6 items-center gap-1 pr-1.5 pl-3', isHidden && HIDDEN_LINE_BAND)}
          >
            <span dir="auto" className={cn('flex-1 truncate font-mono', isHidden && 'text-secondary')}>
              {line}
            </span>
            {isHidden && <HiddenLineControls line={line} />}
          </div>
        );
      })}
    </div>
  );
}

function HiddenLineControls({ line }: { line: string }) {
  return (
    <>
      <Badge className="py-0">
        <Icon icon={EyeOff} size={12} />
        Hidden
      </Badge>
      <Button
        variant="ghost"
        size="sm"
        aria-label="Show this line on screen"
        title={HIDDEN_LINE_HINT}
        onClick={(event) => {
          // The rows lie inside a clickable area that opens the card. Without this, showing a line
          // would open the card too.
          event.stopPropagation();
          showLines([line]);
        }}
        className="h-6 min-w-11 px-2 text-caption"
      >
        Show
      </Button>
    </>
  );
}
