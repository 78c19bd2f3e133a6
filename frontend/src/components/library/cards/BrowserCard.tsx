/*
 * Draws a library item as a card: a media picture if the item has media, otherwise a text one,
 * with the sync symbol, the tick and the caller's own additions on top.
 */
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { CornerBadge, cn, Icon } from '@/components/ui';
import type { BrowserCardItem } from '@/services/library/cardItems';
import { MediaCardPicture } from './MediaCardPicture';
import { SyncSymbol } from './SyncSymbol';
import { TextCardPicture } from './TextCardPicture';

interface BrowserCardProps {
  item: BrowserCardItem;
  checked?: boolean;
  /** Plays the card's video, if it has one. */
  isHovered?: boolean;
  /** Drawn over the picture. */
  children?: ReactNode;
}

/** The 16:9 picture of one library item, with its badges. */
export function BrowserCard({ item, checked = false, isHovered = false, children }: BrowserCardProps) {
  // Verses and verse groups get no sync symbol. A sermon is looked up as a slide; other kinds go
  // by their own name.
  const { id, kind, media } = item;

  // `checked || undefined` leaves the attribute off an unchecked card. A plain false would be
  // written out as "false", and a selector that tests for the attribute's presence would match
  // every card.
  return (
    <div
      data-card-selected={checked || undefined}
      className={cn(
        'relative isolate aspect-video overflow-hidden rounded-md bg-screen transition-shadow @container-size',
        checked ? 'ring-2 ring-focus' : 'ring-1 ring-default group-hover/card:ring-strong',
      )}
    >
      {media ? <MediaCardPicture {...{ media, isHovered }} /> : <TextCardPicture {...{ item, isHovered }} />}

      {kind !== 'verse' && kind !== 'verse-group' && (
        <SyncSymbol id={id} kind={kind === 'sermon' ? 'slide' : kind} />
      )}
      {checked && (
        <CornerBadge position="top-left" tone="accent" shape="circle" ariaLabel="Selected">
          <Icon icon={Check} size={12} />
        </CornerBadge>
      )}
      {children}
    </div>
  );
}
