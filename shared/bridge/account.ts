import { z } from 'zod';
import { invoke, type Result } from './contract';

export const accountSetupChannels = {
  /** `signedInHere`: the page still holds something of an earlier sign-in. */
  resolveAccountSetup: invoke(
    'account-setup:resolve',
    z.object({ signedInHere: z.boolean().catch(false) }),
  ).returns<Result<{ needsFirstSignIn: boolean }>>(),
  markComputerSignedIn: invoke('account-setup:mark-signed-in').returns<Result>(),
};
