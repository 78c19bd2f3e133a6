/*
 * Describes the text roles: labels, sample text, icons, colours, and flags for the picker and the
 * stream. Roles are written in a short form in one list per group, and `defineRole` expands them
 * when the module loads. The expanded records form a single array, from which both the picker's
 * list and the lookup map are built. The exported lookups go through `roleInfoOf`, so they share
 * its fallback to plain text.
 */
import { SAMPLE_CONTENT } from './sampleContent';
import { INDEXED_LYRIC_ROLES, type TextRole } from './textRole';

export type RoleGroup = 'General' | 'Scripture' | 'Worship' | 'Presentation';
export type RolePresetType = 'verse' | 'song' | 'slide';
export type RoleIcon =
  | 'Type'
  | 'BookOpen'
  | 'Bookmark'
  | 'Languages'
  | 'Copyright'
  | 'Music'
  | 'Heading'
  | 'Hash'
  | 'Tag'
  | 'AlignLeft'
  | 'Quote'
  | 'StickyNote';

export interface RoleInfo {
  value: TextRole;
  label: string;
  description: string;
  group: RoleGroup;
  /** Shown by a box that has no content of its own. */
  sampleText: string;
  /**
   * True keeps the role out of `pickerRoles`.
   */
  isSystemRole: boolean;
  streamBehavior: { hiddenByDefault: boolean; isPrimaryContent: boolean };
  /**
   * Follows from the group, not from the role's name: "passage-text" gives "slide" because it
   * belongs to Presentation. "plain-text" has none.
   */
  indicatesPresetType?: RolePresetType;
  icon: RoleIcon;
  colorClass: string;
  bgColorClass: string;
}

const TONES = {
  verse: { colorClass: 'text-verse', bgColorClass: 'bg-verse/15' },
  scripture: { colorClass: 'text-scripture', bgColorClass: 'bg-scripture/15' },
  song: { colorClass: 'text-song', bgColorClass: 'bg-song/15' },
  slide: { colorClass: 'text-slide', bgColorClass: 'bg-slide/15' },
  plain: { colorClass: 'text-secondary', bgColorClass: 'bg-surface-3' },
  quiet: { colorClass: 'text-tertiary', bgColorClass: 'bg-surface-3' },
};

/**
 * `defineRole` copies `presetType` into each role of the group, so a change here alters what those
 * roles say about a preset's type.
 */
export const ROLE_GROUPS: Record<
  RoleGroup,
  { icon: RoleIcon; colorClass: string; presetType?: RolePresetType }
> = {
  General: { icon: 'Type', colorClass: TONES.plain.colorClass },
  Scripture: { icon: 'BookOpen', colorClass: TONES.scripture.colorClass, presetType: 'verse' },
  Worship: { icon: 'Music', colorClass: TONES.song.colorClass, presetType: 'song' },
  Presentation: { icon: 'Heading', colorClass: TONES.slide.colorClass, presetType: 'slide' },
};

/**
 * The short form of a role. The flags can only be true or absent, and absent means false.
 */
interface RoleDefinition extends Pick<RoleInfo, 'value' | 'label' | 'description' | 'sampleText' | 'icon'> {
  tone: keyof typeof TONES;
  system?: true;
  primary?: true;
  hiddenOnStream?: true;
}

/**
 * The shorthand members are taken out first so that they do not end up in the result.
 * "song-number", for example, becomes a system role that is hidden on the stream, is not primary
 * content, indicates "song" and carries the quiet classes.
 */
function defineRole(
  group: RoleGroup,
  { tone, system, primary, hiddenOnStream, ...role }: RoleDefinition,
): RoleInfo {
  return {
    ...role,
    ...TONES[tone],
    group,
    isSystemRole: system ?? false,
    streamBehavior: { hiddenByDefault: hiddenOnStream ?? false, isPrimaryContent: primary ?? false },
    indicatesPresetType: ROLE_GROUPS[group].presetType,
  };
}

/**
 * Kept as a constant of its own because it is both a listed role and the answer for unknown ones.
 */
const PLAIN_TEXT = defineRole('General', {
  value: 'plain-text',
  label: 'Plain text',
  description: 'Generic text with no semantic role',
  sampleText: 'Sample Text',
  icon: 'Type',
  tone: 'plain',
});

const SCRIPTURE_ROLES: RoleDefinition[] = [
  {
    value: 'verse',
    label: 'Verse text',
    description: 'Bible verse scripture content',
    sampleText: SAMPLE_CONTENT.verse,
    icon: 'BookOpen',
    tone: 'verse',
    primary: true,
  },
  {
    value: 'verse-address',
    label: 'Verse reference',
    description: 'Book, chapter & verse',
    sampleText: SAMPLE_CONTENT.reference,
    icon: 'Bookmark',
    tone: 'scripture',
    primary: true,
  },
  {
    value: 'verse-version',
    label: 'Bible version',
    description: 'Translation name (KJV, NIV, etc.)',
    sampleText: 'KJV',
    icon: 'Languages',
    tone: 'scripture',
  },
  {
    value: 'verse-copyright',
    label: 'Bible copyright',
    description: "The translation's copyright notice, as its licence requires",
    sampleText: '',
    icon: 'Copyright',
    tone: 'quiet',
  },
];

/**
 * Matched by position to `INDEXED_LYRIC_ROLES`, so both need the same length; a ninth role would
 * be described as "undefined lyric line".
 */
const ORDINALS = ['First', 'Second', 'Third', 'Fourth', 'Fifth', 'Sixth', 'Seventh', 'Eighth'];
/**
 * Only the first four indexed lines find a sample here; lines five to eight fall back to an empty
 * text. "song-lyrics" joins the first two.
 */
const SAMPLE_LINES = [
  'Amazing grace, how sweet the sound',
  'That saved a wretch like me',
  'I once was lost, but now am found',
  'Was blind, but now I see',
] as const;
/**
 * Shared by the single line, the eight indexed lines and the bar. `as const` keeps the icon, tone
 * and flags as literal types; widened to string and boolean, they would not fit `RoleDefinition`.
 * As system roles, these ten stay out of the picker, which leaves "song-lyrics" as the lyric role
 * to choose.
 */
const LYRIC_LINE = { icon: 'Music', tone: 'song', system: true, primary: true } as const;

const WORSHIP_ROLES: RoleDefinition[] = [
  {
    value: 'song-lyrics',
    label: 'Song lyrics',
    description: 'Main lyrics content',
    sampleText: SAMPLE_LINES.slice(0, 2).join('\n'),
    icon: 'Music',
    tone: 'song',
    primary: true,
  },
  {
    value: 'song-title',
    label: 'Song title',
    description: 'Name of the song',
    sampleText: 'Amazing Grace',
    icon: 'Heading',
    tone: 'song',
    primary: true,
  },
  {
    value: 'song-copyright',
    label: 'Copyright / CCLI',
    description: 'Copyright and licensing info',
    sampleText: 'CCLI License #12345',
    icon: 'Copyright',
    tone: 'quiet',
  },
  {
    value: 'song-number',
    label: 'Hymn number',
    description: 'Hymnal or catalog number',
    sampleText: '#234',
    icon: 'Hash',
    tone: 'quiet',
    system: true,
    hiddenOnStream: true,
  },
  {
    value: 'song-section',
    label: 'Song section',
    description: 'Section label (Verse 1, Chorus, etc.)',
    sampleText: 'Verse 1',
    icon: 'Tag',
    tone: 'quiet',
    system: true,
    hiddenOnStream: true,
  },
  {
    value: 'song-lyric-line',
    label: 'Lyric line',
    description: 'Individual lyric line (multi-line layout)',
    sampleText: SAMPLE_LINES[2],
    ...LYRIC_LINE,
  },
  ...INDEXED_LYRIC_ROLES.map((value, index) => ({
    value,
    label: `Lyric line ${index + 1}`,
    description: `${ORDINALS[index]} lyric line in indexed layout`,
    sampleText: SAMPLE_LINES[index] ?? '',
    ...LYRIC_LINE,
  })),
  {
    value: 'song-bar',
    label: 'Lyric bar',
    description: 'Individual lyric line (multi-bar)',
    sampleText: SAMPLE_LINES[2],
    ...LYRIC_LINE,
  },
];

/**
 * The passage roles belong here rather than to Scripture, so they indicate a slide preset.
 * "slide-notes" and "slide-text" get the same type from the group, but `roleContentTypes` excludes
 * them by name because no content fills them.
 */
const PRESENTATION_ROLES: RoleDefinition[] = [
  {
    value: 'slide-title',
    label: 'Slide title',
    description: 'Primary heading for slides',
    sampleText: 'The Cross of Christ',
    icon: 'Heading',
    tone: 'slide',
    primary: true,
  },
  {
    value: 'slide-subtitle',
    label: 'Slide subtitle',
    description: 'Secondary heading',
    sampleText: 'A Message of Hope',
    icon: 'Type',
    tone: 'slide',
  },
  {
    value: 'slide-body',
    label: 'Body text',
    description: 'Main content area',
    sampleText: [
      '1. Trust in the Lord with all thine heart',
      '2. Lean not unto thine own understanding',
      '3. In all thy ways acknowledge Him',
    ].join('\n'),
    icon: 'AlignLeft',
    tone: 'slide',
    primary: true,
  },
  {
    value: 'slide-quote',
    label: 'Quote / caption',
    description: 'Quoted text, typically italicized',
    sampleText: `"${SAMPLE_CONTENT.quote}" — ${SAMPLE_CONTENT.quoteReference}`,
    icon: 'Quote',
    tone: 'plain',
  },
  {
    value: 'passage-text',
    label: 'Passage text',
    description: 'Authored sermon passage body text',
    sampleText: 'For God so loved the world, that he gave his only begotten Son...',
    icon: 'BookOpen',
    tone: 'slide',
    primary: true,
  },
  {
    value: 'passage-address',
    label: 'Passage reference',
    description: 'Authored sermon passage reference',
    sampleText: SAMPLE_CONTENT.referenceWithVersion,
    icon: 'Bookmark',
    tone: 'slide',
  },
  {
    value: 'slide-notes',
    label: 'Speaker notes',
    description: 'Internal notes, hidden from output',
    sampleText: '[Speaker notes - not shown to audience]',
    icon: 'StickyNote',
    tone: 'quiet',
    system: true,
    hiddenOnStream: true,
  },
  {
    value: 'slide-text',
    label: 'Generic slide text',
    description: 'Generic text for slides',
    sampleText: 'Text content',
    icon: 'Type',
    tone: 'slide',
    system: true,
  },
];

/**
 * The order here is also the picker's order, since filtering preserves it. The types do not demand
 * completeness: a role added to `TEXT_ROLE_IDS` but not defined here still compiles and is then
 * described as plain text.
 */
const TEXT_ROLES: readonly RoleInfo[] = [
  PLAIN_TEXT,
  ...SCRIPTURE_ROLES.map((role) => defineRole('Scripture', role)),
  ...WORSHIP_ROLES.map((role) => defineRole('Worship', role)),
  ...PRESENTATION_ROLES.map((role) => defineRole('Presentation', role)),
];

/** The roles a person picks from; the system roles are placed by the program. */
export const pickerRoles: readonly RoleInfo[] = TEXT_ROLES.filter((role) => !role.isSystemRole);

/**
 * Undefined is allowed as a key type so that a node's missing role can be looked up without a
 * check; it matches nothing and reaches the fallback. If two definitions shared an id, the later
 * one would win.
 */
const ROLES_BY_ID = new Map<string | undefined, RoleInfo>(TEXT_ROLES.map((role) => [role.value, role]));

/** An unknown role is described as plain text. */
export function roleInfoOf(role: string | undefined): RoleInfo {
  // Callers receive the registry's own object, not a copy, so changing it would change the role
  // everywhere.
  return ROLES_BY_ID.get(role) ?? PLAIN_TEXT;
}

/**
 * An unknown or missing role gives "Sample Text", the sample of plain text.
 */
export function roleDefaultText(role: string | undefined): string {
  return roleInfoOf(role).sampleText;
}

/**
 * True for "song-number", "song-section" and "slide-notes"; an unknown role counts as shown.
 */
export function isRoleHiddenOnLiveStream(role: string | undefined): boolean {
  return roleInfoOf(role).streamBehavior.hiddenByDefault;
}
