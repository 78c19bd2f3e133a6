/*
 * Turns the posts on or off, and allows posts of services from before that. Both send their
 * agreement through one helper, which adds the app version and the platform, saves, and turns a
 * failure into a message and false.
 */
import {
  PAST_SERVICES_TERMS_VERSION,
  POSTS_TERMS_VERSION,
  type PostsSettingsChange,
} from '@cloud/sundayPosts';
import { notifyError } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { CONNECTION_HINT, SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/wording/postLooks';
import { apiErrorFields } from '../loading/loadSundayPosts';
import { saveSundayPostsSettings } from './savePostsSettings';

export const OWNER_ONLY_TEXT = "Ask your church's owner to change this.";

const NO_TIME_ZONE = "We couldn't read this computer's time zone.";
/**
 * Error codes whose cause can be named. The rest get the hint about the connection.
 */
const REASONS = new Map<string | null, string>([
  ['ROLE_FORBIDDEN', OWNER_ONLY_TEXT],
  ['TIME_ZONE_REQUIRED', NO_TIME_ZONE],
  ['INVALID_TIME_ZONE', NO_TIME_ZONE],
  ['APP_VERSION_UNKNOWN', 'Restart Orvane and try again.'],
]);

const logger = createRendererLogger('SundayPostsSwitch');

/**
 * A failed read and an empty answer end in the same error, which has its own entry among the
 * reasons.
 */
async function requireAppVersion(): Promise<string> {
  const version = await window.appAPI.update.getVersion().catch(() => null);
  if (!version) throw new SundayPostsApiError({ status: 0, code: 'APP_VERSION_UNKNOWN' });
  return version;
}

/** False when it failed, which the operator is told. */
async function agree(
  change: Omit<PostsSettingsChange, 'appVersion' | 'platform'>,
  failure: string,
): Promise<boolean> {
  try {
    // The version is awaited before the save is called, so without one nothing is sent. Inside the
    // try, that error reaches the operator like a failed save.
    await saveSundayPostsSettings({ ...change, appVersion: await requireAppVersion(), platform: 'desktop' });
    return true;
  } catch (error) {
    logger.warn('Saving an agreement to the posts failed', { failure, ...apiErrorFields(error) });
    const code = error instanceof SundayPostsApiError ? error.code : null;
    notifyError(failure, REASONS.get(code) ?? CONNECTION_HINT);
    return false;
  }
}

/** Turns the church's posts on, which takes both agreements, or off. False when it failed, which the operator is told. */
export function switchPosts(isOn: boolean): Promise<boolean> {
  // The computer's time zone is sent only when the loaded settings have none, so turning the posts
  // on again from another zone does not replace the church's own.
  const zoneIsKnown = Boolean(useSundayPostsStore.getState().settings?.timeZone);
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const agreement = {
    speakerConfirmed: true,
    termsAgreed: true,
    ...(!zoneIsKnown && timeZone && { timeZone }),
  } as const;
  // Turning off sends no confirmations and no time zone, only the switch and the version of the
  // terms.
  return agree(
    { enabled: isOn, ...(isOn && agreement), promptVersion: POSTS_TERMS_VERSION },
    `Couldn't turn ${isOn ? 'on' : 'off'} ${SUNDAY_POSTS_NAME}`,
  );
}

/** Lets posts be made of services from before they were turned on. False when it failed, which the operator is told. */
export function allowEarlierServices(): Promise<boolean> {
  return agree(
    {
      pastServicesAllowed: true,
      pastSpeakerConfirmed: true,
      promptVersion: PAST_SERVICES_TERMS_VERSION,
    },
    "Couldn't turn on earlier services",
  );
}
