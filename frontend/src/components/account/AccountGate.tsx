import { Fragment, type ReactNode, Suspense } from 'react';
import { loadOnDemand, useLastDefined, usePresence } from '@/components/ui';
import { WorkspaceErrorBoundary } from '@/components/workspace/ErrorBoundaries';
import { type AccountLayer, accountStepOf } from '@/stores/account/accountStore';
import { AppSilhouette } from './AppSilhouette';

const SignInLayer = loadOnDemand(async () => (await import('./SignInLayer')).default);

const FADE_MS = 200;

interface AccountGateProps {
  layer: AccountLayer;
  /** Another one builds the workspace anew. */
  workspaceKey: number;
  children: ReactNode;
}

/**
 * Shows the workspace, or in its place what the account still asks for. Whatever feeds the screens lives outside, so
 * that no state of the cloud can reach it.
 */
export function AccountGate({ layer, workspaceKey, children }: AccountGateProps) {
  const step = accountStepOf(layer);
  const lastStep = useLastDefined(step);
  const isStepShown = usePresence(step !== undefined, FADE_MS);
  const isWorkspaceShown = usePresence(layer === 'workspace', FADE_MS);

  return (
    <>
      {layer === 'curtain' && <AppSilhouette />}
      {isWorkspaceShown && <Fragment key={workspaceKey}>{children}</Fragment>}
      {isStepShown && lastStep && (
        <WorkspaceErrorBoundary>
          <Suspense>
            <SignInLayer step={lastStep} leaving={step === undefined} />
          </Suspense>
        </WorkspaceErrorBoundary>
      )}
    </>
  );
}
