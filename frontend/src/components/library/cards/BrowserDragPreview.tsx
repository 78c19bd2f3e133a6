import type { BrowserCardItem } from '@/services/library/cardItems';
import { BrowserCard } from './BrowserCard';

/** What follows the pointer while a library card is dragged; nothing for any other drag. */
export function BrowserDragPreview({ data }: { data: { card?: BrowserCardItem } | undefined }) {
  if (!data?.card) return null;

  return (
    <div className="size-full rounded-md opacity-90 shadow-popover">
      <BrowserCard item={data.card} />
    </div>
  );
}
