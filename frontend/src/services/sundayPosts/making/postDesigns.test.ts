/*
 * Compares the quick estimate of how many characters fit a story with the actual fit of the words,
 * using a long psalm.
 */
import { expect, it } from 'vitest';
import { parseSundayPostsOptions } from '@/utils/sundayPosts/records/postOptions';
import { canBeRead, STORY_SIZE, wordsCapacity } from './postDesigns';

/**
 * Line breaks become spaces, so the layout of the source does not affect how the words are fitted.
 */
const PSALM =
  `The LORD is my shepherd; I shall not want. He maketh me to lie down in green pastures: he leadeth me
beside the still waters. He restoreth my soul: he leadeth me in the paths of righteousness for his name's sake. Yea,
though I walk through the valley of the shadow of death, I will fear no evil: for thou art with me; thy rod and thy
staff they comfort me. Thou preparest a table before me in the presence of mine enemies: thou anointest my head with
oil; my cup runneth over. `.replaceAll('\n', ' ');
const END =
  `Surely goodness and mercy shall follow me all the days of my life: and I will dwell in the house of the
LORD for ever.`.replaceAll('\n', ' ');

it('a story has room for a verse that only its estimate finds too long', () => {
  const style = { options: parseSundayPostsOptions(null), hasLogo: true, churchNameLine: false };
  const isKept = (words: string) =>
    canBeRead(style, STORY_SIZE, { type: 'verse', words, reference: 'Psalm 23 (KJV)' }, 'verse');

  // Shows that the estimate would turn the verse down; without this, the next check would not
  // prove that the two differ. Adding `END` then shows that the actual fit has a limit too.
  expect(PSALM.length).toBeGreaterThan(wordsCapacity(style, STORY_SIZE)('verse'));
  expect([isKept(PSALM), isKept(PSALM + END)]).toEqual([true, false]);
});
