/*
 * Draws the visible part of a slide card: the picture with its badges, and below it a caption with
 * number, title and any controls passed in. It handles no input itself. DeckCard wraps it and lays
 * a button over it for clicks and keys.
 */
import { BookOpen, EyeOff, Maximize2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, cn, Icon } from '@/components/ui';
import { cardTitleOf } from '@/services/slides/editor/cardTexts';
import type { SlideCard } from '@/services/slides/editor/deckView';
import { DeckSlidePicture } from '../DeckSlidePicture';

interface CardFaceProps {
  card: SlideCard;
  number: number;
  /**
   * A selected card keeps its accent ring, while the others get a stronger ring on hover.
   */
  isSelected: boolean;
  /** The controls at the end of the caption. */
  children?: ReactNode;
}

export function CardFace({ card, number, isSelected, children }: CardFaceProps) {
  // The hover styles need an ancestor with the "group" class, which DeckCard provides, and
  // findCardPicture looks up the picture by its data attribute. Only the picture of a hidden slide
  // is dimmed, so its badges stay readable. A slide that is both hidden and locked shows both
  // badges.
  return (
    <div
      className={cn(
        'overflow-hidden rounded-md bg-surface-2 transition',
        isSelected ? 'ring-2 ring-accent' : 'ring-1 ring-default group-hover:ring-strong',
      )}
    >
      <div data-card-picture className="relative aspect-video bg-screen">
        <div className={cn('size-full', card.hidden && 'opacity-40')}>
          <DeckSlidePicture slide={card.slide} />
        </div>

        <div className="absolute inset-x-2 top-2 flex items-start gap-1">
          {card.hidden && (
            <Badge>
              <Icon icon={EyeOff} size={12} />
              Hidden
            </Badge>
          )}
          {card.locked && (
            <Badge>
              <Icon icon={BookOpen} size={12} />
              Bible
            </Badge>
          )}
          <span className="ml-auto grid size-6 place-items-center rounded-xs bg-raised opacity-0 transition-opacity group-hover:opacity-100">
            <Icon icon={Maximize2} size={12} />
          </span>
        </div>
      </div>

      <div className="flex h-9 items-center gap-2 pr-1.5 pl-3 text-control">
        <span className="text-secondary tabular-nums">{number}</span>
        <span className={cn('flex-1 truncate font-medium', card.hidden && 'text-secondary')}>
          {cardTitleOf(card.slide)}
        </span>
        {children}
      </div>
    </div>
  );
}
