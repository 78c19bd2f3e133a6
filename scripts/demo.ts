// Runs the program against a cloud of its own, in a data folder that goes when it ends.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { CHURCHES, PASSWORD } from '../devcloud/churches';
import { clientSettings, trustSwitch } from '../devcloud/clientSettings';
import { DevCloud } from '../devcloud/DevCloud';
import { DemoPage } from '../devcloud/demo/DemoPage';
import type { Prop } from '../devcloud/frame/Prop';
import { buildProgram } from './build/buildProgram';
import { chooseHost, lacksDisplay, runProgram } from './setup/runProgram';

const { values } = parseArgs({ options: { computers: { type: 'string', default: '1' } } });
const host = chooseHost();
await buildProgram();

const cloud = await DevCloud.start();
const { teamId, name: churchName } = CHURCHES.grace;
const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
const hall = cloud.services.sync.seatOf(teamId, 'hall');
cloud.services.posts.addSampleWeek(teamId, churchName, timeZone, hall);
/**
 * The random suffix that mkdtemp adds gives each run a folder of its own, so two demos at once do
 * not share data.
 */
const folder = mkdtempSync(join(tmpdir(), 'orvane-demo-'));
const certificateFile = join(folder, 'cloud.pem');
// NODE_EXTRA_CA_CERTS takes a path and not the certificate itself, so the certificate has to be on
// disk before a program starts.
writeFileSync(certificateFile, cloud.certificate.cert);

async function runComputer(name: string): Promise<void> {
  // Each computer gets its own line, so cutting one leaves the others connected.
  const line = await cloud.openLine();
  cloud.props.push({
    name,
    about: 'Its way to the cloud. What is on the screens must go on without it.',
    // Reads the line at every call, so the one action on offer follows its present state: a cut
    // line offers Connect, a whole one Disconnect.
    actions(): ReturnType<Prop['actions']> {
      return line.isCut ? { Connect: () => line.mend() } : { Disconnect: () => line.cut() };
    },
    status: () => (line.isCut ? 'Disconnected' : 'Connected'),
  });

  const home = join(folder, name);
  mkdirSync(home);
  const browserSwitch = trustSwitch(cloud.certificate);
  // The switch for the certificate is added to the browser switches that the environment already
  // holds, and does not replace them.
  await runProgram(
    host,
    {
      NODE_ENV: 'production',
      ORVANE_DEV_SERVER: undefined,
      ...clientSettings(cloud, line),
      NODE_EXTRA_CA_CERTS: certificateFile,
      ORVANE_BROWSER_SWITCHES: [process.env.ORVANE_BROWSER_SWITCHES ?? '', browserSwitch].join(' '),
      OV_USER_DATA_DIR: home,
    },
    [browserSwitch],
  );
}

const page = new DemoPage(cloud);
/**
 * The calls are not awaited here, so the computers run side by side: `--computers 2` starts
 * Computer 1 and Computer 2.
 */
const computers = Array.from({ length: Number(values.computers) }, (_, index) =>
  runComputer(`Computer ${index + 1}`),
);

console.log(`\nEverything around the program is at ${await page.open()}\n`);
console.log(`Sign in with the password "${PASSWORD}" as`);
for (const { name, people } of Object.values(CHURCHES)) {
  for (const [role, { email }] of Object.entries(people)) console.log(`  ${email}, ${role} of ${name}`);
}
if (lacksDisplay())
  console.log(
    '\nNobody can sign in on a virtual display. To go on from there, run this from a desktop session.',
  );

// The programs use the cloud and keep their data inside the folder, so both may go only after
// every run has ended.
await Promise.all(computers);
page.close();
await cloud.close();
// The retries help where the system still holds a file for a moment after its program has ended,
// as Windows does.
rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
