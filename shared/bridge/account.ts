import { LEGAL_DOCUMENTS } from '@cloud/legal';
import { z } from 'zod';
import { invoke, push, type Result } from './contract';

export const accountSetupChannels = {
  /** `signedInHere`: the page still holds something of an earlier sign-in. */
  resolveAccountSetup: invoke(
    'account-setup:resolve',
    z.object({ signedInHere: z.boolean().catch(false) }),
  ).returns<Result<{ needsFirstSignIn: boolean }>>(),
  markComputerSignedIn: invoke('account-setup:mark-signed-in').returns<Result>(),
  /** Answers whether this computer belongs to that church. It does if somebody has said so, and where it had none. */
  joinChurch: invoke(
    'account-setup:join-church',
    z.object({ teamId: z.string().min(1), isConfirmed: z.boolean() }),
  ).returns<Result<{ belongs: boolean }>>(),
};

export type ReturnListenerStart =
  { ok: true; port: number; redirectUri: string } | { ok: false; error: string };

/** What the browser brought back from the sign-in page. */
export type BrowserReturn = { state: string } & ({ code: string } | { error: string });

export const browserReturnChannels = {
  /** Opens a port on this computer for the browser to come back to, in place of any earlier one. */
  startLoopback: invoke(
    'auth:loopback:start',
    z.object({ expectedState: z.string().catch('') }),
  ).returns<ReturnListenerStart>(),
  stopLoopback: invoke('auth:loopback:stop').returns(),
  onLoopbackCallback: push<BrowserReturn>('auth:loopback:callback'),
};

export const legalAcceptanceSchema = z.object({
  doc: z.enum(LEGAL_DOCUMENTS, { error: ({ input }) => `Unknown legal document id: ${String(input)}` }),
  version: z.string('Legal acceptance needs a version').min(1, 'Legal acceptance needs a version'),
  acceptedAt: z.custom<string>(
    (value) => typeof value === 'string' && !Number.isNaN(Date.parse(value)),
    'Legal acceptance needs a valid ISO timestamp',
  ),
});
export type LegalAcceptance = z.infer<typeof legalAcceptanceSchema>;

export const legalChannels = {
  /** Answers as soon as the record is saved. It is sent to the account when there is one. */
  recordAcceptance: invoke('legal:record-acceptance', legalAcceptanceSchema).returns(),
};
