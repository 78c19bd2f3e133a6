/**
 * Remembers in the browser's localStorage whether snapping is on and which sections are open, so
 * that both outlast a reload.
 */
const SNAP_KEY = 'orvane.postEditor.snap';
const sectionKey = (id: string) => `orvane.postEditor.section.${id}`;

/** Words snap into place unless somebody has turned that off. */
export const readSnapping = () => localStorage.getItem(SNAP_KEY) !== 'off';

export function storeSnapping(isOn: boolean): void {
  if (isOn) localStorage.removeItem(SNAP_KEY);
  else localStorage.setItem(SNAP_KEY, 'off');
}

/**
 * A section with nothing stored reads as null and so counts as closed.
 */
export const readSectionOpen = (id: string) => localStorage.getItem(sectionKey(id)) === 'open';
export const storeSectionOpen = (id: string, isOpen: boolean) =>
  localStorage.setItem(sectionKey(id), isOpen ? 'open' : 'closed');
