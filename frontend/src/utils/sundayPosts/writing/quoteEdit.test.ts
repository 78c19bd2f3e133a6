/*
 * Tests `applyQuoteEdit` from outside, with pairs of a spoken sentence and a tidied quote.
 * Accepted quotes must come back exactly with "applied"; refused ones must give back the spoken
 * sentence unchanged with "rejected". The remaining tests cover the search that has to step back
 * and the inputs that ask for no change at all.
 */
import { buildOverlapIndex } from '@shared/sundayPosts/wordOverlap';
import { describe, expect, it } from 'vitest';
import { applyQuoteEdit } from './quoteEdit';

const none = buildOverlapIndex([]);
/**
 * The verses are left empty, so only this lyric can cause an overlap. The song case cuts just
 * "er", which is otherwise allowed, and leaves these words in the quote.
 */
const overlap = { verses: none, lyrics: buildOverlapIndex(['hope that never lets us go']) };
const edit = (spoken: string, quote: string | null) => applyQuoteEdit(spoken, quote, overlap);

// The false start sits right on the limit: it cuts 3 of 15 words, and a fifth of 15 is 3, which is
// not yet too much. The full stop before "because" may turn into a comma because no word is cut
// and "because" is a joining word.
describe('a tidied quote is taken when it cuts only', () => {
  it.each([
    [
      'a filler',
      'Hope, er, holds when everything else lets go.',
      'Hope, holds when everything else lets go.',
    ],
    [
      '"you know" between pauses',
      'Hope holds, you know, when everything else lets go.',
      'Hope holds, when everything else lets go.',
    ],
    [
      'a word said twice',
      'Hope holds holds when everything else lets go.',
      'Hope holds when everything else lets go.',
    ],
    [
      'a word of meaning said twice',
      'Hope is not not a feeling that passes.',
      'Hope is not a feeling that passes.',
    ],
    [
      'a leading "and"',
      'And hope holds when everything else lets go.',
      'Hope holds when everything else lets go.',
    ],
    [
      'a leading "so" with a pause',
      'So, hope holds when everything else lets go.',
      'Hope holds when everything else lets go.',
    ],
    [
      'a false start',
      'We want to, we need to hold on to each other in this city today.',
      'We need to hold on to each other in this city today.',
    ],
    [
      'a closing tag',
      'Hope holds when everything else lets go, amen.',
      'Hope holds when everything else lets go.',
    ],
    [
      'a full stop before "because"',
      'Hold on to hope today. Because it holds on to you.',
      'Hold on to hope today, because it holds on to you.',
    ],
  ])('%s', (_case, spoken, quote) => expect(edit(spoken, quote)).toEqual({ words: quote, edit: 'applied' }));
});

// Some of these differ from an accepted case in one point. Joining two sentences is refused once
// "er" is cut as well, and a repeat is refused when a comma stands between the two copies. In the
// case of more than a fifth, 6 of 11 words go: the limit of six words still holds, but the share
// allows only 2.2.
describe('the spoken words are used when the quote', () => {
  it.each([
    [
      'drops "not"',
      'Hope is not a feeling that passes with the night.',
      'Hope is a feeling that passes with the night.',
    ],
    [
      'drops a hedge',
      'Hope, i think, holds when everything else lets go.',
      'Hope holds when everything else lets go.',
    ],
    [
      'drops "you know" from its sentence',
      'All that you know about hope holds when storms come.',
      'All that about hope holds when storms come.',
    ],
    [
      'drops what was said three times',
      'Hope holds holds holds when everything lets go.',
      'Hope holds holds when everything lets go.',
    ],
    [
      'drops a repeat across a pause',
      'It holds us, holds us when everything else lets go.',
      'It holds us when everything else lets go.',
    ],
    [
      'adds a word',
      'Hope holds when everything else lets go.',
      'Real hope holds when everything else lets go.',
    ],
    [
      'swaps two words',
      'Hope holds when everything else lets go.',
      'Holds hope when everything else lets go.',
    ],
    [
      'changes an ending',
      'Hope holds when everything else lets go.',
      'Hope held when everything else lets go.',
    ],
    [
      'asks what was said',
      'Hope holds when everything else lets go.',
      'Hope holds when everything else lets go?',
    ],
    [
      'ends in two marks',
      'Hope holds when everything else lets go!',
      'Hope holds when everything else lets go!!',
    ],
    ['begins with "because"', 'And because he holds us we never fall.', 'Because he holds us we never fall.'],
    [
      'joins sentences and cuts too',
      'Hold on, er, to hope today. Because it holds you.',
      'Hold on, to hope today, because it holds you.',
    ],
    [
      'cuts more than a fifth',
      'And but hope hope holds holds when storms storms come come.',
      'Hope holds when storms come.',
    ],
    ['repeats a song', 'We have, er, hope that never lets us go.', 'We have hope that never lets us go.'],
  ])('%s', (_case, spoken, quote) =>
    expect(edit(spoken, quote)).toEqual({ words: spoken, edit: 'rejected' }),
  );
});

it('steps back when the first match of a word leaves the rest unmatched', () => {
  // Taking the first "We" fails, because "on" can then be reached only by cutting words from the
  // middle that are neither filler nor repeat. The search has to return and take the second "we",
  // which makes "We hold fast," a false start: 3 of 16 words, below the 3.2 allowed.
  const spoken = 'We hold fast, we hold on because we are held by hope and love each day.';
  expect(edit(spoken, 'We hold on because we are held by hope and love each day.').edit).toBe('applied');
});

// No quote, a blank one and one equal to the speech give "none" and not "rejected", since there
// was no edit to judge.
it.each([null, ' ', 'Hope holds.'])('%j changes nothing', (quote) =>
  expect(edit('Hope holds.', quote)).toEqual({ words: 'Hope holds.', edit: 'none' }),
);
