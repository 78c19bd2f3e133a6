import { useAccountStore } from '@/stores/account/accountStore';
import { belongsToChurch } from './accountSetup';

/** The operator has said that this computer belongs to the account's church. It is still to be given a seat there. */
export async function joinChurch(): Promise<void> {
  const { churchToJoin } = useAccountStore.getState();
  if (!churchToJoin || !(await belongsToChurch(churchToJoin.id, { isConfirmed: true }))) return;

  // The account may have been left meanwhile.
  if (useAccountStore.getState().churchToJoin === churchToJoin)
    useAccountStore.setState({ currentTeam: churchToJoin, churchToJoin: null });
}
