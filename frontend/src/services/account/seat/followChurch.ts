/*
 * Copies a church's document into the account store as reports of it arrive.
 */
import { followDocument } from '@/services/cloud/followDocument';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('TeamListener');

/** Keeps the church as it is now. Answers its clean-up. */
export function followChurch(teamId: string): () => void {
  const { stop } = followDocument({
    name: 'team',
    path: `teams/${teamId}`,
    errorLabel: 'TeamListener.onSnapshot',
    onDocument({ data }) {
      // A missing document is only logged, so the last known church stays; a report for a church
      // that is no longer the current one must not overwrite its successor.
      if (!data) logger.warn(`Team document ${teamId} does not exist`);
      else if (useAccountStore.getState().currentTeam?.id === teamId)
        useAccountStore.setState({ currentTeam: readTeam(teamId, data) });
    },
  });
  return stop;
}
