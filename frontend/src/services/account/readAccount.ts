import { isAccessDeniedError } from '@/services/cloud/cloudErrors';
import { readDocWithRetry } from '@/services/cloud/readDocWithRetry';
import { useAccountStore } from '@/stores/account/accountStore';
import { readProfile, readTeam, type UserProfile } from '@/stores/account/teamDocuments';
import { reportLabelledError } from '@/utils/errorReporting';
import { belongsToChurch } from './accountSetup';
import { followOwnRole } from './ownRole';

type ProfileRead =
  | { status: 'loaded'; profile: UserProfile }
  /** The account was left while its profile was being read. */
  | { status: 'superseded' }
  | { status: 'refused' }
  | { status: 'unreachable' };

/** Reads a document for the account that is in use now. Answers null when that account has been left meanwhile. */
async function readForAccount(path: string, label: string) {
  const { authEpoch } = useAccountStore.getState();
  const document = await readDocWithRetry(path, label);
  return useAccountStore.getState().authEpoch === authEpoch ? document : null;
}

export async function readUserProfile(uid: string): Promise<ProfileRead> {
  try {
    const document = await readForAccount(`users/${uid}`, 'users');
    if (!document) return { status: 'superseded' };
    if (!document.data) return { status: 'refused' };

    const profile = readProfile(uid, document.data);
    useAccountStore.setState({ currentUser: profile });
    followOwnRole(uid);
    return { status: 'loaded', profile };
  } catch (error) {
    reportLabelledError('AppStore.loadUserProfile', error);
    return { status: isAccessDeniedError(error) ? 'refused' : 'unreachable' };
  }
}

/**
 * Reads the account's church, for which this computer works from then on if it belongs to it. Without an answer the one
 * that is remembered stays.
 */
export async function loadTeam(teamId: string): Promise<'answered' | 'unreachable'> {
  const { currentTeam: remembered, authEpoch } = useAccountStore.getState();
  if (remembered?.id !== teamId) useAccountStore.setState({ currentTeam: null, selectedSeat: null });

  try {
    const document = await readForAccount(`teams/${teamId}`, 'teams');
    if (document && !document.data) reportLabelledError('AppStore.loadTeam', new Error('Team not found'));
    if (!document?.data) return 'answered';

    const team = readTeam(teamId, document.data);
    const belongsHere = await belongsToChurch(teamId);
    if (useAccountStore.getState().authEpoch === authEpoch)
      useAccountStore.setState(belongsHere ? { currentTeam: team } : { churchToJoin: team });
    return 'answered';
  } catch (error) {
    reportLabelledError('AppStore.loadTeam', error);
    return isAccessDeniedError(error) ? 'answered' : 'unreachable';
  }
}
