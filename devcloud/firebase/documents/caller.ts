import type { Accounts } from '../../state/Accounts';
import { StoreError } from './StoreError';

/** Who sent these headers: null without a token. */
export function callerOf(accounts: Accounts, headers: string): string | null {
  const token = /Bearer (\S+)/.exec(headers)?.[1];
  if (!token) return null;

  const account = accounts.verify('id', token);
  if (!account) throw new StoreError('UNAUTHENTICATED');
  return account.uid;
}
