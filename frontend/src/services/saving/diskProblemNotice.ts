import type { DiskState } from '@shared/bridge/app';
import { notify } from '@/stores/notifications/notify';

const NOTICE_ID = 'disk-problem';
const RECHECK_MS = 10_000;

const TEXTS: Record<DiskState, { message: string; description: string }> = {
  full: {
    message: "This computer's disk is full",
    description: "What you saved before is safe, but new changes can't be saved until you free some space.",
  },
  'almost-full': {
    message: "This computer's disk is almost full",
    description: 'There is just enough room to save your work for now. Free some space soon.',
  },
  'read-only': {
    message: "Orvane isn't allowed to write to its data folder",
    description:
      "What you saved before is safe, but new changes can't be saved until the folder is writable.",
  },
};

/** While the notice is due, also once the operator has closed it. */
let known: { state: DiskState; watch: ReturnType<typeof setInterval> } | null = null;

async function findState(): Promise<DiskState | null> {
  try {
    return await window.appAPI.system.getDiskProblem();
  } catch {
    return null;
  }
}

/** Whether nothing can be saved. */
export const hasDiskProblem = () => known !== null && known.state !== 'almost-full';

/**
 * Names the cause that the notices about a failed save or load cannot know, again if the operator has closed it since.
 * It does not wait for a presentation's end. The notice goes with the problem, and `onMended` can then save what had to
 * wait.
 */
export async function checkDisk(onMended: () => void): Promise<void> {
  const state = await findState();
  if (state) tell(state, onMended);
}

/** Looks at once whether the notice still holds, as a save has worked. */
export async function recheckDisk(onMended: () => void): Promise<void> {
  const before = known;
  const state = await findState();
  if (!before || before !== known || state === before.state) return;

  if (state) tell(state, onMended);
  else {
    clearInterval(before.watch);
    known = null;
    notify.dismissBanner(NOTICE_ID);
  }
  if (!hasDiskProblem()) onMended();
}

function tell(state: DiskState, onMended: () => void): void {
  const { message, description } = TEXTS[state];
  notify.banner(NOTICE_ID, message, { description, tone: 'warning', critical: true });
  known = { state, watch: known?.watch ?? setInterval(() => recheckDisk(onMended), RECHECK_MS) };
}
