/*
 * Checks which outcomes of opening the databases deserve a notice and how that notice reads. The
 * table covers the service alone, a library alone and mixtures, where the sentences are joined and
 * the gravest outcome sets the closing advice.
 */
import type { LibraryOpenOutcome } from '@shared/databases/openOutcome';
import { expect, it } from 'vitest';
import { type OpenOutcomes, openOutcomeNotice } from './openOutcomeNotice';

/**
 * Builders for one library's outcome, so the table shows only what differs between the cases.
 */
const songs = (outcome: LibraryOpenOutcome['outcome']): LibraryOpenOutcome => ({
  database: 'songs',
  outcome,
  setAside: false,
});
const presets = (outcome: LibraryOpenOutcome['outcome']): LibraryOpenOutcome => ({
  ...songs(outcome),
  database: 'presets',
});

// For the service, only a restored backup or an empty start is told here. The same words for a
// library, such as unavailable, do give a notice.
it.each(['opened', 'repaired', 'kept-as-is', 'unavailable'] as const)(
  'says nothing of a service that was %s',
  (openOutcome) => {
    expect(openOutcomeNotice({ openOutcome })).toBeNull();
  },
);

// Each row holds the outcomes, the title, a pattern for the description, the level, and whether
// the service is covered. A time that cannot be parsed falls back to the newest backup. The valid
// one has no offset, so it is read as local time and its weekday holds in every time zone.
// Patterns that end in $ check which closing advice won.
it.each<[OpenOutcomes, string, RegExp, string, boolean]>([
  [
    { openOutcome: 'restored-from-backup', savedAt: 'never' },
    'We opened your backup',
    /the newest backup/,
    'warning',
    true,
  ],
  [
    { openOutcome: 'restored-from-backup', savedAt: '2026-11-08T12:00:00' },
    'We opened your backup',
    /from Sunday/,
    'warning',
    true,
  ],
  [
    { libraryOpenOutcomes: [presets('unavailable')] },
    "We couldn't open your presets",
    /^Nothing was lost/,
    'warning',
    false,
  ],
  [
    { libraryOpenOutcomes: [songs('restored-from-backup'), presets('restored-from-backup')] },
    'We opened your backups',
    /decks and your presets couldn't be read/,
    'warning',
    false,
  ],
  [
    { openOutcome: 'restored-from-backup', libraryOpenOutcomes: [songs('kept-as-is')] },
    'Some of your work needs attention',
    /newest backup\. Your songs .* need a repair.* when you have a moment\.$/,
    'warning',
    true,
  ],
  [
    { libraryOpenOutcomes: [songs('unavailable'), presets('started-empty')] },
    'Some of your work needs attention',
    /recoverable\.$/,
    'error',
    false,
  ],
])('explains %j', (outcomes, title, description, level, coversService) => {
  expect(openOutcomeNotice(outcomes)).toEqual({
    title,
    description: expect.stringMatching(description),
    level,
    coversService,
  });
});
