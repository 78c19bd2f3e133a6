import type { UpdateStatus } from '@shared/types/updateStatus';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { notify } from '@/stores/notifications/notify';
import { restartToUpdate } from './restartToUpdate';

const FIRST_OFFER_KEY = 'ks.update.firstOfferedAt';
const DAY_MS = 24 * 60 * 60_000;

/** The longer an update has waited, the plainer the words. */
const NOTICES = [
  {
    afterMs: 7 * DAY_MS,
    tone: 'warning',
    message: 'Please restart to finish updating',
    description:
      'This update has been waiting over a week. Restarting takes a moment and keeps Orvane working smoothly.',
    label: 'Restart now',
  },
  {
    afterMs: 2 * DAY_MS,
    tone: 'info',
    message: 'An update is ready and waiting',
    description:
      'Restart Orvane when it’s convenient to finish updating. It also installs the next time you close the app.',
    label: 'Restart now',
  },
  {
    afterMs: 0,
    tone: 'info',
    message: 'Update ready — Restart to apply',
    description: 'Orvane will also update itself the next time you close it.',
    label: 'Restart',
  },
] as const;

let hasOffered = false;

/** Tells of an update that is ready, once in the life of the page. */
export function showUpdateNotices({ state, version = '', installStalled }: UpdateStatus): void {
  if (state !== 'downloaded' || hasOffered) return;
  hasOffered = true;

  if (installStalled) {
    notify.warning('The update didn’t finish installing', {
      description: 'Still running the current version.',
      action: { label: 'Restart now', onClick: restartToUpdate },
    });
    return;
  }

  const waitingMs = Date.now() - firstOfferedAt(version);
  const notice = NOTICES.find(({ afterMs }) => waitingMs >= afterMs) ?? NOTICES[2];
  const { tone, message, description, label } = notice;
  // During a show it waits for the end, like every notice that answers nobody.
  notify.banner('app-update', message, {
    tone,
    description,
    action: { label, onClick: restartToUpdate },
  });
}

/** Of this version, over all starts of the program. */
function firstOfferedAt(version: string): number {
  const now = Date.now();
  const offer = parseJsonRecord(localStorage.getItem(FIRST_OFFER_KEY) ?? '');
  if (offer?.version === version && typeof offer.at === 'number') return Math.min(offer.at, now);

  try {
    localStorage.setItem(FIRST_OFFER_KEY, JSON.stringify({ version, at: now }));
  } catch {
    // On a full disk the update counts as new once more.
  }
  return now;
}
