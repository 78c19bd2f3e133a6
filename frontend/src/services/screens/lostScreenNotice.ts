import { OUTPUT_ROLES } from '@shared/frames/outputRole';
import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { OutputConfig } from '@/stores/screens/outputRecords';
import { joinRoleLabels } from '@/stores/screens/screenRoles';

/** Screens that go together, as with a dock, are reported one by one. */
const TOGETHER_MS = 300;

const isWithoutScreen = ({ id }: OutputConfig) =>
  useDisplaysStore.getState().getOutput(id)?.displayId === null;

/** Says which screen was lost, for as long as that is true. */
function announceLostOutputs(lost: readonly OutputConfig[]): void {
  const [first] = lost;
  if (!first) return;

  const roles = OUTPUT_ROLES.filter((role) => lost.some((output) => output.role === role));
  const were = roles.length === 1 ? 'was' : 'were';
  const noticeId = notify.warning(`${joinRoleLabels(roles)} ${were} disconnected`, {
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
  let lost: OutputConfig[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function announce(): void {
    announceLostOutputs(lost.filter(isWithoutScreen));
    lost = [];
  }

  const stop = useDisplaysStore.subscribe(({ displays }, before) => {
    const gone = before.displays.filter(({ id }) => !displays.some((display) => display.id === id));
    const homeless = before.outputs.filter(({ displayId }) => gone.some(({ id }) => id === displayId));
    if (!homeless.some(isWithoutScreen)) return;

    lost.push(...homeless.filter(isWithoutScreen));
    clearTimeout(timer);
    timer = setTimeout(announce, TOGETHER_MS);
  });
  return () => {
    stop();
    clearTimeout(timer);
  };
}
