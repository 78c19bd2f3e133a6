/*
 * Draws the top row of a section card: the grip, the section chip, and the buttons to copy, hide,
 * delete and unfold. The controls on the left change the song through changeDocument, passing a
 * function that works on the current document and finds the card by its uid. Their clicks are
 * stopped there, so that using them does not also fold or open the card. The starter card has no
 * grip and none of the buttons.
 */
import { ChevronDown, Copy, Eye, EyeOff, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, cn, IconButton } from '@/components/ui';
import { changeDocument } from '@/stores/songs/lyricEditorStore';
import { changeSection, deleteCard, duplicateCard, markCards } from '@/utils/songs/cardOperations';
import type { LyricCard } from '@/utils/songs/lyricDocument';
import { SectionChip } from '../../sections/SectionChip';

interface CardHeaderProps {
  card: LyricCard;
  /**
   * Turns off everything that needs a real card in the song. The chip stays, so a section can
   * still be chosen for a starter.
   */
  isStarter: boolean;
  isExpanded: boolean;
  /**
   * Handed in from outside, because a card in the list needs a working drag handle and one drawn
   * elsewhere a still picture.
   */
  grip: ReactNode;
}

/** A click that no control takes, the chevron's too, goes on to the card and opens or folds it. */
export function CardHeader({ card, isStarter, isExpanded, grip }: CardHeaderProps) {
  const { uid, block, isHidden, isUnsure } = card;

  // The chevron has no click handler of its own and sits outside the part that stops clicks, so
  // pressing it reaches the card's toggle once. A handler here would toggle a second time.
  return (
    <div className={cn('flex h-9 items-center justify-between gap-2 px-1.5', !isStarter && 'cursor-pointer')}>
      <div
        role="none"
        onClick={(event) => event.stopPropagation()}
        className="flex min-w-0 items-center gap-1"
      >
        {isStarter ? <span className="w-0.5" /> : grip}
        <SectionChip
          section={block.section}
          sectionNumber={block.sectionNumber}
          label={block.customLabel}
          unsure={isUnsure}
          onSectionChange={(section) => changeDocument((lyrics) => changeSection(lyrics, uid, section))}
          onConfirmLabel={() => changeDocument((lyrics) => markCards(lyrics, { isUnsure: false }, uid))}
        />
        {isHidden && <Badge className="animate-fade-in">Hidden</Badge>}

        {!isStarter && (
          <>
            <IconButton
              icon={Copy}
              size="xs"
              label="Duplicate section"
              onClick={() => changeDocument((lyrics) => duplicateCard(lyrics, uid))}
              className="ml-1"
            />
            <IconButton
              icon={isHidden ? EyeOff : Eye}
              size="xs"
              label={isHidden ? 'Show section' : 'Hide section'}
              aria-pressed={isHidden}
              data-tour="lyriceditor.hide-section"
              onClick={() => changeDocument((lyrics) => markCards(lyrics, { isHidden: !isHidden }, uid))}
            />
            <IconButton
              icon={Trash2}
              size="xs"
              label="Delete section"
              onClick={() => changeDocument((lyrics) => deleteCard(lyrics, uid))}
            />
          </>
        )}
      </div>

      {!isStarter && (
        <IconButton
          icon={ChevronDown}
          size="xs"
          label="Edit lyrics"
          title=""
          aria-expanded={isExpanded}
          className="aria-expanded:rotate-180 aria-expanded:bg-transparent"
        />
      )}
    </div>
  );
}
