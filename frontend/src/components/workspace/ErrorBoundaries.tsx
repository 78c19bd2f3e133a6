/*
 * Contains rendering failures at three levels, each with its own way back. The root boundary
 * replaces everything with a screen that offers a reload, the workspace boundary offers a retry in
 * place first, and an overlay boundary reports the failure in a notification. The overlay's notice
 * depends on a notification host that is still rendering elsewhere.
 */
import { type ComponentProps, type ReactNode, useState } from 'react';
import { FatalErrorScreen, ResourceErrorBoundary } from '@/components/ui';
import { saveAndReload } from '@/services/saving/timelineSaving';
import { notify } from '@/stores/notifications/notify';
import { WindowStrip } from './WindowStrip';

/**
 * Goes through saveAndReload rather than a bare reload, so that work is saved on the way.
 */
const RELOAD = { label: 'Reload Orvane', onClick: saveAndReload };
const PART_STOPPED = 'Part of Orvane stopped working';
const SCREENS_UNAFFECTED = 'Your screens are not affected. Select Try again to bring this window back.';
const LAST_RESORT = 'If this keeps happening, quit Orvane and open it again.';

/**
 * The failed tree took its window strip with it, so the failure screen brings one of its own.
 */
function FailureScreen(props: ComponentProps<typeof FatalErrorScreen>) {
  return (
    <>
      <FatalErrorScreen {...props} />
      <WindowStrip />
    </>
  );
}

export function PageFailureScreen() {
  return (
    <FailureScreen
      title="Orvane hit a problem"
      body="Reload to get back to your slides."
      primary={RELOAD}
      hint={LAST_RESORT}
    />
  );
}

export function RootErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <ResourceErrorBoundary boundaryName="root" fallback={<PageFailureScreen />}>
      {children}
    </ResourceErrorBoundary>
  );
}

/**
 * The fallback is a function here because it needs reset, which lets the operator retry without
 * reloading.
 */
export function WorkspaceErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <ResourceErrorBoundary
      boundaryName="workspace"
      fallback={(_error, reset) => (
        <FailureScreen
          title={PART_STOPPED}
          body={SCREENS_UNAFFECTED}
          primary={{ label: 'Try again', onClick: reset }}
          secondary={RELOAD}
          hint={`Reloading turns your screens off for a few seconds. ${LAST_RESORT}`}
        />
      )}
    >
      {children}
    </ResourceErrorBoundary>
  );
}

/** Around a dialog or a notice. Left to the root boundary, its failure would take every screen down with it. */
export function OverlayBoundary({ name, children }: { name: string; children: ReactNode }) {
  // Serves as the boundary's reset key: raising it from 0 to 1 makes the boundary render its
  // children again.
  const [attempt, setAttempt] = useState(0);

  function offerRetry() {
    // The id contains the overlay's name, so notices for different overlays stay apart and a
    // repeated failure of one reuses its id. The action counts up from the latest value, because
    // the notice can outlive the render that created it.
    notify.error(PART_STOPPED, {
      id: `overlay-failed-${name}`,
      critical: true,
      description: SCREENS_UNAFFECTED,
      action: { label: 'Try again', onClick: () => setAttempt((count) => count + 1) },
    });
  }

  return (
    <ResourceErrorBoundary boundaryName={name} resetKeys={[attempt]} onError={offerRetry}>
      {children}
    </ResourceErrorBoundary>
  );
}
