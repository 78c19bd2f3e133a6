/*
 * Lets the user sign out after a confirmation, with wording that depends on whether the sign-in is
 * live or just remembered. A step value moves the row from button to question to progress. Success
 * closes the settings dialog; an error leaves the question open for another try.
 */
import { useState } from 'react';
import { Button, SettingsRow, SettingsSection } from '@/components/ui';
import { signOutCleanly } from '@/services/account/signOut';
import { useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { reportLabelledError } from '@/utils/errorReporting';

/** What is said of a computer that goes by the sign-in it remembers, without a live one. */
function savedSignInTexts(isOnline: boolean) {
  // Being online changes the label alone. The fields match those of the live texts, so the row can
  // use either set without checking which it has.
  return {
    label: isOnline ? 'Using your saved sign-in' : "You're offline",
    description: 'Sign in to reconnect, or to switch accounts.',
    action: 'Sign in or switch account',
    question: "Sign out? You'll need an internet connection to sign back in.",
  };
}

const LIVE_SIGN_IN_TEXTS = {
  label: 'Sign out of this computer',
  description: undefined,
  action: 'Sign out',
  question: "Sign out? You'll need to sign in again on this computer.",
};

export function SessionSection() {
  // The tab can show a remembered user without a Firebase user. The button then reads "Sign in or
  // switch account", yet it leads through the same question and the same sign-out.
  const isLive = useAccountStore((state) => state.firebaseUser !== null);
  const isOnline = useOnlineStatusStore((state) => state.isOnline);
  const closeSettings = useUnifiedStore((state) => state.modals.closeSettings);
  // Goes from 'idle' to 'confirming' to 'signing-out', and to 'failed' on an error. 'failed' keeps
  // the question and both buttons, so Sign out works as a retry and Cancel goes back to 'idle'.
  const [step, setStep] = useState<'idle' | 'confirming' | 'signing-out' | 'failed'>('idle');
  // Chosen on every render, so the label and the question follow if the connection or the sign-in
  // changes while the question is open.
  const texts = isLive ? LIVE_SIGN_IN_TEXTS : savedSignInTexts(isOnline);

  async function signOut(): Promise<void> {
    // Set before the wait, so that the button shows its loading state and Cancel is disabled while
    // the sign-out runs.
    setStep('signing-out');
    try {
      await signOutCleanly();
      // Reached only when the sign-out did not throw, so after a failure the dialog stays open
      // with the error message in it.
      closeSettings();
    } catch (error) {
      reportLabelledError('AccountSettingsTab.signOut', error);
      setStep('failed');
    }
  }

  return (
    <SettingsSection title="Session">
      <SettingsRow
        label={texts.label}
        description={texts.description}
        control={
          step === 'idle' && (
            <Button
              size="sm"
              variant="secondary"
              data-tour="settings.sign-out"
              onClick={() => setStep('confirming')}
            >
              {texts.action}
            </Button>
          )
        }
      >
        {step !== 'idle' && (
          <div className="flex flex-col gap-3">
            <p className="text-control">{texts.question}</p>
            {step === 'failed' && (
              <p role="alert" className="text-control text-error">
                Couldn't sign out. Check your internet and try again.
              </p>
            )}
            <div className="flex gap-2">
              <Button size="sm" variant="danger" loading={step === 'signing-out'} onClick={signOut}>
                {step === 'signing-out' ? 'Signing out…' : 'Sign out'}
              </Button>
              <Button
                size="sm"
                variant="secondary"
                disabled={step === 'signing-out'}
                onClick={() => setStep('idle')}
              >
                Cancel
              </Button>
            </div>
          </div>
        )}
      </SettingsRow>
    </SettingsSection>
  );
}
