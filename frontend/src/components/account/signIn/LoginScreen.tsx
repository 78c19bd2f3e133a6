/*
 * Shows the ways to sign in and to create an account while online, and the setup screen for as
 * long as the store says offline.
 */
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { NewAccountPrompt } from './NewAccountPrompt';
import { OfflineSetupScreen } from './OfflineSetupScreen';
import { SignInPanel } from './SignInPanel';

export function LoginScreen() {
  const isOnline = useOnlineStatusStore((state) => state.isOnline);
  if (!isOnline) return <OfflineSetupScreen />;

  return (
    <div className="flex flex-col gap-4">
      <SignInPanel />
      <NewAccountPrompt />
    </div>
  );
}
