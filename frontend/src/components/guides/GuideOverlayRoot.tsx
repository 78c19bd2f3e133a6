/*
 * Starts the guides on mount and draws the active one from the store. Card guides go to the shared
 * dialog, while tours and hints get popovers keyed by id, so that a new request begins with fresh
 * state.
 */
import { useEffect } from 'react';
import { useLastDefined, usePresence } from '@/components/ui';
import { startGuides } from '@/services/guides/startGuides';
import { isCardGuide } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { GuideCardFrame } from './cards/GuideCardFrame';
import { HintPopover } from './tour/HintPopover';
import { TourStepPopover } from './tour/TourStepPopover';

const EXIT_MS = 200;

/** Draws the guide that is on. Cards that follow each other share one dialog. */
export function GuideOverlayRoot() {
  // Whatever startGuides returns serves as the cleanup at unmount.
  useEffect(startGuides, []);

  const active = useGuideStore((guides) => guides.active);
  const card = active && isCardGuide(active) ? active : null;
  const lastCard = useLastDefined(card);
  // Once the card is gone, the dialog stays for EXIT_MS with the last card in it, so it does not
  // empty while it leaves.
  const isCardShown = usePresence(card !== null, EXIT_MS);

  return (
    <>
      {isCardShown && lastCard && <GuideCardFrame active={lastCard} exiting={card === null} />}
      {active?.kind === 'tour' && <TourStepPopover key={active.id} request={active} />}
      {active?.kind === 'hint' && <HintPopover key={active.id} request={active} />}
    </>
  );
}
