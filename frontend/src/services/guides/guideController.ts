import { type GuideRequest, type GuideRequestOf, isCardGuide } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { BUILT_IN_TOURS, type TourId } from '@/utils/guides/tours';

const store = useGuideStore.getState;

/** The tip or tour that points at the workspace now. */
function pointerId(): string | null {
  const { active } = store();
  return active && !isCardGuide(active) ? active.id : null;
}

/** What the operator has just asked for takes the place of a tip or tour, and begins anew if it is that one. */
function show(request: GuideRequest, force: boolean): void {
  if (pointerId() === request.id) store().dismiss();

  const isQueued = store().enqueue(request, { force, front: true });
  if (isQueued && pointerId() !== null && pointerId() !== request.id) store().dismiss();
}

/** How the rest of the page starts, leads and ends guides. */
export const guideController = {
  next: () => store().next(),
  prev: () => store().prev(),
  retry: () => store().retry(),
  dismiss: () => store().dismiss(),
  complete: () => store().complete(),

  /** With `force`, also a tour that was taken before. */
  startTour: (tourId: TourId, { force = false } = {}) =>
    show({ kind: 'tour', id: tourId, tour: BUILT_IN_TOURS[tourId] }, force),

  /** Each time it is asked for. */
  showHint: (hint: Omit<GuideRequestOf<'hint'>, 'kind'>) => show({ kind: 'hint', ...hint }, true),

  showCard: (request: GuideRequestOf<'mic-disclosure' | 'recording-consent'>) => show(request, false),
};
