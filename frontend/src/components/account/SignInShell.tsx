/*
 * Frames the sign-in steps with the silhouette behind, the logo above and the app version below.
 * The current step goes through StepTransition, which gets the children function and so asks the
 * caller for the content of a step. The version is the only state kept here.
 */
import { type ReactNode, useEffect, useState } from 'react';
import logo from '@/assets/logo.svg';
import { StepTransition } from '@/components/ui';
import { WindowControls } from '@/components/workspace/WindowControls';
import { getAppVersion } from '@/services/updates/appVersion';
import { AppSilhouette } from './AppSilhouette';

/**
 * Generic, so that children receives the caller's own step type: SignInLayer can look up its
 * SCREENS with it without a cast.
 */
interface SignInShellProps<Step extends string> {
  step: Step;
  children(step: Step): ReactNode;
}

/** The window's frame while there is no workspace to show. */
export function SignInShell<Step extends string>({ step, children }: SignInShellProps<Step>) {
  const [version, setVersion] = useState<string | null>(null);
  // The void makes the effect return nothing, since React would take a returned promise for a
  // cleanup. Until the version arrives it is null, and the caption is shown without it.
  useEffect(() => void getAppVersion().then(setVersion), []);

  // The window strip comes last so that it lies over the scrolling content. The content's top
  // padding (pt-14) is larger than the strip's height (h-11), so the panel starts out clear of it.
  // On macOS the strip has no WindowControls.
  return (
    <div className="relative h-full">
      <AppSilhouette />
      <div className="relative flex h-full flex-col overflow-y-auto px-4 pt-14 pb-6">
        <div className="m-auto w-full max-w-105">
          <div className="mb-5 flex items-center justify-center gap-2.5">
            <img src={logo} alt="" draggable={false} className="size-8" />
            <h1 className="text-h1 font-bold tracking-tight">Orvane</h1>
          </div>
          <div className="panel p-6 shadow-popover">
            <StepTransition step={step}>{children}</StepTransition>
          </div>
          <p className="mt-4 text-center text-caption text-tertiary">
            Presentation software for churches{version && ` · Version ${version}`}
          </p>
        </div>
      </div>
      <div className="window-drag absolute inset-x-0 top-0 flex h-11 justify-end">
        {window.appAPI.platform !== 'darwin' && <WindowControls />}
      </div>
    </div>
  );
}
