import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { DisplayRecord } from '@/stores/screens/outputRecords';
import type { ScreenRole } from '@/stores/screens/screenRoles';

const answers = {
  /** Takes the role from no other screen: two may both show the audience's slides. */
  assign(displayId: number, role: ScreenRole, name?: string): true {
    const { assignDisplay, clearPendingNewDisplay } = useDisplaysStore.getState();
    if (role !== 'UNASSIGNED') assignDisplay(displayId, role, name);

    clearPendingNewDisplay();
    return true;
  },

  notNow(displays: readonly DisplayRecord[]): void {
    useDisplaysStore.getState().askAboutScreensLater(displays.map(({ id }) => id));
  },
};

/** The answers to "What should this screen show?". */
export function useAssignDisplay() {
  return answers;
}
