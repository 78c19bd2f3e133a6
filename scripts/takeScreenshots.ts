// Takes the README's pictures from the real program. They are committed, so this runs only when the look changes.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES } from '@devcloud/churches';
import { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { App } from '../e2e/harness/App';
import { PROJECTOR, STAGE_MONITOR } from '../e2e/harness/displays';
import { signInQuickly } from '../e2e/support/account';
import { searchTab } from '../e2e/support/browser';
import {
  canvasNode,
  closePresetManager,
  editLook,
  openPresetManager,
  presetEditor,
  presetManager,
} from '../e2e/support/editor';
import { startListening } from '../e2e/support/listening';
import { STREAM_FEED, shownLayer } from '../e2e/support/live';
import { openPosts } from '../e2e/support/posts';
import { connectScreen } from '../e2e/support/screens';
import { chooseSettings } from '../e2e/support/settings';
import { itemHeader, slideCard } from '../e2e/support/timeline';
import { buildProgram } from './build/buildProgram';
import { ROOT } from './build/project';

const WORKSPACE = { width: 1440, height: 860 };
const FOLDER = join(ROOT, 'docs', 'screenshots');

/** Long enough for fades to end and for pictures to be drawn. */
const SETTLE_MS = 3000;

async function save(name: string, window: Page, width: number): Promise<void> {
  // Moves the pointer into the corner, so that no control in the middle of the window is caught in
  // its hover state.
  await window.mouse.move(0, 0);
  // The first capture of a window makes it load its fonts again, and can catch it without its words.
  await window.screenshot({ animations: 'disabled' });
  await window.waitForTimeout(SETTLE_MS);

  // Only the width is set and the height follows: the workspace of 1440 by 860, saved 1000 wide,
  // is about 597 high.
  await sharp(await window.screenshot({ animations: 'disabled' }))
    .resize({ width })
    .webp({ quality: 88 })
    .toFile(join(FOLDER, `${name}.webp`));
}

/**
 * Ends with the preset manager closed again, since `showPresenting` goes on in the same window.
 */
async function showDesigning(page: Page): Promise<void> {
  await openPresetManager(page);
  await editLook(page, 'Night Sky');
  await presetEditor(page).getByRole('button', { name: 'Backgrounds' }).click();
  // A click that finds the canvas still making room for the panel scrolls it aside.
  await page.waitForTimeout(SETTLE_MS);
  await canvasNode(page, 'Song words').click();
  await save('editor', page, 1200);

  await presetEditor(page).getByRole('button', { name: 'Back to Preset Manager' }).click();
  await closePresetManager(page);
}

async function showPresenting(app: App): Promise<void> {
  const { page } = app;
  // The keys become the names of the picture files, such as `audience.webp`. The screens are
  // connected one after the other, in this order.
  const screens = {
    audience: await connectScreen(app, PROJECTOR),
    livestream: await connectScreen(app, STREAM_FEED, 'Livestream'),
    stage: await connectScreen(app, STAGE_MONITOR, 'Stage display'),
  };

  await searchTab(page, 'Bible', 'Psalm 23');
  await itemHeader(page, 'Amazing Grace').click();
  await slideCard(page, 'Amazing grace, how').click();
  // Only the audience's screen is waited for. The others have the pause in `save` to catch up.
  await shownLayer(screens.audience).getByText('how sweet the sound').waitFor();

  await save('workspace', page, 1440);
  for (const [name, screen] of Object.entries(screens)) await save(name, screen, 560);
}

/** What a church with cloud services sees: AutoPilot at work, the posts of a week, and the store. */
async function showChurch(): Promise<void> {
  const cloud = await DevCloud.start();
  const app = new App();

  try {
    const { teamId, name } = CHURCHES.grace;
    const { posts, listening } = cloud.services;
    // The week's posts are added before the program joins the cloud, so they are there when the
    // posts are opened.
    posts.addSampleWeek(teamId, name, Intl.DateTimeFormat().resolvedOptions().timeZone);
    await app.joinCloud(cloud);
    const page = await signInQuickly(app, cloud);
    await page.setViewportSize(WORKSPACE);

    await openPosts(page);
    await save('posts', page, 1000);
    await page.keyboard.press('Escape');

    await openPresetManager(page);
    await presetManager(page).getByRole('tab', { name: 'Store' }).click();
    await save('store', page, 1000);
    await closePresetManager(page);

    // The pictures of the posts and the store are taken before this, in the look that the program
    // starts with; only the last one is sure to be dark.
    await chooseSettings(page, 'Dark');
    const audience = await connectScreen(app, PROJECTOR);
    await slideCard(page, 'Matthew 11:28').click();
    await startListening(page, cloud);
    // Nothing here clicks on John 3:16. The verse can reach the audience only through the spoken
    // words, so the wait below also shows that listening works.
    listening.say('Turn with me to John three sixteen');
    await shownLayer(audience).getByText('For God so loved the world').waitFor();
    await save('autopilot', page, 1440);
  } finally {
    // The program goes before the cloud that it is connected to, also when a step above has
    // failed.
    await app.dispose();
    await cloud.close();
  }
}

// Built before any program is launched, so that the pictures show the present source.
await buildProgram();
mkdirSync(FOLDER, { recursive: true });

const app = new App();
try {
  const page = await app.launch();
  await page.setViewportSize(WORKSPACE);

  // The look is chosen before each part: the editor is pictured in light, the workspace and its
  // screens in dark.
  await chooseSettings(page, 'Light');
  await showDesigning(page);
  await chooseSettings(page, 'Dark');
  await showPresenting(app);
} finally {
  await app.dispose();
}
// Starts a second program of its own, with a cloud, once the first has been disposed of. If the
// first part throws, this one does not run.
await showChurch();
