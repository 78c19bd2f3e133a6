import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { activeOutputsOf, type DisplaysAndOutputs } from '@/stores/screens/outputRecords';

const EXIT_MS = 250;

/** On a computer with no screens set up, every role is previewed, so that a service can be prepared there. */
function screensToShow(state: DisplaysAndOutputs): readonly OutputRole[] {
  const hasOtherDisplays = state.displays.some(({ isPrimary }) => !isPrimary);
  const roles = hasOtherDisplays ? [...new Set(activeOutputsOf(state).map(({ role }) => role))] : [];

  return roles.length > 0 ? OUTPUT_ROLES.filter((role) => roles.includes(role)) : OUTPUT_ROLES;
}

/** Keeps the dock's screens in line with the outputs. One that goes keeps its place while it fades. */
export function usePreviewScreens(): readonly OutputRole[] {
  const shown = useDisplaysStore(useShallow(screensToShow));

  useEffect(() => {
    const { activeScreenId, dockOrder, syncLayout } = useScreenDockStore.getState();
    syncLayout([activeScreenId, ...dockOrder, ...shown]);

    const exit = setTimeout(() => syncLayout(shown), EXIT_MS);
    return () => clearTimeout(exit);
  }, [shown]);

  return shown;
}
