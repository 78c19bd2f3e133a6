/*
 * Keeps track of which tours, hints and other guidance the user has already met, as patches to the
 * settings. Nested objects are copied on the way down, so that sibling entries survive each
 * change.
 */
import type { PatchSlice } from '../slicePatcher';
import type { Settings } from './settings';

export function createGuideActions(patch: PatchSlice<Settings>) {
  const updateGuides = (fields: Partial<Settings['guides']>) =>
    patch(({ guides }) => ({ guides: { ...guides, ...fields } }));

  return {
    // Completing a tour again replaces its version and time, and leaves the dismissal counts
    // alone.
    markTourCompleted: (tourId: string, version: number) =>
      patch(({ tours }) => ({
        tours: {
          ...tours,
          completed: { ...tours.completed, [tourId]: { version, completedAt: Date.now() } },
        },
      })),

    // A missing count is taken as 0, so the first dismissal stores 1 and the second 2.
    incrementTourDismissed: (tourId: string) =>
      patch(({ tours }) => ({
        tours: { ...tours, dismissed: { ...tours.dismissed, [tourId]: (tours.dismissed[tourId] ?? 0) + 1 } },
      })),

    dismissHint: (hintId: string) =>
      patch(({ hints }) => ({ hints: { dismissed: { ...hints.dismissed, [hintId]: Date.now() } } })),

    setLastWhatsNewVersion: (lastWhatsNewVersion: string) => updateGuides({ lastWhatsNewVersion }),
    markSampleServiceSeeded: () => updateGuides({ sampleServiceSeededAt: new Date().toISOString() }),
    recordSampleServiceItemIds: (sampleServiceItemIds: string[]) => updateGuides({ sampleServiceItemIds }),

    // Set once and not written again: later calls answer null instead of a new object.
    markHasPresentedOnce: () =>
      patch(({ guides }) =>
        guides.hasPresentedOnce ? null : { guides: { ...guides, hasPresentedOnce: true } },
      ),
  };
}
