import { screenChannels } from '@shared/bridge/screens';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { type AppPagePolicy, classifyWindowOpen } from '../appPagePolicy';
import { attachNavigationGuard } from '../navigationGuard';
import { showWithoutTakingKeys } from '../showWithoutTakingKeys';
import { answerWindowOpen } from '../windowOpenPolicy';
import { DeadOutputSweeper } from './DeadOutputSweeper';
import { handleDisplayRemoval } from './displayRemoval';
import type { OutputRenderQualityController } from './OutputRenderQualityController';
import { createOutputWindowDisplayMap } from './outputWindowDisplayMap';
import { targetBoundsOf } from './placementChecks';
import { placeOutputWindow } from './placeOutputWindow';
import type { PresentationActivity } from './presentationActivity';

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

  outputRenderQuality.bindWindowDisplayResolver(displayMap.getDisplay);
  workspace.setWindowOpenHandler((request) => answerWindowOpen(request, shell.app, pagePolicy));

  workspace.on('did-create-window', (output, { url, options }) => {
    if (classifyWindowOpen(url, pagePolicy) !== 'output') return;

    const { id } = output;
    const target = targetBoundsOf(options);

    // A throttled output stalls whenever it is not focused, which is always, and stops once it is covered.
    output.webContents.setBackgroundThrottling(false);
    output.removeMenu();
    attachNavigationGuard(shell.app, output.webContents, 'output');
    presentationActivity.outputWindowOpened(id);
    sweeper.watch(output);
    if (target) displayMap.remember(id, displays.getDisplayMatching(target).id);

    output.once('closed', () => {
      displayMap.forget(id);
      presentationActivity.outputWindowClosed(id);
    });

    placeOutputWindow(output, target, {
      displays,
      displayMap,
      show() {
        outputRenderQuality.applyToWindow(output);
        showWithoutTakingKeys(shell, output, mainWindow);
        sweeper.noteShown(id);
      },
    });
  });

  shell.messaging.on(screenChannels.reportOutputsReconnected.name, ({ sender }) => {
    if (sender === workspace) sweeper.noteOutputsReconnected();
  });

  displays.on('display-removed', ({ id }) => {
    handleDisplayRemoval(id, { shell, platform, mainWindow, displayMap });
    outputRenderQuality.forgetDisplay(id);
  });
}
