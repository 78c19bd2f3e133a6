import { compareDottedVersions } from '@/stores/guides/guideMarks';
import type { TourId } from '@/utils/guides/tours';

interface WhatsNewEntry {
  version: string;
  title: string;
  bullets: readonly string[];
  tourId?: TourId;
}

/** One for each release with something to tell. Whoever starts with that release is welcomed instead. */
export const WHATS_NEW_ENTRIES: readonly WhatsNewEntry[] = [
  {
    version: '0.1.0',
    title: 'Help is in the top bar',
    bullets: [
      'A checklist leads through your first service.',
      'Short tours point at the real buttons.',
      'The most common answers work without the internet.',
    ],
    tourId: 'first-launch',
  },
];

/** The newest that this version has and the operator has not seen. */
export function pickWhatsNewEntry(
  appVersion: string,
  lastSeen: string | null,
  entries: readonly WhatsNewEntry[],
): WhatsNewEntry | null {
  const unseen = entries.filter(
    ({ version }) =>
      compareDottedVersions(version, appVersion) <= 0 &&
      (lastSeen === null || compareDottedVersions(version, lastSeen) > 0),
  );

  return unseen.reduce<WhatsNewEntry | null>(
    (newest, entry) => (newest && compareDottedVersions(entry.version, newest.version) <= 0 ? newest : entry),
    null,
  );
}
