import { seatReleaseSchema } from '@cloud/seats';
import { createLogger } from '../../utils/logger';
import { orvaneApi } from '../cloud/apiClient';
import { getCompanionScope } from '../cloud/companionScope';

const LIMIT_MS = 1500;

const log = createLogger('ReleaseSeat');

/** Lets another computer have the seat that this one leaves by ending. Never rejects. */
export async function releaseSeat(): Promise<void> {
  const claim = seatReleaseSchema.safeParse(getCompanionScope());
  if (!claim.success) return;

  const answer = await orvaneApi.post('/api/companion/disconnect', claim.data, {
    timeoutMs: LIMIT_MS,
    retry: false,
  });
  if (!answer.ok) log.warn('Seat release failed', { cause: answer.error.kind });
}
