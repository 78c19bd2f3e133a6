import { useAccountStore } from '@/stores/account/accountStore';

/** Whose chat this is. A guest has none. */
export function useChatUser(): string | null {
  return useAccountStore(({ authStatus, firebaseUser }) =>
    authStatus === 'guest' ? null : (firebaseUser?.uid ?? null),
  );
}
