import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { type AppPagePolicy, classifyWindowOpen } from '../appPagePolicy';
import { attachNavigationGuard } from '../navigationGuard';
import { answerWindowOpen } from '../windowOpenPolicy';
import { elevateOutputWindow } from './elevateOutputWindow';
import type { PresentationActivity } from './presentationActivity';

interface PlacementDependencies {
  shell: Shell;
  pagePolicy: AppPagePolicy;
  presentationActivity: PresentationActivity;
}

/** Lets the workspace open its output windows, and puts each on the screen it was meant for. */
export function attachOutputWindowPlacement(
  mainWindow: ShellWindow,
  { shell, pagePolicy, presentationActivity }: PlacementDependencies,
): void {
  mainWindow.webContents.setWindowOpenHandler((request) => answerWindowOpen(request, shell.app, pagePolicy));

  mainWindow.webContents.on('did-create-window', (output, { url, options }) => {
    if (classifyWindowOpen(url, pagePolicy) !== 'output') return;

    const { id } = output;
    output.removeMenu();
    presentationActivity.outputWindowOpened(id);
    output.once('closed', () => presentationActivity.outputWindowClosed(id));
    attachNavigationGuard(shell.app, output.webContents, 'output');

    const { x, y, width, height } = options;
    if (x !== undefined && y !== undefined && width !== undefined && height !== undefined) {
      output.setBounds({ x, y, width, height });
    }
    elevateOutputWindow(output);
    output.show();
  });
}
