/** A box that is being typed in hands over its words as it loses the focus. */
export function endInlineEdit(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.isContentEditable) focused.blur();
}

function findCardPart(key: string, part: string): HTMLElement | null {
  return document.querySelector(`[data-deck-card="${CSS.escape(key)}"] ${part}`);
}

export const findCardPicture = (key: string) => findCardPart(key, '[data-card-picture]');

export const findCardButton = (key: string) => findCardPart(key, '[data-card-button]');
