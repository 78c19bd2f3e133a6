/*
 * Shows how many sections are hidden, with a button to show them all again. The strip folds away
 * when the count falls to zero.
 */
import { countOf } from '@shared/utils/countOf';
import { EyeOff } from 'lucide-react';
import { useId } from 'react';
import { Button, Disclosure, Icon, useLastDefined } from '@/components/ui';
import { changeDocument } from '@/stores/songs/lyricEditorStore';
import { markCards } from '@/utils/songs/cardOperations';

export function HiddenSectionsStrip({ count }: { count: number }) {
  const id = useId();
  // Zero becomes null so that the last real count stays in the text while the strip folds. Going
  // from 2 to 0, it still reads as 2 sections and not 0; the final 0 serves only before anything
  // was hidden.
  const shownCount = useLastDefined(count || null) ?? 0;

  return (
    <Disclosure id={id} open={count > 0}>
      <div
        data-tour="lyriceditor.sections-hidden"
        className="mb-2 flex items-center gap-2 rounded-md bg-surface-2 py-0.5 pr-0.5 pl-3"
      >
        <Icon icon={EyeOff} size={14} color="secondary" />
        <span aria-live="polite" className="flex-1 text-control text-secondary">
          {countOf(shownCount, 'section')} hidden
        </span>
        <Button
          variant="text"
          size="sm"
          onClick={() => changeDocument((lyrics) => markCards(lyrics, { isHidden: false }))}
        >
          Show all
        </Button>
      </div>
    </Disclosure>
  );
}
