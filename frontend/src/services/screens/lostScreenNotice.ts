import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { OutputConfig } from '@/stores/screens/outputRecords';
import { roleLabel } from '@/stores/screens/screenRoles';

const isWithoutScreen = ({ id }: OutputConfig) =>
  useDisplaysStore.getState().getOutput(id)?.displayId === null;

/** Says which screen was lost, for as long as that is true. */
function announceLostOutputs(lost: readonly OutputConfig[]): void {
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
    // Other screens may keep the presentation live, and afterwards the news is of no use.
    critical: true,
    code: 'OUTPUT_DISPLAY_LOST',
    source: 'displayOutputStore',
  });

  const stopWatching = useDisplaysStore.subscribe(() => {
    if (lost.some(isWithoutScreen)) return;

    stopWatching();
    notify.dismiss(noticeId);
  });
}

/** Goes by the display list, not by the removal event: a scan can find the screen gone before that arrives. */
export function watchForLostScreens(): () => void {
  return useDisplaysStore.subscribe(({ displays }, before) => {
    const gone = before.displays.filter(({ id }) => !displays.some((display) => display.id === id));
    const homeless = before.outputs.filter(({ displayId }) => gone.some(({ id }) => id === displayId));

    announceLostOutputs(homeless.filter(isWithoutScreen));
  });
}
