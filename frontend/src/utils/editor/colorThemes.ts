/**
 * Holds the fixed list of colour themes and looks one up by its id. Each theme is built from a
 * plain label-to-hex record, which a small helper turns into an ordered array of colours. The
 * standard theme has a constant of its own because it is both the first entry of the list and the
 * answer for an id that matches nothing.
 */
export interface ThemeColor {
  hex: string;
  label: string;
}

export interface ColorTheme {
  id: string;
  name: string;
  description: string;
  colors: ThemeColor[];
}

/**
 * Colours keep the order in which the record lists them, as none of the labels is a whole number.
 * Labels are record keys, so within one theme each must be unique, while a hex may repeat.
 */
function theme(id: string, name: string, description: string, colors: Record<string, string>): ColorTheme {
  return { id, name, description, colors: Object.entries(colors).map(([label, hex]) => ({ hex, label })) };
}

const STANDARD_THEME = theme('standard', 'Standard', 'Classic neutrals and primary colors', {
  White: '#FFFFFF',
  Black: '#000000',
  Gray: '#9CA3AF',
  Red: '#EF4444',
  Orange: '#F97316',
  Yellow: '#F59E0B',
  Green: '#10B981',
  Blue: '#3B82F6',
  Indigo: '#6366F1',
  Purple: '#8B5CF6',
  Pink: '#EC4899',
});

/**
 * The lookup takes the first match, so a second theme with an id already in use could not be
 * reached by it.
 */
export const COLOR_THEMES: readonly ColorTheme[] = [
  STANDARD_THEME,
  theme('sunday', 'Sunday Morning', 'Clean, minimal, trustworthy', {
    Background: '#FFFFFF',
    Surface: '#F4F4F5',
    Text: '#09090B',
    Accent: '#2563EB',
    Highlight: '#DC2626',
  }),
  theme('creation', 'Creation', 'Earthy, natural, organic', {
    Background: '#EBE5CE',
    Surface: '#3F403B',
    Text: '#2C2E27',
    Accent: '#A45D3F',
    Highlight: '#849669',
  }),
  theme('midnight', 'Midnight', 'Dark mode, cosmic, contemplative', {
    Background: '#0F172A',
    Surface: '#1E1B4B',
    Text: '#F8FAFC',
    Accent: '#818CF8',
    Highlight: '#2DD4BF',
  }),
  theme('youth', 'Youth Night', 'Bold neons, energetic, modern', {
    Background: '#111111',
    'Neon Yellow': '#CCFF00',
    'Neon Pink': '#FF00FF',
    'Neon Cyan': '#00FFFF',
    Text: '#FFFFFF',
  }),
  theme('liturgy', 'Modern Liturgy', 'Regal, reverent, traditional', {
    Background: '#4A0404',
    Surface: '#1A0526',
    Gold: '#F3E5AB',
    Accent: '#C0A062',
    Text: '#FFFFFF',
  }),
  theme('film', 'Film Grain', 'Nostalgic, warm, cinematic', {
    Background: '#1C1917',
    Text: '#E7E5E4',
    Accent: '#F97316',
    Muted: '#78716C',
    Highlight: '#FEF3C7',
  }),
  theme('oceanic', 'Oceanic', 'Calming blues, baptism, peace', {
    Deep: '#082F49',
    Background: '#0C4A6E',
    Accent: '#0284C7',
    Highlight: '#38BDF8',
    Text: '#E0F2FE',
  }),
  theme('advent', 'Advent', 'Purple, pink, white - liturgical', {
    Background: '#581C87',
    Accent: '#A21CAF',
    Pink: '#F9A8D4',
    Text: '#FFFFFF',
    Deep: '#1E1B4B',
  }),
  theme('easter', 'Easter', 'Bright, hopeful, resurrection', {
    Background: '#FFFFFF',
    Yellow: '#FEF08A',
    Green: '#86EFAC',
    Pink: '#F9A8D4',
    Blue: '#7DD3FC',
  }),
];

/**
 * Gives a theme for any input: undefined and an unknown id both yield the standard one. The match
 * is exact, so "Film" does not find "film".
 */
export function colorThemeOf(id: string | undefined): ColorTheme {
  return COLOR_THEMES.find((candidate) => candidate.id === id) ?? STANDARD_THEME;
}
