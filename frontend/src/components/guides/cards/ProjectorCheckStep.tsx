/*
 * Asks the operator which display is the projector by putting numbers on the screens. Opening the
 * step flashes the numbers and leaving it hides them. A yes or a chosen number assigns that
 * display as MAIN, a no opens a list of things to try, and a skip sets the listed screens aside.
 * The parent hears the outcome once through onDone and takes it from there.
 */
import { Projector } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { Button } from '@/components/ui';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { useAssignDisplay } from '@/hooks/screens/useAssignDisplay';
import { useListedDisplays } from '@/hooks/screens/useListedDisplays';
import { flashScreenNumber } from '@/stores/screens/flashScreenNumber';
import { type DisplayRecord, displayBrandLabel } from '@/stores/screens/outputRecords';
import { createRendererLogger } from '@/utils/logger';
import { CardBody } from './CardBody';

export type ScreenCheckResult = 'yes' | 'no' | 'skipped';

interface ProjectorCheckStepProps {
  /** The screens that the operator is asked about. */
  screenIds: readonly number[];
  onDone(result: ScreenCheckResult): void;
}

const logger = createRendererLogger('ScreenSetup');

/**
 * This also runs as an effect cleanup, where nobody awaits the promise, so a failure has to be
 * caught and logged here.
 */
function hideNumbers(): void {
  window.appAPI.screens
    .hideTestNumbers()
    .catch((error) => logger.once('hide-failed', 'warn', 'Could not hide screen numbers', error));
}

/** Whether this Mac gives each display its own Spaces, which keeps a projector from showing anything. */
function useSeparateSpaces(): boolean {
  // Stays false until the answer comes, and also when the query fails, so the advice about Spaces
  // shows only after a confirmed yes.
  const [isOn, setOn] = useState(false);

  useEffect(() => {
    window.appAPI.screens.getSeparateSpaces().then(setOn, () => {});
  }, []);
  return isOn;
}

const TITLE = 'Let’s check your projector';

/** Finds the projector by the number that shows on it. */
export function ProjectorCheckStep({ screenIds, onDone }: ProjectorCheckStepProps) {
  const { assign, notNow } = useAssignDisplay();
  const isLive = useIsPresentingLive();
  const hasSeparateSpaces = useSeparateSpaces();
  const [needsHelp, setNeedsHelp] = useState(false);
  // A screen that has been unplugged drops out of this list even though its id is still in
  // screenIds.
  const screens = useListedDisplays().filter(({ display }) => screenIds.includes(display.id));
  // Goes by how many screens were asked about, not by how many are left. With two ids and one
  // display still plugged in, the question stays "which number" and does not turn into yes or no.
  const [onlyScreen] = screenIds.length === 1 ? screens : [];

  // Nothing is flashed while presenting live, since the number would appear in front of the
  // audience. With several screens there is no single id to pass.
  function flash() {
    if (!isLive) flashScreenNumber(onlyScreen?.display.id);
  }
  // The effect event reads the current values without being a dependency, so going live or
  // plugging in a screen does not flash the numbers a second time.
  const flashAtOpening = useEffectEvent(flash);
  useEffect(() => {
    flashAtOpening();
    return hideNumbers;
  }, []);

  // The display is assigned before onDone, because the parent may replace this step as soon as it
  // hears the result.
  function use(display: DisplayRecord) {
    assign(display.id, 'MAIN', displayBrandLabel(display));
    onDone('yes');
  }

  // A skip from the help view is reported as 'no', as the operator looked and saw no number; from
  // the question it is 'skipped'. "Try again" clears needsHelp, so a skip after that counts as
  // 'skipped' again.
  function skip() {
    notNow(screens.map(({ display }) => display));
    onDone(needsHelp ? 'no' : 'skipped');
  }

  const skipButton = (
    <Button variant="ghost" className="mr-auto -ml-3.5" data-tour="welcome.skip-screen" onClick={skip}>
      Skip for now
    </Button>
  );

  // The three views carry different keys, so each change mounts a new CardBody. Its mount effect
  // can then move the focus to the heading when the pressed button is gone; with a shared key that
  // effect would not run again.
  if (needsHelp) {
    function tryAgain() {
      setNeedsHelp(false);
      flash();
    }

    return (
      <CardBody
        key="help"
        icon={Projector}
        title={TITLE}
        actions={
          <>
            {skipButton}
            <Button data-tour="welcome.try-again" onClick={tryAgain}>
              Try again
            </Button>
          </>
        }
      >
        <p>No number? Try these, then try again.</p>
        <ul className="flex list-disc flex-col gap-1.5 pl-5">
          <li>Check that the cable is plugged in at both ends.</li>
          <li>
            Turn on the projector or TV, and use its remote to pick the input the cable is in (like HDMI 1).
          </li>
          {hasSeparateSpaces && (
            <li>
              On this Mac, open System Settings, then Desktop & Dock, and turn off “Displays have separate
              Spaces”. Then restart your Mac.
            </li>
          )}
        </ul>
      </CardBody>
    );
  }

  // Left out while live, when flash would do nothing.
  const flashAgain = !isLive && (
    <Button size="sm" variant="text" className="-ml-2.5 self-start" onClick={flash}>
      Show the number again
    </Button>
  );
  // Saying no reports nothing yet. It only opens the help view, from which the operator can try
  // again or skip.
  const noNumber = (label: string) => (
    <Button variant="secondary" data-tour="welcome.screen-no" onClick={() => setNeedsHelp(true)}>
      {label}
    </Button>
  );

  if (onlyScreen) {
    return (
      <CardBody
        key="one"
        icon={Projector}
        title={TITLE}
        actions={
          <>
            {skipButton}
            {noNumber('No')}
            <Button data-tour="welcome.screen-yes" onClick={() => use(onlyScreen.display)}>
              Yes, I see it
            </Button>
          </>
        }
      >
        <p>We put a number on your projector or TV so we know which one to use.</p>
        <p className="font-medium text-primary">Do you see a big number on your projector or TV?</p>
        {flashAgain}
      </CardBody>
    );
  }

  return (
    <CardBody
      key="several"
      icon={Projector}
      title={TITLE}
      actions={
        <>
          {skipButton}
          {noNumber('I don’t see a number')}
        </>
      }
    >
      <p>We put a number on each screen so we know which one to use.</p>
      <p className="font-medium text-primary">Which number do you see on your projector or TV?</p>
      <div className="flex flex-wrap gap-2">
        {screens.map(({ display, number }) => (
          <Button
            key={display.id}
            size="lg"
            variant="secondary"
            aria-label={`Number ${number}`}
            data-tour="welcome.screen-number"
            className="min-w-16"
            onClick={() => use(display)}
          >
            {number}
          </Button>
        ))}
      </div>
      {flashAgain}
    </CardBody>
  );
}
