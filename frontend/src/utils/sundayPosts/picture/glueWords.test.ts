/*
 * Checks which words glueWords joins, with each no-break space shown as an underscore: first whole
 * sentences with ample room, then narrow groups and titles.
 */
import { expect, test } from 'vitest';
import { glueWords } from './glueWords';

const wide = { groupLetterPx: 10, maxGroupPx: 1000, keepTitle: true };
const glued = (text: string, glue = wide, title: Parameters<typeof glueWords>[2] = null) =>
  glueWords(text, glue, title).replaceAll('\u00A0', '_');

test.each([
  ['Hope', 'Hope'],
  ['we read 1 John 3:16 today, friends', 'we read 1_John_3:16 today,_friends'],
  ['Song of Songs 2:1', 'Song_of_Songs_2:1'],
  ['we read John 3:16 together', 'we read John_3:16_together'],
  ['He fed 5,000 people', 'He fed 5,000_people'],
  ['John 3 says we must', 'John_3 says we_must'],
  ['Then in the beginning\nwas a\nword', 'Then in_the_beginning\nwas a\nword'],
  [
    'The Holy Spirit came and Grace Chapel Of All Saints sang',
    'The_Holy_Spirit came and_Grace Chapel Of_All Saints_sang',
  ],
  ['He is risen. Alleluia', 'He is risen. Alleluia'],
])('"%s" is kept together as "%s"', (text, expected) => expect(glued(text)).toBe(expected));

test('a group is no wider than its box, and a title breaks only where it must', () => {
  // At 10 pixels a letter, 80 pixels hold eight letters. The group loses words from its front
  // until "the Lord", exactly eight, fits.
  expect(glued('and of the Lord', { ...wide, maxGroupPx: 80 })).toBe('and of the_Lord');
  expect(glued('and of the Lord', { ...wide, maxGroupPx: 30 })).toBe('and of the Lord');

  const title = { start: 8, end: 27 };
  expect(glued('We sang Great Is Our Savior here today', wide, title)).toBe(
    'We sang Great_Is_Our_Savior here_today',
  );
  // The title takes 190 pixels and fits into 200, but with "today" it would take 250, so only the
  // link after it goes.
  expect(glued('We sang Great Is Our Savior today', { ...wide, maxGroupPx: 200 }, title)).toBe(
    'We sang Great_Is_Our_Savior today',
  );
  // Without keepTitle even "Our Savior" comes apart, though "Our" would otherwise hold on to the
  // next word.
  expect(glued('We sang Great Is Our Savior here today', { ...wide, keepTitle: false }, title)).toBe(
    'We sang Great Is Our Savior here_today',
  );
});
