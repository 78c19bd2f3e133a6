/*
 * Matches the outputs that are switched on against the connected displays and renders a
 * `PortalOutput` for each pair. An outer boundary catches what the single outputs' boundaries
 * don't, marks all screens as stopped, and tries again when the list of outputs changes.
 */
import { useEffect } from 'react';
import { ResourceErrorBoundary } from '@/components/ui';
import { watchForPageLeaving } from '@/services/outputs/windows/pageLeaving';
import { setAllScreensStopped } from '@/services/outputs/windows/stoppedScreens';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { audioOwnerOf } from '@/stores/screens/outputRecords';
import { createRendererLogger } from '@/utils/logger';
import { PortalOutput } from './PortalOutput';

const logger = createRendererLogger('Portal:Manager');

/**
 * Kept at module level so that it outlives a remount: the report goes out once per page load, even
 * after the boundary has reset.
 */
let hasReportedReconnect = false;

/** Keeps one window open for every output that is on and has its display. */
export function PortalOutputManager() {
  const outputs = useDisplaysStore((state) => state.outputs);
  useEffect(watchForPageLeaving, []);

  return (
    <ResourceErrorBoundary
      boundaryName="outputs"
      fallback={null}
      resetKeys={[outputs]}
      onError={() => setAllScreensStopped(true)}
    >
      <OutputWindows />
    </ResourceErrorBoundary>
  );
}

/**
 * A component of its own so that its errors land in the boundary above, and so that mounting it
 * again clears the stopped mark.
 */
function OutputWindows() {
  const outputs = useDisplaysStore((state) => state.outputs);
  const displays = useDisplaysStore((state) => state.displays);
  const hasScanned = useDisplaysStore((state) => state.scanStatus !== 'unscanned');
  const audioOwnerId = useDisplaysStore((state) => audioOwnerOf(state)?.id);

  // Compared with null explicitly, so that a display whose id is 0 still counts.
  const wanted = outputs.filter(({ enabled, displayId }) => enabled && displayId !== null);
  // Joined into a string, which compares by value, so the effect logs only when the roles differ
  // and not on each new array.
  const roles = wanted.map(({ role }) => role).join(', ');

  useEffect(() => setAllScreensStopped(false), []);
  useEffect(() => logger.info(`Portal outputs active: ${roles || 'none'}`), [roles]);

  // Runs after the children's effects have opened their windows. The main process waits for this
  // before it closes the windows that an earlier page left behind.
  useEffect(() => {
    if (!hasScanned || hasReportedReconnect) return;

    hasReportedReconnect = true;
    window.appAPI?.screens.reportOutputsReconnected();
  }, [hasScanned]);

  return wanted.map((output) => {
    const display = displays.find(({ id }) => id === output.displayId);
    if (display) {
      return (
        <PortalOutput
          key={output.id}
          output={output}
          display={display}
          isAudioOwner={output.id === audioOwnerId}
        />
      );
    }

    // Before the first scan a missing display says nothing yet, so the warning waits until
    // displays have been scanned.
    if (hasScanned) {
      const message = `Output "${output.customName}" bound to displayId ${output.displayId} but no such display is connected — skipping window`;
      logger.change(output.id, output.displayId, 'warn', message);
    }
    return null;
  });
}
