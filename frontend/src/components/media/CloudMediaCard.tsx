/*
 * Draws a placeholder card for a media item that exists only in the cloud, and asks for its
 * download by id when clicked. The item's isComing flag picks both the status text and the spinner
 * or cloud icon.
 */
import type { CloudOnlyItem } from '@shared/sync/media';
import { CloudDownload } from 'lucide-react';
import { Icon, Spinner } from '@/components/ui';

interface CloudMediaCardProps {
  item: CloudOnlyItem;
  /**
   * The button is not disabled while the item is coming, so this can be called more than once for
   * the same id.
   */
  onRequestDownload(id: string): void;
}

/** A photo or video of the church's that is not on this computer yet. */
export function CloudMediaCard({ item, onRequestDownload }: CloudMediaCardProps) {
  // An empty title falls back as well as a missing one, because the test is || and not ??.
  const title = item.title || 'Untitled';
  const status = item.isComing ? 'Getting your files…' : 'In the cloud. Click to download.';

  return (
    <button
      type="button"
      aria-label={`${title}. ${status}`}
      onClick={() => onRequestDownload(item.id)}
      className="relative flex aspect-video w-full flex-col items-center justify-center gap-1 rounded-md border border-dashed border-default bg-surface-2 px-4 text-caption transition hover:bg-surface-3"
    >
      {item.isComing ? (
        <Spinner color="secondary" />
      ) : (
        <Icon icon={CloudDownload} size="lg" color="tertiary" />
      )}
      <span className="max-w-full truncate font-medium">{title}</span>
      <span className="line-clamp-2 text-tertiary">{status}</span>
    </button>
  );
}
