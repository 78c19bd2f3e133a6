/*
 * Runs a project's npm scripts as on a user's computer and checks what they print. A new project
 * is connected and given version 1.0.0 before each test, and disposed of after it. The tests then
 * arrange the surroundings, namely the connection, fake commands and a small built program whose
 * output shows that it ran. One test also starts the app itself, with a browser that is too old.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, test } from '../harness/test';
import { Project } from './Project';

const AT_A_DESKTOP = { DISPLAY: ':0' };

let project: Project;

test.beforeEach(async () => {
  project = new Project();
  await project.connect();
  project.pull('1.0.0');
});
test.afterEach(() => project.dispose());

test('an update without internet costs neither the installed packages nor the start', async () => {
  // Later starts in this test have to get as far as running the program, which takes a browser.
  project.addCommand('chromium');
  await project.disconnect();
  expect(await project.npm('start', AT_A_DESKTOP)).toContain('The packages could not be installed');

  await project.connect();
  await project.npm('prestart');
  expect(project.installedVersion()).toBe('1.0.0');
  project.build('console.log("The program of last Sunday")');
  expect(await project.npm('start', AT_A_DESKTOP)).toContain('Building\nThe program of last Sunday');

  // The new version is there but its packages cannot be fetched, so the start has to run what was
  // built before, without building again.
  project.pull('2.0.0');
  await project.disconnect();
  const output = await project.npm('start', AT_A_DESKTOP);
  expect(output).toContain('Orvane opens as it was before its update');
  expect(output).toContain('The program of last Sunday');
  expect(output).not.toContain('Building');
  expect(project.installedVersion()).toBe('1.0.0');

  // With the connection back, the same prestart carries out the update that was put off.
  await project.connect();
  await project.npm('prestart');
  expect(project.installedVersion()).toBe('2.0.0');
});

test('a snap is neither used nor installed, and a browser is named by its fault', async ({ app }) => {
  project.build('console.log("Opened")');
  // The command is found under an ordinary name, and its content leads to the snap.
  project.addCommand('chromium', 'exec /snap/bin/chromium "$@"');
  project.addCommand(
    'apt-cache',
    'echo "Description: Transitional package - chromium-browser -> chromium snap"',
  );
  // Prints its arguments, so that any attempt to install would show in the output checked below.
  project.addCommand('apt-get', 'echo "apt-get $*"');

  const output = await project.npm('start', AT_A_DESKTOP);
  expect(output).toContain('Install Chrome or Edge from the site of its maker');
  expect(output).not.toMatch(/apt-get .*install/);

  // A usable browser is enough, although the chromium that leads to the snap is still there.
  project.addCommand('google-chrome');
  expect(await project.npm('start', AT_A_DESKTOP)).toContain('Opened');

  // A browser named outright is not replaced by google-chrome, which is still available: the wrong
  // name is reported.
  const misspelt = await project.npm('start', { ...AT_A_DESKTOP, ORVANE_BROWSER: '/opt/crome' });
  expect(misspelt).toContain('ORVANE_BROWSER names /opt/crome, which is no program');

  // It answers on the pipe as a real one does.
  const oldBrowser = project.addCommand(
    'old-browser',
    `printf '{"id":1,"result":{"product":"Chrome/109.0.5414.119"}}\\0' >&4; sleep 10`,
  );
  app.problems.expect(/Fatal error during application startup/);
  await expect(app.start({ env: { ORVANE_BROWSER: oldBrowser } })).rejects.toThrow('ended while starting');
  await expect.poll(() => app.log.join('\n')).toContain(`could not start: ${oldBrowser} is too old`);
});

/** A screen of one line, in which a header of 25 numbers is followed by the pixels. */
function screenFile(colors: number[]): Buffer {
  // 25 numbers of 4 bytes make the 100 bytes before the pixels, which is also the value of entry
  // 0. For two colors, entry 4 is the width 2, entry 5 the height 1 and entry 12 the 8 bytes of a
  // line.
  const header = Array.from({ length: 25 }, () => 0);
  Object.assign(header, { 0: 100, 4: colors.length, 5: 1, 12: colors.length * 4 });
  const file = Buffer.alloc(100 + colors.length * 4);
  for (const [index, value] of header.entries()) file.writeUInt32BE(value, index * 4);
  // The pixels are little-endian, unlike the header: 0xff0000 is stored as 00 00 ff 00, that is
  // blue, green, red and a spare byte.
  for (const [index, color] of colors.entries()) file.writeUInt32LE(color, 100 + index * 4);
  return file;
}

test('a computer without a desktop shows the program in a picture, and one with a desktop shows it there only', async () => {
  // The 7 is the display number that the fake Xvfb below reports.
  const picture = join(project.path, '.cache', 'screen-7.png');
  await project.npm('prestart');
  project.lendPackage('sharp');
  // The program stays alive until the picture exists, looking every 100 ms; if it ended at once,
  // there might be no time to take one.
  project.build(`
    import { existsSync } from 'node:fs';
    console.log('Runs on display ' + process.env.DISPLAY);
    const timer = setInterval(() => existsSync(${JSON.stringify(picture)}) && clearInterval(timer), 100);
  `);
  project.addCommand('chromium');
  writeFileSync(join(project.path, 'screen'), screenFile([0xff0000, 0x0000ff]));
  // Skips arguments up to -fbdir and takes the next one as the folder. The screen file is written
  // before the number goes to descriptor 3, so it is there once the display is announced.
  project.addCommand(
    'Xvfb',
    `while [ "$1" != -fbdir ]; do shift; done
    cat '${project.path}/screen' > "$2/Xvfb_screen0"; echo 7 >&3; exec sleep 60`,
  );

  // An Xorg among the processes means that a desktop is running, so the start asks for it instead
  // of making a picture.
  project.addCommand('ps', 'echo systemd; echo Xorg');
  expect(await project.npm('start')).toContain('There is no display: run this from a desktop session');

  project.addCommand('ps', 'echo systemd; echo Xvfb');
  const output = await project.npm('start');
  expect(output).toContain('.cache/screen-7.png is a picture of it');
  expect(output).toContain('Runs on display :7');
  // One red and one blue pixel, three bytes each; a mix-up in the byte order would swap them.
  expect([...(await sharp(readFileSync(picture)).raw().toBuffer())]).toEqual([255, 0, 0, 0, 0, 255]);
});
