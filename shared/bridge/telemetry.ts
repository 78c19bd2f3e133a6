import { invoke } from './contract';

/** The random id under which this installation reports. */
export const installIdentityChannels = {
  getInstallId: invoke('identity:get-install-id').returns<string>(),
  resetInstallId: invoke('identity:reset-install-id').returns<string>(),
};
