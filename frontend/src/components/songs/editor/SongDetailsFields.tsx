/*
 * Draws the optional details of a song as a collapsible row of text fields. The fields come from
 * the shared list of detail names, which sets their order, and each change goes straight to the
 * editor store. It draws nothing unless the original version is open.
 */
import { SONG_DETAILS, type SongDetail } from '@shared/song/songDetails';
import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { useId } from 'react';
import { CollapsibleSection, TextField } from '@/components/ui';
import { changeDetails, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';

/**
 * The Record type makes the compiler ask for an entry here whenever a detail is added to
 * SongDetail. The grid below has three columns, so a fourth field would wrap to a new row.
 */
const FIELDS: Record<SongDetail, { label: string; placeholder: string }> = {
  artist: { label: 'Artist / Author', placeholder: 'e.g., John Newton' },
  copyright: { label: 'Copyright', placeholder: 'e.g., Public Domain' },
  ccli: { label: 'CCLI Song #', placeholder: 'e.g., 1234567' },
};

export function SongDetailsFields() {
  const id = useId();
  const details = useLyricEditorStore((state) => state.details);
  const isOriginal = useLyricEditorStore((state) => state.versionId === ORIGINAL_VERSION_ID);
  // Must stay below the hooks, which React needs to run in the same order on every render.
  if (!isOriginal) return null;

  return (
    <CollapsibleSection
      id={id}
      variant="line"
      data-tour="lyriceditor.details"
      className="shrink-0 border-b px-3 py-2"
      title={
        <span>
          Song details <span className="text-tertiary">(optional)</span>
        </span>
      }
    >
      <div className="grid grid-cols-[3fr_3fr_2fr] gap-2 p-1 pt-2">
        {SONG_DETAILS.map((name) => (
          <TextField
            key={name}
            {...FIELDS[name]}
            size="sm"
            className="min-w-0"
            value={details[name]}
            onChange={(event) => changeDetails({ [name]: event.target.value })}
          />
        ))}
      </div>
    </CollapsibleSection>
  );
}
