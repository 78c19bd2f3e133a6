/*
 * Decides whether a folder of presets is a theme, puts a theme's layouts in order, and picks the
 * layout for a slide. The pick scores every configured layout by the roles it shares with the
 * slide. Equal scores go to the earlier layout, so the order of the list passed in matters.
 */
import type { TextRole } from '@shared/presets/roles/textRole';

export interface LayoutConfig {
  /** The roles that the layout is made for, those it also carries, and those it can stand in for. */
  primaryRoles?: TextRole[];
  secondaryRoles?: TextRole[];
  fallbackFor?: TextRole[];
  priority?: number;
}

/** One preset of a theme. */
export interface ThemeLayout {
  id: string;
  name: string;
  layoutConfig?: LayoutConfig;
  isDefaultLayout?: boolean;
  thumbnailUrl?: string;
}

export interface ThemeFolder {
  id: string;
  name: string;
  isTheme?: boolean;
}

/** A folder whose presets are the layouts of one design. */
export interface PresetTheme extends ThemeFolder {
  isTheme: true;
  defaultLayoutId?: string;
  thumbnailUrl?: string;
  updatedAt?: string;
}

export interface DeckSlide {
  id: string;
  roles: TextRole[];
}

interface Fit {
  score: number;
  matchType: 'exact' | 'partial' | 'fallback' | 'default';
  matchedRoles: TextRole[];
}

export interface LayoutMatch extends Omit<Fit, 'score'> {
  layoutId: string;
  layoutName: string;
  /** From 0 to 100. */
  confidence: number;
}

/**
 * Anchored at the end: "Easter Series" matches, "Series for Easter" does not.
 */
const THEME_NAME = /(theme|series|kit|collection|pack|layouts?|templates?)$/i;
const NO_FIT: Fit = { score: 0, matchType: 'default', matchedRoles: [] };

const DEFAULT_CONFIGS = new Map<string, LayoutConfig>([
  ['verse', { primaryRoles: ['verse', 'verse-address'], secondaryRoles: ['slide-quote'], priority: 9 }],
  ['song', { primaryRoles: ['song-lyrics'], secondaryRoles: ['song-title', 'song-copyright'], priority: 9 }],
  ['sermon', { primaryRoles: ['slide-title', 'slide-body'], fallbackFor: ['plain-text'], priority: 5 }],
]);

export const defaultLayoutConfigFor = (kind: string): LayoutConfig | undefined => DEFAULT_CONFIGS.get(kind);

export function themeFromFolder(
  { id, name, isTheme }: ThemeFolder,
  layouts: readonly ThemeLayout[],
): PresetTheme | undefined {
  const configured = layouts.filter((layout) => layout.layoutConfig);
  const looksLikeTheme = configured.length >= 2 || (layouts.length > 0 && THEME_NAME.test(name.trim()));
  // An explicit `isTheme`, even false, overrules the guess from layouts and name.
  if (!(isTheme ?? looksLikeTheme)) return undefined;

  // A theme marked as such may have no layouts, and then has neither default nor thumbnail.
  const standard = layouts.find((layout) => layout.isDefaultLayout) ?? configured[0] ?? layouts[0];
  return { id, name, isTheme: true, defaultLayoutId: standard?.id, thumbnailUrl: standard?.thumbnailUrl };
}

export function themeLayoutsOf(
  themeId: string,
  layoutsByFolder: ReadonlyMap<string, ThemeLayout[]>,
): ThemeLayout[] {
  const layouts = layoutsByFolder.get(themeId) ?? [];
  const priorityOf = (layout: ThemeLayout) => layout.layoutConfig?.priority ?? 0;
  // Filtering makes a new array, so the sort leaves the map's own list untouched. The default
  // comes first, then the higher priority, then the name.
  const configured = layouts
    .filter((layout) => layout.layoutConfig)
    .sort(
      (a, b) =>
        Number(b.isDefaultLayout ?? false) - Number(a.isDefaultLayout ?? false) ||
        priorityOf(b) - priorityOf(a) ||
        a.name.localeCompare(b.name),
    );

  return configured.length > 0 ? configured : layouts;
}

/**
 * Rates one layout for a slide's roles. Primary roles are tried first, then secondary ones, then
 * those it can stand in for.
 */
function fitOf(roles: readonly TextRole[], config: LayoutConfig): Fit {
  const { primaryRoles = [], secondaryRoles = [], fallbackFor = [], priority = 0 } = config;
  const among = (wanted: TextRole[]) => roles.filter((role) => wanted.includes(role));
  const [primary, secondary, fallback] = [among(primaryRoles), among(secondaryRoles), among(fallbackFor)];
  const standIn: Fit =
    fallback.length > 0 ? { score: 25, matchType: 'fallback', matchedRoles: fallback } : NO_FIT;
  // A layout made only to stand in gets a flat 25 or nothing, without the bonus for priority.
  if (roles.length === 0 || (primaryRoles.length === 0 && fallbackFor.length > 0)) return standIn;

  // Small enough at the built-in priorities to separate near equals: 9 adds just 0.9.
  const bonus = 0.1 * priority;
  // The share of wanted roles found sets the score. One of two primary roles at priority 9 gives
  // 0.5 × 75 + 0.9 = 38.4.
  const partial = (matchedRoles: TextRole[], wanted: TextRole[], worth: number): Fit => ({
    score: (matchedRoles.length / wanted.length) * worth + bonus,
    matchType: 'partial',
    matchedRoles,
  });

  if (primary.length > 0) {
    // Exact means that the slide has all primary roles; further roles on the slide do not count
    // against it.
    const isExact = primaryRoles.every((role) => roles.includes(role));
    return isExact
      ? { score: 100 + bonus, matchType: 'exact', matchedRoles: primary }
      : partial(primary, primaryRoles, 75);
  }
  return secondary.length > 0
    ? partial(secondary, secondaryRoles, 50)
    : { ...standIn, score: standIn.score + bonus };
}

/** The layout whose roles fit the slide best; the earlier of equals, and the default when nothing scores. */
export function pickThemeLayout(
  slide: DeckSlide,
  layouts: readonly ThemeLayout[],
  defaultLayoutId?: string,
): LayoutMatch {
  // Layouts without a configuration are not scored, but can still be chosen as the default below.
  const [best] = layouts
    .flatMap((layout) => (layout.layoutConfig ? { layout, ...fitOf(slide.roles, layout.layoutConfig) } : []))
    .sort((a, b) => b.score - a.score);
  // A given id replaces the flag altogether. If no layout has that id, the first one is used.
  const standard = layouts.find((layout) =>
    defaultLayoutId ? layout.id === defaultLayoutId : layout.isDefaultLayout,
  );
  // With no layouts at all, the answer has an empty id and the name "None". An exact match can
  // score above 100, so confidence is capped.
  const { layout, score, ...match } = best?.score ? best : { layout: standard ?? layouts[0], ...NO_FIT };

  return {
    layoutId: layout?.id ?? '',
    layoutName: layout?.name ?? 'None',
    confidence: Math.min(100, Math.round(score)),
    ...match,
  };
}
