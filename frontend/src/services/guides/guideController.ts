import { type GuideRequest, type GuideRequestOf, isCardGuide } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { BUILT_IN_TOURS, type TourId } from '@/utils/guides/tours';

const store = useGuideStore.getState;

/** What the operator has just asked for takes the place of a tip or tour that still shows. */
function show(request: GuideRequest, force: boolean): void {
  const { active } = store();
  const isInTheWay = () => {
    const { active } = store();
    return active !== null && !isCardGuide(active) && active.id !== request.id;
  };
  // The same tour once more, from its beginning.
  if (active?.id === request.id && !isCardGuide(active)) store().dismiss();

  if (store().enqueue(request, { force, front: true }) && isInTheWay()) store().dismiss();
}

/** How the rest of the page starts, leads and ends guides. */
export const guideController = {
  next: () => store().next(),
  prev: () => store().prev(),
  dismiss: () => store().dismiss(),
  complete: () => store().complete(),

  /** With `force`, also a tour that was taken before. */
  startTour: (tourId: TourId, { force = false } = {}) =>
    show({ kind: 'tour', id: tourId, tour: BUILT_IN_TOURS[tourId] }, force),

  /** Each time it is asked for. */
  showHint: (hint: Omit<GuideRequestOf<'hint'>, 'kind'>) => show({ kind: 'hint', ...hint }, true),

  showCard: (request: GuideRequestOf<'mic-disclosure' | 'recording-consent'>) => show(request, false),
};
