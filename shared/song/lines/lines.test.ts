/*
 * Checks line classification, the folding of variants and the handling of repeat notes on short
 * made-up songs. Several cases come in pairs that change one condition, so that both sides of a
 * rule are held in place.
 */
import { describe, expect, it } from 'vitest';
import { classifyStanzaLines } from './classifyLines';
import { foldLineVariants } from './lineVariants';
import { findRepeatNotes, removeRepeatNotes, writeOutRepeatNotes } from './repeatNotes';

/**
 * Stanzas are split at " | " and lines at "/"; a lyric has no group and shows as "-".
 */
const kindsOf = (song: string) =>
  classifyStanzaLines(song.split(' | ').map((stanza) => ({ lines: stanza.split('/') })))
    .map((verdicts) => verdicts.map(({ group }) => group ?? '-').join(' '))
    .join(' | ');

// "good to me" closes its stanza and is a tag, while "near to me" echoes in the same way but stays
// a lyric because "always" follows.
it.each([
  ['(Spoken)/one/two/three/four/five | six', 'metadata header header header header - | -'],
  ['Verse 1/The end of all things/x2', 'metadata - metadata'],
  ['Whoa oh oh/Our God reigns | La la/La la', 'vocable - | - -'],
  ['You are good to me/good to me | You are near to me/near to me/always', '- tag | - - -'],
  ['We lift/We lift Your name high | Amen', 'call-in - | -'],
  ['We lift/We lift Your name high | We lift/our eyes', '- - | - -'],
  ['Holy/Worthy | Holy/Worthy/Come on church', '- - | - - guiding'],
  ['Holy/Holy | He is here/Somebody shout/Lift your hands', '- - | guiding guiding guiding'],
  ['He is here/Somebody shout/Lift your hands', '- - -'],
])('classifies %j', (song, kinds) => {
  expect(kindsOf(song)).toBe(kinds);
});

it('folds a changed word in a long line, and a slip only among the same neighbours', () => {
  const folded = foldLineVariants([
    ...['i will sing of mercy', 'great redeemer', 'we will sing of mercy', 'great redeemer'],
    ...['i will sing of mercy', 'great redemeer', 'amen', 'graet redeemer'],
  ]);

  expect(folded.get('we will sing of mercy')).toBe('i will sing of mercy');
  expect(folded.get('great redemeer')).toBe('great redeemer');
  // This slip comes after "amen" and ends the song, so it shares no neighbour with "great
  // redeemer".
  expect(folded.get('graet redeemer')).toBe('graet redeemer');
});

describe('repeat notes', () => {
  // Each row gives a stanza, its lines with the notes written out, and its lines with the notes
  // taken away.
  it.each([
    ['Holy (x3)/Lord', 'Holy/Holy/Holy/Lord', 'Holy/Lord'],
    ['Holy/Lord/2x/Amen', 'Holy/Lord/Holy/Lord/Amen', 'Holy/Lord/Amen'],
    ['(Repeat)/Holy/Lord', 'Holy/Lord/Holy/Lord', 'Holy/Lord'],
  ])('%s', (stanza, writtenOut, removed) => {
    expect(writeOutRepeatNotes(stanza.split('/')).join('/')).toBe(writtenOut);
    expect(removeRepeatNotes(stanza.split('/')).join('/')).toBe(removed);
  });

  it('leaves a sung "repeat" alone', () => {
    // Without brackets or a count, "repeat" is a note only when it is the whole line.
    expect(findRepeatNotes(['Repeat the sounding joy', 'Their old familiar carols repeat'])).toEqual([]);
  });
});
