/*
 * Joins one output's settings to its window: the window holds an error boundary, and that holds
 * the surface, sized to the display's bounds. The watchdog looks at the window through
 * `windowRef`, which `PortalWindow` fills, and answers a lost window either by having it reopened
 * or by turning the output off.
 */
import { useRef, useState } from 'react';
import { useOutputWindowWatchdog } from '@/hooks/outputs/useOutputWindowWatchdog';
import { isPageLeaving } from '@/services/outputs/windows/pageLeaving';
import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { DisplayRecord, OutputConfig } from '@/stores/screens/outputRecords';
import { isCableRole, RESTART_SCREEN_ADVICE, roleLabel } from '@/stores/screens/screenRoles';
import { createRendererLogger } from '@/utils/logger';
import { OutputSurface } from '../surface/OutputSurface';
import { OutputErrorBoundary } from './OutputErrorBoundary';
import { PortalWindow } from './PortalWindow';

const logger = createRendererLogger('Portal:Output');

interface PortalOutputProps {
  output: OutputConfig;
  display: DisplayRecord;
  isAudioOwner: boolean;
}

/** One output's window. Closing it by hand turns the output off; losing it opens it again. */
export function PortalOutput({ output, display, isAudioOwner }: PortalOutputProps) {
  const { id, role } = output;
  // An empty custom name falls back to the role as well.
  const name = output.customName || role;
  const windowRef = useRef<Window | null>(null);
  const [recoveries, setRecoveries] = useState(0);

  const turnOff = () => useDisplaysStore.getState().toggleOutput(id, false);

  useOutputWindowWatchdog({
    outputId: id,
    outputName: name,
    portalWindowRef: windowRef,

    // Raising the count changes the key of `PortalWindow`, so React unmounts the old one and
    // mounts another, which opens a new window. The ref is cleared first so that it no longer
    // points at the lost window.
    onWindowLost() {
      logger.info(`Recovering output window "${name}"`);
      windowRef.current = null;
      setRecoveries((count) => count + 1);

      notify.warning(`${roleLabel(role)} recovered on its own`, {
        id: `output-recovered-${id}`,
        description: `If this keeps happening, ${isCableRole(role) ? 'check the cable.' : RESTART_SCREEN_ADVICE}`,
      });
    },

    onDisableOutput() {
      turnOff();

      const firstStep = isCableRole(role) ? 'Check the cable, then turn' : 'Turn';
      notify.error(`${roleLabel(role)} was turned off`, {
        sticky: true,
        critical: true,
        description: `It stopped working 3 times in 30 seconds. ${firstStep} it back on in Settings, under Displays.`,
      });
    },
  });

  // A page that is leaving also unloads its child windows. Without this check, that would count as
  // closing by hand and turn the output off.
  function handleClosedByUser() {
    if (isPageLeaving()) return;

    logger.info(`Output window ${role} closed by user`);
    turnOff();
  }

  // `PortalWindow` opens its window only when it mounts, so a move to another display needs a new
  // key as much as a recovery does. After two recoveries on display 7 the key is "2:7". The inner
  // key gives a changed role a fresh error history.
  return (
    <PortalWindow
      key={`${recoveries}:${display.id}`}
      title={`Orvane - ${name}`}
      display={display}
      windowRef={windowRef}
      onClose={handleClosedByUser}
    >
      <OutputErrorBoundary key={role} role={role}>
        <OutputSurface
          kind="output"
          role={role}
          screenId={id}
          width={display.bounds.width}
          height={display.bounds.height}
          scaleMode={output.scaleMode}
          isAudioOwner={isAudioOwner}
        />
      </OutputErrorBoundary>
    </PortalWindow>
  );
}
