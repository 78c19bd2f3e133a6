/*
 * Exposes account setup to the page by passing each request, along with the shared inputs given at
 * construction, to the account service. It keeps no state of its own.
 */
import { accountSetupChannels } from '@shared/bridge/account';
import {
  type AccountSetupInputs,
  joinChurch,
  markComputerSignedIn,
  resolveAccountSetup,
} from '../../services/account/accountSetup';
import { BaseHandler } from '../BaseHandler';

export class AccountSetupHandler extends BaseHandler {
  constructor(private readonly inputs: AccountSetupInputs) {
    super();
  }

  getName() {
    return 'AccountSetupHandler';
  }

  getHandlers() {
    // Errors thrown by the service come back as failure records. The outcome of joining is data,
    // so even a negative answer in belongs arrives as a success.
    return [
      this.wrapHandler(accountSetupChannels.resolveAccountSetup, (_event, { signedInHere }) =>
        this.success(resolveAccountSetup(this.inputs, signedInHere)),
      ),
      this.command(accountSetupChannels.markComputerSignedIn, () => markComputerSignedIn(this.inputs)),
      this.wrapHandler(accountSetupChannels.joinChurch, (_event, { teamId, isConfirmed }) =>
        this.success({ belongs: joinChurch(this.inputs, teamId, { isConfirmed }) }),
      ),
    ];
  }
}
