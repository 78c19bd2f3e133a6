import { errorName } from '@shared/utils/errorName';
import { z } from 'zod';
import type { CloudUser } from '@/services/cloud/CloudAuth';
import { createRendererLogger } from '@/utils/logger';
import { callWebApi } from './webApi';

const answerSchema = z.object({ claimUpdated: z.boolean().catch(false) });

const logger = createRendererLogger('syncTeamClaims');

/** Has the service write the user's church into their token, which other services go by. Never rejects. */
export async function syncTeamClaims(user: CloudUser, limitMs: number): Promise<void> {
  try {
    const { claimUpdated } = answerSchema.parse(await callWebApi('/api/teams/sync-claims', { limitMs }));
    if (claimUpdated) await user.getIdToken(true);
  } catch (error) {
    logger.warn('Team claim sync failed', errorName(error));
  }
}
