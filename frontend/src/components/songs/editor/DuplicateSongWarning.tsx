/*
 * Warns, while a new song is being written, that the library already holds one with the same title
 * or nearly the same words. The titles are indexed once on mounting, and each render compares the
 * draft's current title and slides with that index. It informs only and does not block saving.
 */
import type { LyricSlide } from '@shared/song/song';
import { useState } from 'react';
import { InlineNotice } from '@/components/ui';
import { storedDetailsOf } from '@/services/songs/lyricSaving';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { findDuplicateSongMatch, indexSongsByTitle } from '@/utils/songs/duplicateSong';

export function DuplicateSongWarning({ slides }: { slides: LyricSlide[] }) {
  // Taken once: a new song that has just been saved must not be found as its own duplicate.
  const [index] = useState(() => indexSongsByTitle(SongLibraryClient.getVisibleSongs()));
  // Compares the title in the form it would be stored in, not the raw text of the title field.
  const title = useLyricEditorStore((state) => storedDetailsOf(state.details).title);
  const match = findDuplicateSongMatch({ title, slides }, index);
  if (!match) return null;

  return (
    <InlineNotice tone="warning" role="status" className="shrink-0 rounded-none border-x-0 border-b-0 px-4">
      {match.kind === 'same'
        ? `You already have a song called "${match.title}".`
        : `You have a song called "${match.title}" with almost the same words.`}{' '}
      Importing this one gives you two copies.
    </InlineNotice>
  );
}
