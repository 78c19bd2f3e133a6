import type { SectionType } from '../sections';

type ByType<Value> = Partial<Record<SectionType, Value>>;

/** How this church names sections, counted in songs. */
export interface SectionProfile {
  songs: number;
  /** From the type that was detected to the types that the operator used for it. */
  roleNames: ByType<ByType<number>>;
  /** Whether the only section of a type in a song was given a number. */
  loneNumbered: ByType<{ numbered: number; plain: number }>;
}

let profileSource: (() => SectionProfile) | undefined;

/** The song library offers its habits to every labelling that brings no profile of its own. */
export function registerSectionProfileSource(source: () => SectionProfile): void {
  profileSource = source;
}

export function librarySectionProfile(): SectionProfile | undefined {
  return profileSource?.();
}

const MIN_HABIT_SONGS = 3;
const MIN_HABIT_SHARE = 0.6;

/** The sections that churches call by different names. A verse and a chorus are what they are. */
const RENAMEABLE: readonly SectionType[] = [
  'pre-chorus',
  'bridge',
  'tag',
  'ending',
  'intro',
  'outro',
  'vamp',
  'turnaround',
];

const isHabit = (songs: number, total: number) =>
  songs >= MIN_HABIT_SONGS && songs / total >= MIN_HABIT_SHARE;

export function numbersLoneSection(profile: SectionProfile | undefined, type: SectionType): boolean {
  const { numbered = 0, plain = 0 } = profile?.loneNumbered[type] ?? {};
  return isHabit(numbered, numbered + plain);
}

export function customaryTypeOf(profile: SectionProfile | undefined, type: SectionType): SectionType {
  if (!RENAMEABLE.includes(type)) return type;

  const names = profile?.roleNames[type] ?? {};
  const total = Object.values(names).reduce((sum, songs) => sum + songs, 0);
  return RENAMEABLE.find((name) => isHabit(names[name] ?? 0, total)) ?? type;
}
