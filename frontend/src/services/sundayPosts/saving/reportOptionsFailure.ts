/*
 * Turns a failed save of the options into a log line and one message to the operator. Only an
 * error from the posts API has a code and a field to explain it; for others the hint about the
 * connection is shown.
 */
import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { CONNECTION_HINT } from '@/utils/sundayPosts/wording/postLooks';
import { apiErrorFields } from '../loading/loadSundayPosts';
import { OWNER_ONLY_TEXT } from './switchPosts';

/**
 * Dotted paths reach into the nested options. A field without an entry here is called "that
 * setting".
 */
const FIELD_LABELS: readonly (readonly [path: string, label: string])[] = [
  ['writingStyle', 'your writing style'],
  ['lettering', 'your lettering'],
  ['logo', 'your logo setting'],
  ['postsPerWeek', 'posts per week'],
  ['more.postTypes', 'the kinds of posts'],
  ['more.hashtags', 'your hashtags'],
  ['more.storySize', 'Sunday wrapped stories'],
  ['more.churchNameLine', 'the church name line'],
  ['more.schedule', 'your days and time'],
  ['more.quoteLine', 'the line under quotes'],
  ['more.lift', 'the text shadow'],
  ['more.textSize', 'the text size'],
];

const logger = createRendererLogger('SundayPostsOptions');

/** Tells the operator which option was not saved, and why. */
export function reportOptionsFailure(error: unknown): void {
  const { code = null, field = null } = error instanceof SundayPostsApiError ? error : {};
  logger.warn('Saving the options failed', { ...apiErrorFields(error), field });

  // A path also covers what lies below it: "more.schedule.days" finds "your days and time". The
  // added dot keeps "logo" from matching a field such as "logoSize".
  const label = FIELD_LABELS.find(([path]) => field === path || field?.startsWith(`${path}.`))?.[1];
  if (code === 'INVALID_OPTIONS')
    notifyError(`Couldn't save ${label ?? 'that setting'}`, 'Check what you entered and try again.');
  else
    notifyError("Couldn't save that setting", code === 'ROLE_FORBIDDEN' ? OWNER_ONLY_TEXT : CONNECTION_HINT);
}
