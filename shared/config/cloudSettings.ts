import { z } from 'zod';

interface FirebaseSettings {
  apiKey: string;
  projectId: string;
  /** The realtime database, which tells who is present. */
  databaseUrl?: string;
  /** What stands in for each service on this computer, such as Google's own emulators. */
  authEmulator?: string;
  firestoreEmulator?: string;
  databaseEmulator?: string;
}

/** Where the cloud services are, and their public keys. A service without a setting is off. */
export interface CloudSettings {
  /** Churches, seats, sync, the preset store, and the signed configuration unless that has an address of its own. */
  webApiUrl?: string;
  /** The pages that open in the operator's browser: signing in, terms, support. */
  websiteUrl?: string;
  /** The public key with which the web site's human check is asked for. */
  humanCheckKey?: string;
  /** Sign-in, documents and presence. */
  firebase?: FirebaseSettings;
  /** The relay that listens to the service, and its phone companion. */
  relayUrl?: string;
  /** Online Bibles, and the writing helpers. */
  smartFeaturesUrl?: string;
  remoteConfigUrl?: string;
  /** The publisher's Ed25519 key, in Base64. */
  remoteConfigKey?: string;
  /** Where crash reports go. */
  sentryDsn?: string;
  updateFeedUrl?: string;
  /** The folder of pictures for posts. */
  postBackgroundsUrl?: string;
  /** Who may fill a sign-in window that a page opens. */
  signInHosts: { providers: string[]; handler?: string };
}

const withoutFinalSlash = (address: string) => address.replace(/\/+$/, '');
const exactHttpsAddress = z.url({ protocol: /^https$/, error: 'is not an https address' });
const httpsAddress = exactHttpsAddress.transform(withoutFinalSlash);
const emulatorAddress = z
  .url({
    protocol: /^https?$/,
    hostname: /^(localhost|127\.0\.0\.1)$/,
    error: 'is not an address on this computer',
  })
  .transform(withoutFinalSlash);
const key = z.string().regex(/^\S+$/, 'contains a blank');
const hostName = z.hostname('is not a host name');

const environmentSchema = z
  .object({
    KESRIN_API_URL: httpsAddress,
    OV_WEBSITE_URL: httpsAddress,
    OV_HUMAN_CHECK_KEY: key,
    OV_FIREBASE_API_KEY: key,
    OV_FIREBASE_PROJECT_ID: key,
    OV_FIREBASE_DATABASE_URL: httpsAddress,
    OV_AUTH_EMULATOR: emulatorAddress,
    OV_FIRESTORE_EMULATOR: emulatorAddress,
    OV_DATABASE_EMULATOR: emulatorAddress,
    COMPANION_API_URL: httpsAddress,
    SMART_FEATURES_API_URL: httpsAddress,
    REMOTE_CONFIG_URL: exactHttpsAddress,
    OV_REMOTE_CONFIG_KEY: z.base64('is not Base64').length(44, 'is not a 32-byte key'),
    SENTRY_DSN: httpsAddress,
    OV_UPDATE_FEED_URL: httpsAddress,
    OV_POST_BACKGROUNDS_URL: httpsAddress,
    OV_SIGN_IN_PROVIDER_HOSTS: z
      .string()
      .transform((list) => list.split(',').map((host) => host.trim()))
      .pipe(z.array(hostName)),
    OV_SIGN_IN_HANDLER_HOST: hostName,
  })
  .partial();

type CloudEnvironment = z.output<typeof environmentSchema>;

/** The variables that are well formed, and what is wrong with the others. */
function checkEnvironment(environment: Record<string, string | undefined>): {
  values: CloudEnvironment;
  problems: string[];
} {
  const given = Object.fromEntries(Object.entries(environment).filter(([, value]) => value));
  const result = environmentSchema.safeParse(given);
  if (result.success) return { values: result.data, problems: [] };

  const problems = new Map(result.error.issues.map(({ path, message }) => [String(path[0]), message]));
  const { values } = checkEnvironment(
    Object.fromEntries(Object.entries(given).filter(([name]) => !problems.has(name))),
  );
  return { values, problems: [...problems].map(([name, message]) => `${name} ${message}`) };
}

function firebaseSettings(values: CloudEnvironment): FirebaseSettings | undefined {
  const { OV_FIREBASE_API_KEY: apiKey, OV_FIREBASE_PROJECT_ID: projectId } = values;
  if (!apiKey || !projectId) return undefined;

  return {
    apiKey,
    projectId,
    databaseUrl: values.OV_FIREBASE_DATABASE_URL,
    authEmulator: values.OV_AUTH_EMULATOR,
    firestoreEmulator: values.OV_FIRESTORE_EMULATOR,
    databaseEmulator: values.OV_DATABASE_EMULATOR,
  };
}

/** A malformed variable counts as unset. `problems` names it, but never tells its value. */
export function readCloudSettings(environment: Record<string, string | undefined>): {
  settings: CloudSettings;
  problems: string[];
} {
  const { values, problems } = checkEnvironment(environment);

  return {
    settings: {
      webApiUrl: values.KESRIN_API_URL,
      websiteUrl: values.OV_WEBSITE_URL,
      humanCheckKey: values.OV_HUMAN_CHECK_KEY,
      firebase: firebaseSettings(values),
      relayUrl: values.COMPANION_API_URL,
      smartFeaturesUrl: values.SMART_FEATURES_API_URL,
      remoteConfigUrl: values.REMOTE_CONFIG_URL,
      remoteConfigKey: values.OV_REMOTE_CONFIG_KEY,
      sentryDsn: values.SENTRY_DSN,
      updateFeedUrl: values.OV_UPDATE_FEED_URL,
      postBackgroundsUrl: values.OV_POST_BACKGROUNDS_URL,
      signInHosts: {
        providers: values.OV_SIGN_IN_PROVIDER_HOSTS ?? [],
        handler: values.OV_SIGN_IN_HANDLER_HOST,
      },
    },
    problems,
  };
}
