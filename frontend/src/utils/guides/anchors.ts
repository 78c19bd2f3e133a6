import type { TourStep } from './tours';

const DEFAULT_WAIT_MS = 3000;

interface AnchorWait {
  timeoutMs?: number;
  signal?: AbortSignal;
}

// Not by opacity: nothing would tell of the end of a fade.
const isVisible = (element: Element) => element.checkVisibility({ visibilityProperty: true });

function findAnchor(id: string): HTMLElement | null {
  const element = document.querySelector<HTMLElement>(`[data-tour="${CSS.escape(id)}"]`);
  return element && isVisible(element) ? element : null;
}

export const isAnchorShown = (id: string): boolean => findAnchor(id) !== null;

/** The controls that guides can point at now, in the page's order. */
export function listAnchors(): { id: string; state: string | undefined }[] {
  return [...document.querySelectorAll<HTMLElement>('[data-tour]')]
    .filter((element) => element.dataset.tour && isVisible(element))
    .map((element) => ({ id: element.dataset.tour ?? '', state: anchorState(element) }));
}

/** The first control with this `data-tour`, now or once it shows. Rejects when that takes too long. */
export function waitForAnchor(
  id: string,
  { timeoutMs = DEFAULT_WAIT_MS, signal }: AnchorWait = {},
): Promise<HTMLElement> {
  const present = findAnchor(id);
  if (present) return Promise.resolve(present);

  return new Promise((resolve, reject) => {
    const observer = new MutationObserver(() => {
      const element = findAnchor(id);
      if (element) settle(() => resolve(element));
    });
    const timer = setTimeout(
      () => settle(() => reject(new Error(`waitForAnchor("${id}") not found within ${timeoutMs}ms`))),
      timeoutMs,
    );
    const onAbort = () => settle(() => reject(new DOMException('Tour wait aborted', 'AbortError')));

    function settle(finish: () => void): void {
      observer.disconnect();
      clearTimeout(timer);
      signal?.removeEventListener('abort', onAbort);
      finish();
    }

    observer.observe(document.body, { childList: true, subtree: true, attributes: true });
    signal?.addEventListener('abort', onAbort);
    if (signal?.aborted) onAbort();
  });
}

const SWITCHES = ['aria-pressed', 'aria-checked', 'aria-selected'];

function anchorState(element: Element): string | undefined {
  if (element.hasAttribute('disabled') || element.getAttribute('aria-disabled') === 'true') return 'disabled';

  for (const name of [...SWITCHES, 'aria-expanded']) {
    const value = element.getAttribute(name);
    if (value !== 'true' && value !== 'false') continue;
    const [yes, no] = name === 'aria-expanded' ? ['expanded', 'collapsed'] : ['on', 'off'];
    return value === 'true' ? yes : no;
  }
}

/** Whether the operator has done already what the step asks for. */
export function isStepSatisfied({ satisfiedWhen }: Pick<TourStep, 'satisfiedWhen'>): boolean {
  const control = satisfiedWhen && document.querySelector(`[data-tour="${satisfiedWhen.anchor}"]`);
  return control ? anchorState(control) === satisfiedWhen.state : false;
}

/** By its accessible role and exact name, for a control that carries no anchor. */
export function findByRole({ role, name }: { role: string; name: string }): HTMLElement | null {
  const candidates = document.querySelectorAll<HTMLElement>(`[role="${role}"], ${role}`);
  const nameOf = (element: Element) => element.getAttribute('aria-label') ?? element.textContent ?? '';

  return (
    [...candidates].find(
      (element) =>
        nameOf(element).trim() === name &&
        element.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
    ) ?? null
  );
}
