import { z } from 'zod';
import { push, send } from './contract';

/** Whatever is no text counts as "nobody is signed in". */
const tokenSchema = z.string().min(1).nullable().catch(null);

/** Only the page can sign in. It hands the main process each new ID token, and null after a sign-out. */
export const identityTokenChannels = {
  setIdToken: send('auth:set-id-token', tokenSchema),
  /** Asks for a newly made token of the user who is signed in by the time it answers. */
  onRefreshRequest: push<{ requestId: string }>('auth:refresh-id-token'),
  sendRefreshedToken: send(
    'auth:id-token-refreshed',
    z.object({ requestId: z.string(), token: tokenSchema }),
  ),
};

const text = z.string().catch('');
/** Nothing but true itself grants a right. */
const right = z.boolean().catch(false);
export const NO_COMPANION_SCOPE = {
  teamId: '',
  seatId: '',
  seatName: '',
  connectionId: '',
  canEditLibrary: false,
  canUploadMedia: false,
};

/** The church and the seat that this computer works for. A text is empty where there is none. */
const companionScopeSchema = z
  .object({
    teamId: text,
    seatId: text,
    seatName: text,
    /** Of this computer's hold on the seat. */
    connectionId: text,
    canEditLibrary: right,
    canUploadMedia: right,
  })
  .catch(NO_COMPANION_SCOPE);

export type CompanionScope = z.output<typeof companionScopeSchema>;

export const companionScopeChannels = {
  setScope: send('companion:set-scope', companionScopeSchema),
};
