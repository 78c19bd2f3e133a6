/*
 * Prepares an index of the library once, then works out a preview against it for each new list of
 * songs. A changed list or an unmount aborts the run before it, and a failure shows as null.
 */
import type { ImportedSong } from '@shared/import/importedSong';
import { useEffect, useRef, useState } from 'react';
import { type ImportPreview, prepareImportPreview, previewImport } from '@/services/smartImport/importSongs';
import type { SongIndex } from '@/services/smartImport/songPlan';

/** What importing the songs would do, worked out in the background; null until that is known. */
export function useImportPreview(songs: readonly ImportedSong[]): ImportPreview | null {
  const library = useRef<Promise<SongIndex>>(undefined);
  const [preview, setPreview] = useState<ImportPreview | null>(null);

  useEffect(() => {
    const superseded = new AbortController();
    // The signal is checked here too, so a late result cannot replace a newer one.
    const show = (result: ImportPreview | null) => superseded.signal.aborted || setPreview(result);

    library.current ??= prepareImportPreview();
    library.current
      .then((index) => previewImport(songs, index, superseded.signal))
      .then(show, () => show(null));

    return () => superseded.abort();
  }, [songs]);

  return preview;
}
