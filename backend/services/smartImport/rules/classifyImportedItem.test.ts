/*
 * Feeds titles and signals to the classifier and checks the kind it picks, with each row aimed at
 * one rule or at the order between two rules.
 */
import { expect, it } from 'vitest';
import { type ClassificationSignals, classifyImportedItem } from './classifyImportedItem';

const lyrics = [['Short line'], ['Another short line']];
/**
 * Twenty-one words are one more than an unprosaic line may have, and a single slide is too few for
 * lyrics.
 */
const prose = [['word '.repeat(21)]];
/**
 * Six slides just reach the minimum for a service, and they open with three different kinds of
 * part.
 */
const service = ['Welcome', 'a', 'b', 'c', 'Sermon', 'Closing Song'].map((line) => [line]);

// Eight slides that open with "Welcome" are one kind only, so they remain a song.
it.each<[string, Partial<ClassificationSignals>, string]>([
  ['Long', { slides: prose, ccli: '22025' }, 'song'],
  ['This I Believe (The Creed)', { sectionLabels: ['Pre Chorus'] }, 'song'],
  ["Apostles' Creed", { sectionLabels: ['Verses'] }, 'other'],
  ['Plain', { slides: [['I believe in God'], ['We believe in one Lord']] }, 'other'],
  ['Plain', { slides: [['I believe in the Son'], ['He is risen']] }, 'song'],
  ['Plain', { category: 'Scripture' }, 'verse'],
  ['Plain', { hasBibleReference: true }, 'verse'],
  ['John 3:16 NIV', {}, 'verse'],
  ['Psalm 23 (I Am Not Alone)', {}, 'song'],
  ['Psalm 23 (I Am Not Alone)', { slides: prose }, 'verse'],
  ['Announcements', {}, 'other'],
  ['Notices 4 January', {}, 'other'],
  ['Sermon 4 January', {}, 'other'],
  ['Plain', { slides: service }, 'other'],
  ['Plain', { slides: [...service, ['Psalm 100:1-2']] }, 'verse'],
  ['Plain', { slides: Array(8).fill(['Welcome, Holy Spirit']) }, 'song'],
  ['Plain', { slides: prose }, 'other'],
  ['Tuesday Night Prayer', { slides: [['Join us']] }, 'other'],
  ['Picnic, 3 Sept.', { slides: [['Join us']] }, 'other'],
  ['Marching home', { slides: [['Join us']] }, 'song'],
  ['María del Satén', { slides: [['Join us']] }, 'song'],
  ['Welcome', { slides: [['Join us']] }, 'song'],
])('classifies "%s" with %j as %s', (title, signals, expected) => {
  // The row's signals are spread last, so its slides replace the default lyrics.
  expect(classifyImportedItem({ title, slides: lyrics, ...signals })).toBe(expected);
});
