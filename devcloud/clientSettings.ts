import type { DevCloud } from './DevCloud';
import type { CloudLine } from './frame/CloudLine';
import type { Certificate } from './frame/certificate';

/** The environment in which the program finds every service on this line. */
export function clientSettings({ services }: DevCloud, { address }: CloudLine): Record<string, string> {
  return {
    KESRIN_API_URL: address,
    OV_WEBSITE_URL: address,
    OV_HUMAN_CHECK_KEY: 'local',
    OV_FIREBASE_API_KEY: 'local',
    OV_FIREBASE_PROJECT_ID: 'local',
    OV_AUTH_EMULATOR: address,
    OV_FIRESTORE_EMULATOR: address,
    OV_DATABASE_EMULATOR: address,
    COMPANION_API_URL: address,
    SMART_FEATURES_API_URL: address,
    OV_POST_BACKGROUNDS_URL: `${address}/post-backgrounds/v1`,
    OV_REMOTE_CONFIG_KEY: services.remoteConfig.publicKey,
    OV_UPDATE_FEED_URL: `${address}/releases`,
    SENTRY_DSN: services.crashReports.dsn(address),
  };
}

/** What has the program's browser trust the stand-in. Its main process needs `NODE_EXTRA_CA_CERTS`. */
export function trustSwitch({ fingerprint }: Certificate): string {
  return `--ignore-certificate-errors-spki-list=${fingerprint}`;
}
