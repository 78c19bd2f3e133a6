import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { DisplayRecord } from '@/stores/screens/outputRecords';
import type { ScreenRole } from '@/stores/screens/screenRoles';

const answers = {
  /** Takes the role from no other screen: two may both show the audience's slides. */
  assign(displayId: number, role: ScreenRole, name?: string): true {
    const { assignDisplay, clearPendingNewDisplay, askAboutNextScreen } = useDisplaysStore.getState();
    if (role !== 'UNASSIGNED') assignDisplay(displayId, role, name);

    clearPendingNewDisplay();
    if (role !== 'UNASSIGNED') askAboutNextScreen();
    return true;
  },

  notNow(displays: readonly DisplayRecord[]): void {
    const { askAboutScreensLater, askAboutNextScreen } = useDisplaysStore.getState();
    askAboutScreensLater(displays.map(({ id }) => id));
    askAboutNextScreen();
  },
};

/** The answers to "What should this screen show?". */
export function useAssignDisplay() {
  return answers;
}
