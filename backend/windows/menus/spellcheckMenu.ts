/*
 * Turns a right-click into a popup menu: the handler builds a template from the click's parameters
 * and shows it only if there is one. A misspelled word leads to corrections that act on the page,
 * while other text fields get the usual editing roles.
 */
import type { MenuItem, ShellMenus } from '@shell/menus';
import type { ContextMenuParams, ShellWebContents } from '@shell/windows';

type SpellCheckedPage = Pick<ShellWebContents, 'replaceMisspelling' | 'addWordToSpellCheckerDictionary'>;

export function attachSpellcheckContextMenu(menus: ShellMenus, page: ShellWebContents): void {
  page.on('context-menu', (params) => {
    const template = buildSpellcheckContextMenuTemplate(params, page);
    if (template) menus.popup(page, template);
  });
}

/** Null outside text fields, where the page has right-click menus of its own. */
export function buildSpellcheckContextMenuTemplate(
  { misspelledWord, dictionarySuggestions, isEditable, editFlags }: ContextMenuParams,
  page: SpellCheckedPage,
): MenuItem[] | null {
  // Tested before isEditable, so a misspelled word gets this menu whatever that flag says.
  if (misspelledWord) {
    const suggestions = dictionarySuggestions.map((word) => ({
      label: word,
      click: () => page.replaceMisspelling(word),
    }));

    // Without suggestions a disabled line takes their place, so that the menu does not start with
    // a separator.
    return [
      ...(suggestions.length > 0 ? suggestions : [{ label: 'No suggestions', enabled: false }]),
      { type: 'separator' },
      { label: 'Add to Dictionary', click: () => page.addWordToSpellCheckerDictionary(misspelledWord) },
    ];
  }

  if (!isEditable) return null;

  return [
    { role: 'cut', enabled: editFlags.canCut },
    { role: 'copy', enabled: editFlags.canCopy },
    { role: 'paste', enabled: editFlags.canPaste },
    { type: 'separator' },
    { role: 'selectAll', enabled: editFlags.canSelectAll },
  ];
}
