import type { DisplaysState } from '@/stores/screens/displaysState';
import { matchesDontUse } from '@/stores/screens/outputRecords';

type ScreenAnswers = Pick<
  DisplaysState,
  'displays' | 'outputs' | 'askLaterDisplays' | 'dontUseScreens' | 'unnamedDontUseScreens'
>;

/** The connected screens of which nobody has said yet what they are for. */
export function screensToCheck({
  displays,
  outputs,
  askLaterDisplays,
  dontUseScreens,
  unnamedDontUseScreens,
}: ScreenAnswers): number[] {
  const answeredIds = new Set<number | null>([
    ...outputs.map(({ displayId }) => displayId),
    ...[...askLaterDisplays, ...unnamedDontUseScreens].map(({ id }) => id),
  ]);

  return displays
    .filter(
      (display) => !display.isPrimary && !dontUseScreens.some((entry) => matchesDontUse(entry, display)),
    )
    .map(({ id }) => id)
    .filter((id) => !answeredIds.has(id));
}

/** Whether the welcome begins with the projector. Nothing is flashed over a congregation's screens. */
export function shouldOfferScreenCheck({
  isPresenting,
  ...screens
}: ScreenAnswers & { isPresenting: boolean }): boolean {
  return !isPresenting && screensToCheck(screens).length > 0;
}
