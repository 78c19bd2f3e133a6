import { z } from 'zod';

/** `GET`, for anyone. Answers a signed configuration, or a 304 to a caller that has it already. */
export const REMOTE_CONFIG_PATH = '/api/v1/config/kill-switch';

const BUILT_IN_TELEMETRY = { globalSampleRate: 0.05, disabledEvents: [] };

const NO_REMOVAL = { all: false, translations: [] };

/**
 * What the publisher can change in every installed copy without a release. A member that is missing or malformed has
 * its built-in value, and further members are kept.
 */
export const remoteConfigSchema = z.looseObject({
  schemaVersion: z.number(),
  /** Only a later configuration replaces another. */
  generatedAt: z.string(),
  /** By tour id. One that is not named is on. */
  tours: z.record(z.string(), z.unknown()).catch({}),
  telemetry: z
    .looseObject({
      globalSampleRate: z.number().min(0).max(1).catch(BUILT_IN_TELEMETRY.globalSampleRate),
      disabledEvents: z.array(z.string()).catch(BUILT_IN_TELEMETRY.disabledEvents),
    })
    .catch(BUILT_IN_TELEMETRY),
  /** A word to every church, until it is closed. A new one needs a new id. */
  announcement: z
    .object({ id: z.string().min(1), message: z.string().min(1), description: z.string().optional() })
    .optional()
    .catch(undefined),
  /** Older versions must be updated before work goes on. */
  minSupportedAppVersion: z.string().catch('0.0.0'),
  mediaSyncEnabled: z.boolean().catch(false),
  /** Without a name, the service chooses the model itself. */
  aiModels: z.looseObject({ slideDesigner: z.string().optional().catch(undefined) }).catch({}),
  /** The online Bibles whose text every computer has to remove, because a licence has ended. */
  licensedTextRemoval: z
    .looseObject({ all: z.boolean().catch(false), translations: z.array(z.string()).catch([]) })
    .catch(NO_REMOVAL),
});
export type RemoteConfig = z.infer<typeof remoteConfigSchema>;

export const BUILT_IN_REMOTE_CONFIG: RemoteConfig = {
  schemaVersion: 1,
  generatedAt: '1970-01-01T00:00:00.000Z',
  tours: {},
  telemetry: BUILT_IN_TELEMETRY,
  minSupportedAppVersion: '0.0.0',
  mediaSyncEnabled: false,
  aiModels: { slideDesigner: 'gpt-4.1-mini' },
  licensedTextRemoval: NO_REMOVAL,
};

/** The Ed25519 signature is of `JSON.stringify(config)` in UTF-8, whatever the bytes of the answer looked like. */
export const signedRemoteConfigSchema = z.looseObject({
  config: z.unknown(),
  signatureBase64: z.string(),
});
