/*
 * Maps roles to the place in a slide's content that fills them and to the default box and text
 * size they start with. Positions and sizes are fractions, so one table serves any canvas, and
 * `defaultFontSizeOf` turns a size into whole units. The eight indexed lyric roles are generated
 * from their list: their centres run from 0.2 to 0.9 down the canvas in steps of 0.1, and at a
 * height of 0.08 they do not overlap.
 */
import { INDEXED_LYRIC_ROLES, type TextRole } from './textRole';

export interface RoleBinding {
  /** Where in a slide's content the role reads. Roles with one path compete for one box. */
  payloadPath: string;
  streamVisible: boolean;
  /** In canvas fractions; `x` and `y` give the centre of the box, unlike a node's. */
  defaultPosition: { x: number; y: number; width: number; height: number };
  /** A fraction of the canvas height. */
  defaultFontSizePercent: number;
}

/**
 * The tuple is centre x, centre y, width, height, in that order. Roles show on the stream unless
 * the last argument is false.
 */
function bind(
  payloadPath: string,
  [x, y, width, height]: [number, number, number, number],
  defaultFontSizePercent: number,
  streamVisible = true,
): RoleBinding {
  return { payloadPath, streamVisible, defaultPosition: { x, y, width, height }, defaultFontSizePercent };
}

/**
 * Also the fallback for roles without a binding. Its box runs from 0.075 to 0.925 across and from
 * 0.25 to 0.75 down.
 */
const PLAIN_TEXT = bind('data.primary', [0.5, 0.5, 0.85, 0.5], 0.04);
const SCRIPTURE_TEXT = bind('data.primary', [0.5, 0.45, 0.9, 0.4], 0.05);
/**
 * Spans 0.81 to 0.89 down the canvas, clear of the scripture text, which ends at 0.65.
 */
const SCRIPTURE_ADDRESS = bind('data.secondary', [0.5, 0.85, 0.6, 0.08], 0.025);
const LYRIC_LINE = bind('data.meta.lyricLines', [0.5, 0.5, 0.8, 0.15], 0.04);

/** The roles that content fills. */
export const ROLE_BINDINGS: Readonly<Partial<Record<TextRole, RoleBinding>>> = {
  verse: SCRIPTURE_TEXT,
  'verse-address': SCRIPTURE_ADDRESS,
  'verse-version': bind('data.tertiary', [0.5, 0.92, 0.3, 0.05], 0.018, false),
  'verse-copyright': bind('data.copyright', [0.85, 0.97, 0.28, 0.03], 0.012),
  'song-lyrics': bind('data.primary', [0.5, 0.5, 0.85, 0.6], 0.045),
  'song-lyric-line': LYRIC_LINE,
  ...Object.fromEntries(
    INDEXED_LYRIC_ROLES.map((role, index) => [
      role,
      bind(`fields.${role}`, [0.5, (index + 2) / 10, 0.8, 0.08], 0.04),
    ]),
  ),
  'song-bar': LYRIC_LINE,
  'song-title': bind('data.secondary', [0.5, 0.1, 0.8, 0.1], 0.035),
  'song-copyright': bind('data.tertiary', [0.5, 0.95, 0.8, 0.04], 0.015),
  'song-number': bind('data.quaternary', [0.9, 0.05, 0.15, 0.05], 0.02, false),
  'song-section': bind('sequence.sectionName', [0.1, 0.05, 0.2, 0.05], 0.018, false),
  'slide-body': bind('data.primary', [0.5, 0.55, 0.85, 0.5], 0.04),
  'slide-title': bind('data.secondary', [0.5, 0.15, 0.8, 0.12], 0.055),
  'slide-subtitle': bind('data.tertiary', [0.5, 0.25, 0.7, 0.08], 0.03),
  'slide-quote': bind('data.primary', [0.5, 0.5, 0.75, 0.4], 0.038),
  'passage-text': SCRIPTURE_TEXT,
  'passage-address': SCRIPTURE_ADDRESS,
  'plain-text': PLAIN_TEXT,
};

export function defaultFontSizeOf(role: TextRole, canvasHeight: number): number {
  // At a height of 1080, "verse" gives 0.05 × 1080 = 54. An unbound role such as "slide-notes"
  // uses 0.04, and 43.2 rounds to 43.
  return Math.round((ROLE_BINDINGS[role] ?? PLAIN_TEXT).defaultFontSizePercent * canvasHeight);
}
