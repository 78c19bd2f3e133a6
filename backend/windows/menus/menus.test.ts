/*
 * Checks both menus by building their templates as plain data and reading roles, enabled flags and
 * click handlers from them, so no window or native menu is opened. The spelling menu gets a page
 * whose two methods are mocks, which record what a click would do.
 */
import { expect, it, vi } from 'vitest';
import { buildAppMenuTemplate } from './applicationMenu';
import { buildSpellcheckContextMenuTemplate } from './spellcheckMenu';

/**
 * Goes one level deep: an entry without a submenu adds nothing, and an item without a role adds
 * undefined. The options passed in override the defaults.
 */
function rolesOf(options: { isMac: boolean; includeDeveloperMenu?: boolean; isShowUnderWay?: boolean }) {
  const template = buildAppMenuTemplate({
    includeDeveloperMenu: false,
    isShowUnderWay: false,
    editPage: () => true,
    ...options,
  });
  return template.flatMap(({ submenu = [] }) => submenu.map(({ role }) => role));
}

it.each([true, false])('offers a reload only to developers (macOS: %s)', (isMac) => {
  expect(rolesOf({ isMac, includeDeveloperMenu: true })).toContain('reload');
  expect(rolesOf({ isMac })).toEqual(expect.arrayContaining(['quit', 'copy', 'paste']));
  // Joined into one string so that a longer role containing either word is caught too.
  expect(rolesOf({ isMac }).join()).not.toMatch(/reload|devtools/i);
});

it('offers to hide the program on a Mac, but not during a show', () => {
  expect(rolesOf({ isMac: true })).toContain('hide');
  expect(rolesOf({ isMac: true, isShowUnderWay: true })).not.toContain('hide');
});

it('corrects spelling in text fields, and leaves other right-clicks to the page', () => {
  const page = { replaceMisspelling: vi.fn(), addWordToSpellCheckerDictionary: vi.fn() };
  const editFlags = { canCut: false, canCopy: false, canPaste: true, canSelectAll: true };
  const menuFor = (misspelledWord: string, isEditable: boolean) =>
    buildSpellcheckContextMenuTemplate(
      { misspelledWord, dictionarySuggestions: ['grace'], isEditable, editFlags },
      page,
    );

  for (const item of menuFor('graec', true) ?? []) item.click?.();
  expect(page.replaceMisspelling).toHaveBeenCalledExactlyOnceWith('grace');
  expect(page.addWordToSpellCheckerDictionary).toHaveBeenCalledExactlyOnceWith('graec');

  // The empty array drops cut and copy, which are disabled, and the separator, which has no
  // enabled flag.
  expect(menuFor('', true)?.flatMap(({ role, enabled }) => (enabled ? role : []))).toEqual([
    'paste',
    'selectAll',
  ]);
  expect(menuFor('', false)).toBeNull();
});
