import type { PlaceCommand } from './keyTable';

export type PlaceActions = Partial<Record<PlaceCommand, () => void>>;

/** The `data-panel` of the service's panel, which has the keys until another one is touched. */
const SERVICE = 'timeline';

const actionsOf = new Map<string, PlaceActions>();
let placeInHand = SERVICE;

/** Notes the panel of each press and of each move of the focus. What lies over the panels belongs to none. */
export function watchPlaceInHand(): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };

  function note({ target }: Event): void {
    const panel = target instanceof Element && target.closest<HTMLElement>('[data-panel]');
    // The preview shows the service, and has nothing of its own to edit.
    if (panel) placeInHand = panel.dataset.panel === 'preview' ? SERVICE : (panel.dataset.panel ?? SERVICE);
  }

  window.addEventListener('pointerdown', note, options);
  window.addEventListener('focusin', note, options);
  return () => {
    listening.abort();
    placeInHand = SERVICE;
  };
}

/** What the editing keys do while this panel is the place last touched. Answers the clean-up. */
export function takePlaceKeys(panel: string, actions: PlaceActions): () => void {
  actionsOf.set(panel, actions);
  return () => void (actionsOf.get(panel) === actions && actionsOf.delete(panel));
}

/** `service` are the actions of the service's own panel. */
export function actionsInHand(service: PlaceActions): PlaceActions {
  return placeInHand === SERVICE ? service : (actionsOf.get(placeInHand) ?? {});
}
