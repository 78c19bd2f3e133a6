/*
 * Sifts new wordings of a song post in two steps: the song line rule first, then the awaited final
 * copy check for those that are left. Options are taken one after another, so those that pass keep
 * their order, and they are returned unchanged.
 */
import { postSongTitle } from '@shared/sundayPosts/postSongTitle';
import type { OverlapSources } from '@shared/sundayPosts/wordOverlap';
import { createRendererLogger } from '@/utils/logger';
import { NO_SONG_LINE } from '@/utils/sundayPosts/postSource';
import { songLineRule } from '@/utils/sundayPosts/songLine';
import { createFinalCopyCheck, type FinalCopyCheck } from './finalCopyCheck';
import { liveFinalCopyDeps } from './postContent';

const logger = createRendererLogger('SundayPostsOptions');

interface SongOption {
  caption: string;
  pictureText?: string;
}

interface SongOptionChecks {
  title: string;
  overlap: OverlapSources;
  /** The most characters on a song's picture. */
  capacity: number;
  check?: FinalCopyCheck;
}

/** The new wordings of a song post whose words may go out. */
export async function keepPassingSongOptions<Option extends SongOption>(
  options: readonly Option[],
  { title, overlap, capacity, check = createFinalCopyCheck(liveFinalCopyDeps()) }: SongOptionChecks,
): Promise<Option[]> {
  const source = { type: 'song' as const, words: postSongTitle(title), reference: NO_SONG_LINE };
  const passing: Option[] = [];

  for (const option of options) {
    const line = songLineRule(source, option.pictureText, overlap, capacity);
    // A refused line drops the option before the check is asked.
    if ('reason' in line) continue;

    // The check reads the words the rule gave back, since pictureText may be missing.
    const texts = [option.caption, line.source.words];
    try {
      const { verdict } = await check({ spans: texts.map((text) => ({ text, source: 'generated' })) });
      if (verdict !== 'replace') passing.push(option);
    } catch {
      // A check that throws costs only this option, and the loop goes on.
      logger.warn('Song option check threw');
    }
  }
  return passing;
}
