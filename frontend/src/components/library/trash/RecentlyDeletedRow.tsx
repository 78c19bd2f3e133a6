/*
 * Draws one deleted item with its picture or an icon, its name, the time it was deleted, and
 * buttons to restore or purge it. The row holds no action state: the parent supplies both handlers
 * and says when they are disabled.
 */
import type { RecentlyDeletedEntry } from '@shared/trash/trashTypes';
import { Film, ImageIcon, Music, Presentation, Undo2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button, Icon } from '@/components/ui';

/**
 * Built once and shared by the rows, since making a formatter costs far more than using it. The
 * undefined locale means the runtime's default.
 */
const DELETED_AT = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

function RecentlyDeletedThumb({ kind, mediaType, thumbRelPath }: RecentlyDeletedEntry) {
  const [picture, setPicture] = useState<string>();

  // The address arrives later, so the icon shows first. It also stays when there is no path or the
  // answer is not a string.
  useEffect(() => {
    if (thumbRelPath)
      void window.mediaAPI
        .getThumbUrl(thumbRelPath)
        .then((url) => typeof url === 'string' && setPicture(url));
  }, [thumbRelPath]);

  // Only the media kind looks further, at mediaType: a video gets the film icon, and anything
  // else, including a missing type, the image icon.
  const icon = { song: Music, slide: Presentation, media: mediaType === 'video' ? Film : ImageIcon }[kind];

  return (
    <span className="grid h-10 w-16 shrink-0 place-items-center overflow-hidden rounded-sm bg-surface-3">
      {picture ? (
        <img alt="" src={picture} className="h-10 w-16 object-cover" />
      ) : (
        <Icon icon={icon} size="sm" semantic={kind} />
      )}
    </span>
  );
}

interface RecentlyDeletedRowProps {
  entry: RecentlyDeletedEntry;
  disabled: boolean;
  onRestore(): void;
  onPurge(): void;
}

export function RecentlyDeletedRow({ entry, disabled, onRestore, onPurge }: RecentlyDeletedRowProps) {
  return (
    <li className="flex items-center gap-3 py-2.5">
      <RecentlyDeletedThumb {...entry} />
      <div className="min-w-0 flex-1">
        <p dir="auto" className="truncate text-left text-control font-medium">
          {entry.name}
        </p>
        <p className="text-caption text-tertiary">Deleted {DELETED_AT.format(entry.deletedAt)}</p>
      </div>

      <Button
        size="sm"
        variant="secondary"
        icon={Undo2}
        disabled={disabled}
        data-tour="library.recently-deleted-restore"
        onClick={onRestore}
      >
        Restore
      </Button>
      <Button
        size="sm"
        variant="ghost"
        disabled={disabled}
        data-tour="library.recently-deleted-purge"
        onClick={onPurge}
        className="-ml-1.5 text-error"
      >
        Delete Permanently
      </Button>
    </li>
  );
}
