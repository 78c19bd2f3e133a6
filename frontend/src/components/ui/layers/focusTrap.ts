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

/** Turns Tab around at the container's two ends. */
export function trapTabKey(container: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
  if (!container.contains(document.activeElement)) return;

  const stops = listFocusableElements(container);
  if (event.shiftKey) stops.reverse();
  if (stops.length > 0 && document.activeElement !== stops.at(-1)) return;

  event.preventDefault();
  stops[0]?.focus();
}

/** Gives the focus back to an element that had it, if it still exists. */
export function restoreFocus(element: Element | null | undefined): void {
  if (element instanceof HTMLElement) element.focus({ preventScroll: true });
}
