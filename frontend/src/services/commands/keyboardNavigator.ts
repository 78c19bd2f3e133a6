import type { NavigationDirection } from '@shared/frames/liveCommand';
import { currentOperator } from '@/stores/live/operator';
import type { InteractionMethod } from '@/stores/timeline/interactionMethod';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createTurns } from './createTurns';

/**
 * Runs navigations one after the other. Every press counts, but the repeats of a held key are dropped
 * while a slide is still on its way, so that the service stops when the key is let go.
 */
export function createKeyboardNavigator() {
  const inTurn = createTurns();
  let waiting = 0;

  return (
    direction: NavigationDirection,
    { by, isRepeat }: { by: InteractionMethod; isRepeat?: boolean },
  ): void => {
    if (isRepeat && (waiting > 0 || useUnifiedStore.getState().live.isPresenting)) return;

    waiting++;
    inTurn(() =>
      useUnifiedStore.getState().navigation.navigate(direction, { operator: currentOperator(), by }),
    )
      .catch((error) => reportLabelledError('WorkspaceShortcuts.navigate', error))
      .finally(() => waiting--);
  };
}
