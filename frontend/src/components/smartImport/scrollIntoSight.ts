/** A ref for what appears at the operator's request, but in a small window might lie beyond the dialog's edge. */
export function scrollIntoSight(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
