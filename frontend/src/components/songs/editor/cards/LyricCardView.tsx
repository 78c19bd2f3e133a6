/*
 * Draws one section card, used both in the list and in the drag overlay. A blank slide is a plain
 * bar with a grip; any other card has a tinted frame, a header, notes, and then either the text
 * box or the folded lines. Clicking the header opens or folds the card through the store, so
 * whether it is open comes in as a prop.
 */
import { GripVertical } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn, Icon } from '@/components/ui';
import { expandCard } from '@/stores/songs/lyricEditorStore';
import type { LyricCard } from '@/utils/songs/lyricDocument';
import { sectionColor } from '@/utils/songs/sectionColors';
import type { VariantNote } from '@/utils/songs/variantNotes';
import { CardHeader } from './CardHeader';
import { CardNotes } from './CardNotes';
import { keepTextBoxFocus } from './keepTextBoxFocus';
import { LineRows } from './LineRows';
import { LyricTextBox } from './LyricTextBox';

export interface LyricCardViewProps {
  card: LyricCard;
  /** The one card of an empty song: always open, and with nothing to copy, hide or delete. */
  isStarter?: boolean;
  isExpanded?: boolean;
  variantOf?: VariantNote;
}

/**
 * Stands in where no working handle is passed, as in the drag overlay.
 */
const STILL_GRIP = <Icon icon={GripVertical} size={12} color="secondary" className="mx-1.5" />;

/**
 * Hidden wins over the section's colour, so a hidden chorus is grey like any other hidden card. A
 * card without a section takes the accent colour.
 */
function tintOf({ block, isHidden }: LyricCard): string {
  if (isHidden) return 'var(--color-secondary)';
  return block.section ? sectionColor(block.section) : 'var(--color-accent)';
}

export function LyricCardView(props: LyricCardViewProps & { grip?: ReactNode }) {
  const { card, isStarter = false, isExpanded = false, variantOf, grip = STILL_GRIP } = props;

  // Returns before the tint and the toggle, so a blank slide cannot be opened or show notes.
  if (card.block.kind === 'blank') {
    return (
      <div className="flex h-10 items-center gap-1.5 rounded-md border border-dashed border-strong bg-surface-1 px-1.5 text-control text-secondary italic">
        {grip}
        Blank Slide
      </div>
    );
  }

  const tint = tintOf(card);
  // The store holds a single open uid, so opening this card folds the one that was open. The tint
  // follows: an open card mixes 12% of its colour into the surface, a folded one 7%.
  const toggle = () => expandCard(isExpanded ? null : card.uid);

  return (
    <div
      className={cn('overflow-hidden rounded-md border transition', isExpanded && 'shadow-control')}
      style={{
        background: `color-mix(in oklab, ${tint} ${isExpanded ? 12 : 7}%, var(--color-surface-1))`,
        borderColor: `color-mix(in oklab, ${tint} ${isExpanded ? 75 : 30}%, transparent)`,
      }}
    >
      <div role="none" onMouseDown={keepTextBoxFocus} onClick={toggle}>
        <CardHeader card={card} isStarter={isStarter} isExpanded={isExpanded} grip={grip} />
      </div>
      <CardNotes card={card} variantOf={variantOf} />

      {isExpanded ? (
        <LyricTextBox card={card} tint={tint} isStarter={isStarter} />
      ) : (
        <div role="none" onMouseDown={keepTextBoxFocus} onClick={toggle} className="cursor-text">
          <LineRows card={card} />
        </div>
      )}
    </div>
  );
}
