import { notify } from '@/services/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { OutputConfig } from '@/stores/screens/outputRecords';
import { roleLabel } from '@/stores/screens/screenRoles';

/** Says which screen was lost, for as long as that is true. */
export function announceLostOutputs(lost: readonly OutputConfig[]): void {
  const [first] = lost;
  if (!first) return;

  const title =
    lost.length === 1
      ? `${roleLabel(first.role)} was disconnected`
      : `${lost.length} screens were disconnected`;
  const noticeId = notify.warning(title, {
    id: `display-lost-${first.id}`,
    description: "Check the cable. It comes back on its own when it's plugged in again.",
    sticky: true,
    code: 'OUTPUT_DISPLAY_LOST',
    source: 'displayOutputStore',
  });

  const stopWatching = useDisplaysStore.subscribe(({ getOutput }) => {
    if (lost.some(({ id }) => getOutput(id)?.displayId === null)) return;

    stopWatching();
    notify.dismiss(noticeId);
  });
}
