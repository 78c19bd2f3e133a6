/*
 * Leads the operator through the welcome: a projector check if there are screens to ask about,
 * then the songs step. The screens are picked once at opening, and the check ends with an answer
 * or when they are all unplugged. Meanwhile a search for other presentation programs runs, and its
 * result decides what the songs step offers. Each change of step is reported to the dialog for its
 * progress header.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { StepTransition } from '@/components/ui';
import { findApps } from '@/services/guides/findApps';
import { screensToCheck, shouldOfferScreenCheck } from '@/services/guides/screenCheck';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { GuideCardContext } from './GuideCardContext';
import { ProjectorCheckStep, type ScreenCheckResult } from './ProjectorCheckStep';
import { WelcomeStep } from './WelcomeStep';

/** After this long the card no longer changes under the operator's eyes. */
const SETTLED_MS = 1500;

/**
 * Reads the stores once without subscribing, so it can run in a state initialiser. An empty list
 * means that the screen step is left out.
 */
function screensAtOpening(isOffered: boolean): number[] {
  const screens = useDisplaysStore.getState();
  const isPresenting = isPresentingLive();
  return isOffered && shouldOfferScreenCheck({ ...screens, isPresenting }) ? screensToCheck(screens) : [];
}

/** The name of the other presentation programs on this computer, from which songs can be brought over. */
function useAppsToImportFrom(isShown: boolean): string | null {
  const [apps, setApps] = useState<string | null>(null);
  // Infinity means "not shown yet": the difference below is then -Infinity, so a result found
  // during the screen step is always taken. If the songs step appears at 5000 ms, a result at 6000
  // is used and one at 7000 is dropped.
  const shownAt = useRef(Number.POSITIVE_INFINITY);

  useEffect(() => {
    if (isShown) shownAt.current = performance.now();
  }, [isShown]);

  useEffect(() => {
    void findApps().then((found) => {
      if (performance.now() - shownAt.current < SETTLED_MS) setApps(found);
    });
  }, []);

  return apps;
}

export function WelcomeCard({ request: { offerScreenStep } }: { request: GuideRequestOf<'welcome'> }) {
  const { reportSteps } = useContext(GuideCardContext);
  // Kept for the life of the card, so a screen plugged in later does not join the check.
  const [screenIds] = useState(() => screensAtOpening(offerScreenStep));
  const [isChecked, setChecked] = useState(false);
  const isConnected = useDisplaysStore(({ displays }) => displays.some(({ id }) => screenIds.includes(id)));
  // A card with no screens to check counts as lost from the start and opens on the songs step.
  const [isLost, setLost] = useState(screenIds.length === 0);
  // Unplugged before the operator could answer. Plugged in again, the screen is asked about by itself.
  if (!isLost && !isChecked && !isConnected) setLost(true);

  // With a check the reports are index 0 of 2, then 1 of 2. If the screen is lost, the count falls
  // to 1 and the songs step is index 0 of 1.
  const step = isLost || isChecked ? 'songs' : 'screen';
  const count = isLost ? 1 : 2;
  useEffect(() => reportSteps(step === 'screen' ? 0 : count - 1, count), [reportSteps, step, count]);
  const apps = useAppsToImportFrom(step === 'songs');

  // Every result moves on to the songs step, 'no' and 'skipped' included; the difference matters
  // only to the event.
  function finishCheck(result: ScreenCheckResult) {
    emitTelemetry({ kind: 'setup.screen_check', v: 1, props: { result } });
    setChecked(true);
  }

  return (
    <StepTransition step={step} direction="forward">
      {(shown) =>
        shown === 'screen' ? (
          <ProjectorCheckStep screenIds={screenIds} onDone={finishCheck} />
        ) : (
          <WelcomeStep apps={apps} />
        )
      }
    </StepTransition>
  );
}
