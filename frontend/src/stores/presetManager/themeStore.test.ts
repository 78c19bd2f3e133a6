/*
 * Runs the theme store on three small folders that are loaded anew before each test, and reads the
 * state afresh through store() each time. The tests cover which folders become themes, how a
 * slide's roles pick a layout, and what is left in localStorage. Assignments are not reset between
 * tests, so the last one relies on none having been made before it.
 */
import type { TextRole } from '@shared/presets/roles/textRole';
import { beforeEach, expect, it } from 'vitest';
import { defaultLayoutConfigFor } from '@/utils/presetManager/themeLayouts';
import { useThemeStore } from './themeStore';

const store = useThemeStore.getState;
const layoutsOf = (...kinds: string[]) =>
  kinds.map((id) => ({ id, name: id, layoutConfig: defaultLayoutConfigFor(id) }));

beforeEach(() => {
  // Easter qualifies by its layouts and the Advent folder by its name, while Loose does neither.
  // The order here differs from the sorted one expected below.
  const folders = { Easter: ['sermon', 'verse', 'song'], 'Advent Series ': ['other'], Loose: ['verse'] };

  store().initializeThemes(
    Object.keys(folders).map((name) => ({ id: name, name })),
    new Map(Object.entries(folders).map(([name, kinds]) => [name, layoutsOf(...kinds)])),
  );
});

it('takes a folder for a theme by its layouts or by its name', () => {
  expect(store().themes.map(({ name }) => name)).toEqual(['Advent Series ', 'Easter']);
});

it.each<[TextRole[], string, number, string]>([
  [['verse', 'verse-address'], 'verse', 100, 'exact'],
  [['verse'], 'verse', 38, 'partial'],
  [['song-title'], 'song', 26, 'partial'],
  [['plain-text'], 'sermon', 26, 'fallback'],
  [['slide-notes'], 'song', 1, 'default'],
  [[], 'sermon', 0, 'default'],
])('matches a slide of %j to the %s layout', (roles, layoutId, confidence, matchType) => {
  const matches = store().matchDeckToLayouts('Easter', [{ id: 'slide', roles }]);
  expect(matches.get('slide')).toMatchObject({ layoutId, confidence, matchType });
});

it('keeps the layouts chosen by hand for the next launch, until their theme goes', () => {
  const remembered = () => JSON.parse(localStorage.getItem('theme-store') ?? '').state;
  // Nothing is assigned yet, so this choice is dropped and must not turn up below.
  store().setSlideOverride('before', 'song');
  store().setThemeAssignment({ themeId: 'Easter', themeName: 'Easter', slideOverrides: { undone: 'song' } });
  store().setSlideOverride('slide', 'verse');
  store().setSlideOverride('undone', null);
  expect(remembered().currentAssignment.slideOverrides).toEqual({ slide: 'verse' });

  store().removeTheme('Easter');
  expect(remembered()).toEqual({ currentAssignment: null });
});
