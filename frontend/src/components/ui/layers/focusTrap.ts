const FOCUSABLE = 'a[href], button, input:not([type="hidden"]), select, textarea, summary, [tabindex]';

function isRadio(element: Element): element is HTMLInputElement {
  return element instanceof HTMLInputElement && element.type === 'radio' && element.name !== '';
}

/** The container's Tab stops, in order. A radio group is one stop. */
export function listFocusableElements(container: HTMLElement): HTMLElement[] {
  const candidates = [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) =>
      element.tabIndex >= 0 &&
      !element.matches(':disabled') &&
      !element.closest('[inert]') &&
      (element.checkVisibility?.({ visibilityProperty: true }) ?? true),
  );

  return candidates.filter((element) => {
    if (!isRadio(element)) return true;

    const group = candidates
      .filter(isRadio)
      .filter(({ name, form }) => name === element.name && form === element.form);
    return element === (group.find((radio) => radio.checked) ?? group[0]);
  });
}

/** Turns Tab around at the container's two ends. What a guide says of the container is part of the round. */
export function trapTabKey(container: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;

  const parts = [container, ...document.querySelectorAll<HTMLElement>('[data-guide-popover]')];
  const part = parts.findIndex((element) => element.contains(document.activeElement));
  if (part === -1) return;

  const stops = parts.map(listFocusableElements);
  if (event.shiftKey) for (const list of stops) list.reverse();
  const here = stops[part] ?? [];
  if (here.length > 0 && document.activeElement !== here.at(-1)) return;

  event.preventDefault();
  const next = (part + (event.shiftKey ? -1 : 1)) % parts.length;
  stops.at(next)?.[0]?.focus();
}

/** Gives the focus back to an element that had it, if it still exists. */
export function restoreFocus(element: Element | null | undefined): void {
  if (element instanceof HTMLElement) element.focus({ preventScroll: true });
}
