import type { ReactNode } from 'react';
import { FatalErrorScreen, ResourceErrorBoundary } from '@/components/ui';
import { saveAndReload } from '@/services/saving/timelineSaving';

const RELOAD = { label: 'Reload Orvane', onClick: saveAndReload };
const LAST_RESORT = 'If this keeps happening, quit Orvane and open it again.';

export function PageFailureScreen() {
  return (
    <FatalErrorScreen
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

export function WorkspaceErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <ResourceErrorBoundary
      boundaryName="workspace"
      fallback={(_error, reset) => (
        <FatalErrorScreen
          title="Part of Orvane stopped working"
          body="Your screens are not affected. Select Try again to bring this window back."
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
