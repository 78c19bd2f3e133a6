import type { DiskProblem } from '@shared/bridge/app';
import { notify } from '@/stores/notifications/notify';

const NOTICE_ID = 'disk-problem';
const RECHECK_MS = 10_000;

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

let watch: ReturnType<typeof setInterval> | undefined;

async function findProblem(): Promise<DiskProblem | null> {
  try {
    return await window.appAPI.system.getDiskProblem();
  } catch {
    return null;
  }
}

/**
 * Names the cause that the notices about a failed save or load cannot know, again if the operator has closed it since.
 * It does not wait for a presentation's end. The notice goes with the problem, and `onMended` can then save what had to
 * wait.
 */
export async function checkDisk(onMended: () => void): Promise<void> {
  const problem = await findProblem();
  if (!problem) return;

  const { message, description } = TEXTS[problem];
  notify.banner(NOTICE_ID, message, { description, tone: 'warning', critical: true });

  watch ??= setInterval(async () => {
    if (await findProblem()) return;
    withdrawDiskNotice();
    onMended();
  }, RECHECK_MS);
}

export const hasDiskProblem = () => watch !== undefined;

export function withdrawDiskNotice(): void {
  clearInterval(watch);
  watch = undefined;
  notify.dismissBanner(NOTICE_ID);
}
