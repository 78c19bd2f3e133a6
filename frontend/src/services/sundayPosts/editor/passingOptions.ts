import { postSongTitle } from '@shared/sundayPosts/postSongTitle';
import { OverlapIndex } from '@shared/sundayPosts/wordOverlap';
import { createRendererLogger } from '@/utils/logger';
import { NO_SONG_LINE } from '@/utils/sundayPosts/writing/postSource';
import { songLineRule } from '@/utils/sundayPosts/writing/songLine';
import { createFinalCopyCheck, type FinalCopyCheck } from '../writing/finalCopyCheck';
import { liveFinalCopyDeps, livePostContent } from '../writing/postContent';

const logger = createRendererLogger('SundayPostsOptions');

export interface WordOption {
  caption: string;
  /** The words on the picture, where they are the writer's own. */
  pictureText?: string;
}

interface OptionChecks {
  /** Of a post about a song, whose picture must name it. */
  song?: { title: string; capacity: number };
  libraryReady?(): Promise<boolean>;
  check?: FinalCopyCheck;
}

function namesSong(
  { pictureText }: WordOption,
  { title, capacity }: { title: string; capacity: number },
): boolean {
  const source = { type: 'song' as const, words: postSongTitle(title), reference: NO_SONG_LINE };
  // Its words are compared with every song below.
  const overlap = { verses: new OverlapIndex(), lyrics: new OverlapIndex() };
  return 'source' in songLineRule(source, pictureText, overlap, capacity);
}

/** The new wordings that may go out. Where the songs cannot be read, none may. */
export async function keepPassingOptions<Option extends WordOption>(
  options: readonly Option[],
  {
    song,
    libraryReady = livePostContent().libraryReady,
    check = createFinalCopyCheck(liveFinalCopyDeps()),
  }: OptionChecks,
): Promise<Option[]> {
  if (!(await libraryReady())) return [];

  const passing: Option[] = [];
  for (const option of options) {
    if (song && option.pictureText !== undefined && !namesSong(option, song)) continue;

    const texts = [option.caption, option.pictureText ?? ''];
    try {
      const { verdict } = await check({ spans: texts.map((text) => ({ text, source: 'generated' })) });
      if (verdict !== 'replace') passing.push(option);
    } catch {
      logger.warn('Word option check threw');
    }
  }
  return passing;
}
