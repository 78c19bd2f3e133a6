import type { DiskProblem } from '@shared/bridge/app';
import { notify } from '@/stores/notifications/notify';

const NOTICE_ID = 'disk-problem';

const TEXTS: Record<DiskProblem, { message: string; description: string }> = {
  full: {
    message: "This computer's disk is full",
    description: "What you saved before is safe, but new changes can't be saved until you free some space.",
  },
  'read-only': {
    message: "Orvane isn't allowed to write to its data folder",
    description:
      "What you saved before is safe, but new changes can't be saved until the folder is writable.",
  },
};

/** Names the cause that the notices about a failed save or load cannot know. It does not wait for a presentation's end. */
export async function checkDisk(): Promise<void> {
  const problem = await window.appAPI.system.getDiskProblem().catch(() => null);

  if (!problem) return;

  const { message, description } = TEXTS[problem];
  notify.banner(NOTICE_ID, message, { description, tone: 'warning', critical: true });
}

export function withdrawDiskNotice(): void {
  notify.dismissBanner(NOTICE_ID);
}
