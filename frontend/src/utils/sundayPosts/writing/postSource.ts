import type { VerseCredit } from '@shared/sundayPosts/verseCredit';
import type { PostType } from '../picture/postPicture';

/** What the picture of a post says, and where that came from. */
export interface PostSource {
  type: PostType;
  words: string;
  /** The line under the words. */
  reference: string;
  /** That line is the church's name, which need not stand there twice. */
  referenceIsChurchLine?: true;
  /** Some of the words were not heard well. */
  lowConfidence?: true;
  /** The words may be a verse, so a person has to look. */
  scriptureCheck?: true;
  verseCredit?: VerseCredit;
  /** The part of the words that is a song's title. */
  boldTitle?: string;
  /** Under the words of a recap. */
  points?: string[];
  /** Tells the person who reviews the post where its words are from. */
  sourceNote?: string;
}

/** A song's picture has no line under its words. */
export const NO_SONG_LINE = '';

export const sermonLineOf = (weekday: string) => `From ${weekday}'s sermon`;
