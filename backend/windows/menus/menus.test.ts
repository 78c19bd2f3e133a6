import { expect, it, vi } from 'vitest';
import { buildAppMenuTemplate } from './applicationMenu';
import { buildSpellcheckContextMenuTemplate } from './spellcheckMenu';

it.each([true, false])('offers a reload only to developers (macOS: %s)', (isMac) => {
  const rolesOf = (includeDeveloperMenu: boolean) =>
    buildAppMenuTemplate({ isMac, includeDeveloperMenu }).flatMap(({ submenu = [] }) =>
      submenu.map(({ role }) => role),
    );

  expect(rolesOf(true)).toContain('reload');
  expect(rolesOf(false)).toEqual(expect.arrayContaining(['quit', 'copy', 'paste']));
  expect(rolesOf(false).join()).not.toMatch(/reload|devtools/i);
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

  expect(menuFor('', true)?.flatMap(({ role, enabled }) => (enabled ? role : []))).toEqual([
    'paste',
    'selectAll',
  ]);
  expect(menuFor('', false)).toBeNull();
});
