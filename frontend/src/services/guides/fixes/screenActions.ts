import type { OutputRole } from '@shared/frames/outputRole';
import { inArrangementOrder } from '@shared/screens/arrangement';
import { sleep } from '@shared/utils/sleep';
import { assignRoleWithSwap } from '@/services/screens/assignRoleWithSwap';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { flashScreenNumber } from '@/stores/screens/flashScreenNumber';
import type { FixAction } from './guidedFix';

const OFF_MS = 250;

export interface ScreenEntry {
  displayId: number;
  /** What the flash shows on it. */
  number: number;
  /** This computer's own. */
  isOwn: boolean;
  /** What it is used for. */
  role: OutputRole | null;
}

const displays = useDisplaysStore.getState;

export const roleOn = (displayId: number): OutputRole | null =>
  displays().getOutputsOnDisplay(displayId)[0]?.role ?? null;

function listScreens(): ScreenEntry[] {
  const ordered = inArrangementOrder(displays().displays, ({ isPrimary }) => isPrimary);
  const hasBuiltIn = ordered.some(({ isInternal }) => isInternal);

  return ordered.map(({ id, isInternal, isPrimary }, index) => ({
    displayId: id,
    number: index + 1,
    // The operator of a computer without a screen of its own works on the main one.
    isOwn: hasBuiltIn ? isInternal : isPrimary,
    role: roleOn(id),
  }));
}

export const rescan: FixAction<[], ScreenEntry[]> = {
  id: 'screens.rescan',
  async run() {
    await displays().refreshDisplays();
    if (displays().scanStatus === 'failed') throw new Error('Could not scan for screens');

    // The prompt for new screens would ask the same as the fix.
    displays().askAboutScreensLater(displays().displays.map(({ id }) => id));
    return listScreens();
  },
};

export const flashNumbers: FixAction = {
  id: 'screens.flash-numbers',
  liveWarning: 'This puts a number in each corner of every screen for about 5 seconds.',
  run: async () => flashScreenNumber(),
};

/** Answers how many there were to restart. */
export const restartOutputs: FixAction<[], number> = {
  id: 'screens.restart-outputs',
  liveWarning: 'Your screens will go blank for a moment.',
  async run() {
    const outputs = displays().getActiveOutputs();

    for (const { id } of outputs) displays().toggleOutput(id, false);
    await sleep(OFF_MS);
    for (const { id } of outputs) displays().toggleOutput(id, true);
    return outputs.length;
  },
};

/** Answers what became of it, and of the screen that had the role before. */
export const setRole: FixAction<
  [displayId: number, role: OutputRole],
  { ok: false } | { ok: true; previous?: { number: number; role: OutputRole | null } }
> = {
  id: 'screens.set-role',
  liveWarning: 'This changes what that screen shows.',
  async run(displayId, role) {
    const screens = listScreens();
    if (!screens.some((screen) => screen.displayId === displayId)) return { ok: false };

    const displaced = assignRoleWithSwap(displayId, role, '', { toastOnSwap: false });
    // One that had the role already may only have been turned off.
    const [chosen] = displays().getOutputsOnDisplay(displayId);
    if (chosen && !chosen.enabled) displays().toggleOutput(chosen.id, true);

    const previous = screens.find((screen) => screen.displayId === displaced?.displayId);
    if (!previous) return { ok: true };

    return { ok: true, previous: { number: previous.number, role: roleOn(previous.displayId) } };
  },
};

export const stopUsing: FixAction<[displayId: number], void> = {
  id: 'screens.stop-using',
  liveWarning: 'That screen will go blank.',
  run: async (displayId) => displays().setScreenToDontUse(displayId),
};
