/*
 * Turns the outcomes of opening the service and the libraries into at most one notice for the
 * operator. The outcomes first become a flat list of entries, with the service in front. No entry
 * gives no notice, a single one gets wording of its own, and several are grouped by outcome into
 * one sentence per group plus a single closing piece of advice. The wording tables are shared by
 * both paths.
 */
import type { LibraryOpenOutcome, OpenOutcome, ToldOutcome } from '@shared/databases/openOutcome';

export interface OpenOutcomes {
  /** What opening the saved service found. */
  openOutcome?: OpenOutcome;
  libraryOpenOutcomes?: readonly LibraryOpenOutcome[];
  /**
   * Read only when the service's backup is the sole entry. Without a usable time the notice speaks
   * of the newest backup.
   */
  savedAt?: string | number | null;
}

export interface OpenOutcomeNotice {
  /**
   * Error when anything started empty, otherwise warning.
   */
  level: 'error' | 'warning';
  title: string;
  description: string;
  /** The notice already speaks of the service, so no second notice should. */
  coversService: boolean;
}

interface Entry {
  data: keyof typeof NOUNS;
  outcome: ToldOutcome;
}

type Wording = Pick<OpenOutcomeNotice, 'title' | 'description'>;

/**
 * All are plural, because the sentences around them say "need" and "them". They start in lower
 * case, and subject raises the first letter where one opens a sentence.
 */
const NOUNS = {
  service: 'your service slides',
  songs: 'your songs and slide decks',
  presets: 'your presets',
};

const EMPTY_SUFFIXES = {
  service: ', so the service starts empty',
  songs: ', so the library starts empty',
  presets: ', so only the preset files on this computer are listed',
};

/** In order of precedence: when outcomes differ, the gravest has the last word. */
const CLOSINGS: Record<ToldOutcome, string> = {
  'started-empty': 'Contact support before you rebuild anything, as some of it may still be recoverable.',
  'kept-as-is': 'Contact support when you have a moment.',
  unavailable: 'Close any program that may be using them, then restart Orvane.',
  'restored-from-backup': 'Check your most recent changes before the service.',
};

/** One notice that explains, in a volunteer's words, every database that did not open normally. */
export function openOutcomeNotice({
  openOutcome,
  libraryOpenOutcomes = [],
  savedAt,
}: OpenOutcomes): OpenOutcomeNotice | null {
  const entries: Entry[] = libraryOpenOutcomes.map(({ database, outcome }) => ({ data: database, outcome }));
  // The service's other outcomes add no entry, so with no library entries they lead to null.
  const coversService = openOutcome === 'restored-from-backup' || openOutcome === 'started-empty';
  // Put in front so that the service is named first in any sentence it shares with the libraries.
  if (coversService) entries.unshift({ data: 'service', outcome: openOutcome });

  const [first] = entries;
  if (!first) return null;

  const level = entries.some(({ outcome }) => outcome === 'started-empty') ? 'error' : 'warning';
  if (entries.length > 1) return { level, coversService, ...describeSeveral(entries) };
  // With a single entry, coversService also tells whether that entry is the service.
  return {
    level,
    coversService,
    ...(coversService ? describeService(first, savedAt) : describeLibrary(first)),
  };
}

function describeService({ outcome }: Entry, savedAt: OpenOutcomes['savedAt']): Wording {
  if (outcome === 'started-empty') {
    return {
      title: "Your saved service couldn't be opened",
      description: `It was damaged and there was no backup to open. ${CLOSINGS[outcome]}`,
    };
  }

  // NaN gives an invalid date for a missing time. Passing null straight to Date would give the
  // start of 1970 and a false weekday.
  const time = new Date(savedAt ?? Number.NaN);
  const backup = Number.isNaN(time.getTime())
    ? 'the newest backup'
    : `the backup from ${time.toLocaleString(undefined, { weekday: 'long', hour: 'numeric', minute: '2-digit' })}`;
  return {
    title: 'We opened your backup',
    description: `Your saved service couldn't be read, so we opened ${backup}. Check your slides before the service.`,
  };
}

/**
 * Words a single library's outcome. The closing advice is the same text that describeSeveral picks
 * from.
 */
function describeLibrary(entry: Entry): Wording {
  const closing = CLOSINGS[entry.outcome];

  switch (entry.outcome) {
    case 'restored-from-backup':
      return { title: 'We opened your backup', description: `${restoredSentence([entry])} ${closing}` };
    case 'started-empty':
      return {
        title: `${subject([entry])} couldn't be opened`,
        description: `There was no backup to open${EMPTY_SUFFIXES[entry.data]}. ${closing}`,
      };
    case 'kept-as-is':
      return {
        title: `${subject([entry])} need a repair`,
        description: `They're all here and you can keep using them. ${closing}`,
      };
    case 'unavailable':
      return { title: `We couldn't open ${NOUNS[entry.data]}`, description: `Nothing was lost. ${closing}` };
  }
}

function describeSeveral(entries: Entry[]): Wording {
  // An outcome without entries has no key in the result. Its sentence below is then undefined and
  // gets filtered out, and the check for the closing can rely on the key alone.
  const groups = Object.groupBy(entries, ({ outcome }) => outcome);
  const {
    'restored-from-backup': restored,
    'kept-as-is': kept,
    unavailable,
    'started-empty': empty,
  } = groups;

  // Sentences run from mildest to gravest, while the closing is the first in the table whose
  // outcome occurred. With songs unavailable and presets started empty, the songs' sentence comes
  // first, then the presets' one, then only the advice about contacting support before rebuilding.
  const sentences = [
    restored && restoredSentence(restored),
    kept && `${subject(kept)} need a repair, but everything in them is still here.`,
    unavailable && `${subject(unavailable)} didn't open this time, but nothing was lost.`,
    empty && `${subject(empty)} couldn't be opened, and there was no backup to open.`,
    Object.entries(CLOSINGS).find(([outcome]) => outcome in groups)?.[1],
  ];
  return {
    title:
      restored?.length === entries.length ? 'We opened your backups' : 'Some of your work needs attention',
    description: sentences.filter(Boolean).join(' '),
  };
}

/**
 * The time is left out here, as the entries may come from different backups.
 */
function restoredSentence(entries: Entry[]): string {
  return `${subject(entries)} couldn't be read, so we opened the newest ${entries.length > 1 ? 'backups' : 'backup'}.`;
}

/** The entries' nouns as the start of a sentence. */
function subject(entries: Entry[]): string {
  // Two nouns are joined by "and", three by commas and a final "and". The locale is fixed because
  // the text around them is English.
  const nouns = new Intl.ListFormat('en').format(entries.map(({ data }) => NOUNS[data]));
  return nouns.charAt(0).toUpperCase() + nouns.slice(1);
}
