/*
 * Shows the order of sections in one version of a song as a row of small coloured letters, with
 * the names in a tooltip.
 */
import type { SongData } from '@shared/song/song';
import { flattenVersion } from '@shared/song/versions';
import { sectionColor } from '@/utils/songs/sectionColors';
import { sectionRunsOf } from '@/utils/songs/sectionRuns';

interface VersionOrderStripProps {
  song: SongData;
  versionId: string;
  /**
   * Further runs become a number: 16 runs with the default of 13 give 13 squares and "+3".
   */
  maxSquares?: number;
}

export function VersionOrderStrip({ song, versionId, maxSquares = 13 }: VersionOrderStripProps) {
  const runs = sectionRunsOf(flattenVersion(song, versionId));
  // One named run is enough for the strip; the nameless ones beside it are then read out as
  // "Unlabeled".
  if (!runs.some(({ name }) => name)) {
    return <span className="text-caption text-tertiary">No sections yet</span>;
  }

  // Names the runs beyond `maxSquares` too.
  const order = runs.map(({ name }) => name || 'Unlabeled').join(', ');

  return (
    <span
      role="img"
      aria-label={order}
      data-tooltip={order}
      className="inline-flex flex-wrap items-center gap-0.5 text-micro font-semibold"
    >
      {runs.slice(0, maxSquares).map(({ firstSlideId, section, letter }) => (
        <span
          key={firstSlideId}
          style={{ background: sectionColor(section) }}
          className="grid h-4.5 min-w-4.5 place-items-center rounded-xs px-0.5 text-on-color"
        >
          {letter}
        </span>
      ))}
      {runs.length > maxSquares && <span className="pl-1 text-tertiary">+{runs.length - maxSquares}</span>}
    </span>
  );
}
