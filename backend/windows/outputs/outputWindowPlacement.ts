/*
 * Connects each output window that the workspace opens to the parts that place it, guard its
 * navigation, set its density and clear it away when its page dies. One display map, shared by
 * placement, sweeper and removal handling, holds where each window belongs and whether it was
 * hidden. OutputPlacement decides when a window is in place and calls back show(). Display changes
 * go to the open placements, and a removal hides windows at once but is judged final only after a
 * delay.
 */
import { screenChannels } from '@shared/bridge/screens';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { type AppPagePolicy, classifyWindowOpen } from '../appPagePolicy';
import { leaveDisplay } from '../mainWindowState';
import { attachNavigationGuard } from '../navigationGuard';
import { showWithoutTakingKeys } from '../showWithoutTakingKeys';
import { answerWindowOpen } from '../windowOpenPolicy';
import { DeadOutputSweeper } from './DeadOutputSweeper';
import { handleDisplayRemoval } from './displayRemoval';
import { OutputPlacement } from './OutputPlacement';
import type { OutputRenderQualityController } from './OutputRenderQualityController';
import { createOutputWindowDisplayMap } from './outputWindowDisplayMap';
import { homeDisplayOf } from './placementChecks';
import type { PresentationActivity } from './presentationActivity';

/** By then a display that has only changed its mode is back, and the page is soon to be told of one that is not. */
const REMOVAL_SETTLE_MS = 1000;

interface PlacementDependencies {
  shell: Shell;
  platform: NodeJS.Platform;
  pagePolicy: AppPagePolicy;
  presentationActivity: PresentationActivity;
  outputRenderQuality: OutputRenderQualityController;
}

/** Lets the workspace open its output windows, and keeps each on the screen it was meant for. */
export function attachOutputWindowPlacement(
  mainWindow: ShellWindow,
  { shell, platform, pagePolicy, presentationActivity, outputRenderQuality }: PlacementDependencies,
): void {
  const { displays } = shell;
  const workspace = mainWindow.webContents;
  const displayMap = createOutputWindowDisplayMap();
  const sweeper = new DeadOutputSweeper(mainWindow, displayMap);
  const placements = new Set<OutputPlacement>();

  // Null, for a display that was already gone, becomes undefined, so that such a window takes the
  // default level.
  outputRenderQuality.bindWindowDisplayResolver((id) => displayMap.getDisplay(id) ?? undefined);
  workspace.setWindowOpenHandler((request) => answerWindowOpen(request, shell.app, pagePolicy));

  workspace.on('did-create-window', (output, { url, options }) => {
    if (classifyWindowOpen(url, pagePolicy) !== 'output') return;

    const { id } = output;
    const home = homeDisplayOf(url, options, displays);

    // A throttled output stalls whenever it is not focused, which is always, and stops once it is covered.
    output.webContents.setBackgroundThrottling(false);
    output.removeMenu();
    attachNavigationGuard(output.webContents, pagePolicy, 'output');
    presentationActivity.outputWindowOpened(id);
    sweeper.watch(output);
    // The two empty cases differ: undefined is not stored, and the window is shown where the
    // system put it, while null is stored, matches no display and keeps the window hidden.
    if (home !== undefined) displayMap.remember(id, home);

    const placement = new OutputPlacement(output, {
      displays,
      displayMap,
      // Runs again at each new placement, so the density is worked out for the new bounds. It is
      // set before the window appears, and noteShown comes last because a replacement's settling
      // time counts from there.
      show() {
        if (typeof home === 'number') leaveDisplay(mainWindow, home, displays);
        outputRenderQuality.applyToWindow(output);
        showWithoutTakingKeys(shell, output, mainWindow);
        sweeper.noteShown(id);
      },
    });
    placements.add(placement);

    output.once('closed', () => {
      placements.delete(placement);
      displayMap.forget(id);
      presentationActivity.outputWindowClosed(id);
    });
  });

  shell.messaging.on(screenChannels.reportOutputsReconnected.name, ({ sender }) => {
    // A report lets dead windows without a replacement close, so one from another page could close
    // them while the workspace is still opening its outputs.
    if (sender === workspace) sweeper.noteOutputsReconnected();
  });

  function followDisplays(): void {
    // Reaches every placement, but only those that are hidden or whose display has new bounds act
    // on it.
    for (const placement of placements) placement.followDisplay();
  }
  displays.on('display-added', followDisplays);
  displays.on('display-metrics-changed', followDisplays);
  displays.on('display-removed', ({ id }) => {
    // Not delayed, since the system may move the windows at any moment; the timer below undoes the
    // hiding if the display is back.
    handleDisplayRemoval(id, { shell, platform, mainWindow, displayMap });
    setTimeout(() => {
      const isBack = displays.getAllDisplays().some((display) => display.id === id);
      if (isBack) followDisplays();
      else outputRenderQuality.forgetDisplay(id);
    }, REMOVAL_SETTLE_MS);
  });
}
