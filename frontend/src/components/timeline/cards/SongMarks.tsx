/*
 * Adds a song's marks to a group's header: a button naming the version shown, which opens the
 * choice of another, and a warning sign. Both turn pointer events back on, because the headers
 * place them in a layer that lets presses through.
 */
import type { GroupV3 } from '@shared/timeline/group';
import { TriangleAlert } from 'lucide-react';
import { chooseSongVersion } from '@/services/timeline/view/cardActions';

const LABEL_WARNING = 'This song has few section names';

/** What a song's header says beyond its title: the version it shows, and whether its labels need a look. */
export function SongMarks({ group }: { group: GroupV3 }) {
  // Groups without song metadata leave both values undefined, so nothing is drawn and callers need
  // not check the kind.
  const { versionName, needsLabelWarning } = group.songMetadata ?? {};

  return (
    <>
      {versionName && (
        <button
          type="button"
          aria-label={`Song version: ${versionName}`}
          data-tooltip="Change the version"
          onClick={() => chooseSongVersion(group)}
          className="pointer-events-auto h-5 min-w-0 truncate rounded-xs border border-default bg-surface-1 px-1.5 text-caption font-medium text-secondary transition hover:text-primary"
        >
          {versionName}
        </button>
      )}
      {needsLabelWarning && (
        <span
          role="img"
          aria-label={LABEL_WARNING}
          data-tooltip={LABEL_WARNING}
          className="pointer-events-auto grid size-5 shrink-0 place-items-center rounded-xs bg-surface-1 text-warning"
        >
          <TriangleAlert size={13} />
        </span>
      )}
    </>
  );
}
