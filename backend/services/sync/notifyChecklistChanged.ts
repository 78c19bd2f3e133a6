import { notifyTimelineSaved } from './notifyTimelineSaved';

/** Tells sync that an item of the checklist has a new state, which travels with the service. */
export function notifyChecklistChanged(): void {
  notifyTimelineSaved();
}
