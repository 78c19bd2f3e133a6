/*
 * Compares the running version with the lowest one that the configuration supports, and answers
 * the result as one MinVersionGate.
 */
import type { RemoteConfig } from '@cloud/remoteConfig';
import type { MinVersionGate } from '@shared/bridge/remoteConfig';
import { isBelowMinVersion } from '@shared/utils/isBelowMinVersion';
import { describeUpdateBlockingLocation } from '../updates/installLocationWarning';

export function composeMinVersionGate(
  { minSupportedAppVersion: minVersion }: RemoteConfig,
  currentVersion: string,
  execPath: string,
  platform: string,
): MinVersionGate {
  const blocked = isBelowMinVersion(currentVersion, minVersion);
  // The install location is looked at only when blocked; otherwise, or without a finding, the
  // reason is null.
  const reason = blocked ? describeUpdateBlockingLocation(execPath, platform) : undefined;
  return { blocked, currentVersion, minVersion, blockingLocationReason: reason ?? null };
}
