import { cn } from '@/components/ui';
import type { AccountStep } from '@/stores/account/accountStore';
import { JoinChurchScreen } from './JoinChurchScreen';
import { SignInShell } from './SignInShell';
import { SeatSelectionScreen } from './seat/SeatSelectionScreen';
import { LoginScreen } from './signIn/LoginScreen';

const SCREENS = {
  'sign-in': <LoginScreen />,
  church: <JoinChurchScreen />,
  seat: <SeatSelectionScreen />,
};

interface SignInLayerProps {
  step: AccountStep;
  /** It is on its way out, and no longer takes clicks or keys. */
  leaving: boolean;
}

/** Fills the window. Being a dialog, it keeps the workspace's keys to itself. */
export default function SignInLayer({ step, leaving }: SignInLayerProps) {
  return (
    <div
      role="dialog"
      aria-label="Sign in to Orvane"
      aria-modal={!leaving}
      inert={leaving}
      data-sign-in
      className={cn('fixed inset-0 z-(--z-modal-backdrop)', leaving ? 'animate-fade-out' : 'animate-fade-in')}
    >
      <SignInShell step={step}>{(shown) => SCREENS[shown]}</SignInShell>
    </div>
  );
}
