/*
 * Sends problem reports from real log files to a test cloud, and checks what arrives there and
 * what the caller is told. `startReporting` gives each case its own cloud and folder, and has to
 * run before the first submit because it sets the address and the token. Those two belong to the
 * whole process and are therefore reset after each case.
 */
import { randomBytes } from 'node:crypto';
import { utimesSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { afterEach, expect, it, vi } from 'vitest';
import { setTokenProvider } from '../cloud/tokenSource';
import { submitProblemReport } from './submitProblemReport';

const REPORT = { description: 'The screen went dark', sessionId: 'run-1', recentRendererLogs: [] };

afterEach(() => {
  setTokenProvider(null);
  vi.unstubAllEnvs();
});

async function startReporting(logs: Record<string, string> = {}) {
  const { cloud, line, signIn } = await startTestCloud();
  const folder = tempFolder();
  // Without logs the folder stays empty, and the report is sent with no log at all.
  writeFiles(folder, logs);
  vi.stubEnv('KESRIN_API_URL', line.address);
  setTokenProvider(async () => signIn());

  const sources = {
    fetch,
    collectDiagnostics: () => ({ appVersion: '2.0.0', platform: 'darwin' }) as never,
    getInstallId: () => '8a6e0804-2bd0-4672-b79d-d97027f9071a',
    getLogPath: () => join(folder, 'main.log'),
  };
  // Each call starts from `REPORT` and replaces only the fields that it is given.
  const submit = (report = {}) => submitProblemReport({ ...REPORT, ...report }, sources);
  return { cloud, folder, submit };
}

it('sends the description with both logs, and no secret of either', async () => {
  // The old log has no line end of its own, yet the expected text has one between the logs: it is
  // put in when they are joined.
  const { cloud, submit } = await startReporting({
    'main.log.old': 'opened /Users/Ann Lee/songs.db',
    'main.log': 'signed in as ann@church.example\ntoken: abc123\n',
  });

  const answer = await submit({
    description: '  It went dark\nagain  ',
    recentRendererLogs: [
      '10:00:00.000 LIVE [Live] Slide presented',
      '10:00:01.000 LIVE [Song] Amazing Grace',
      '10:00:02.000 ERROR [Sync] for ann@church.example',
    ],
  });

  expect(answer).toEqual({ ok: true, reportId: 'report-1' });
  const [report] = cloud.services.support.reports;
  expect(report).toMatchObject({
    description: 'It went dark\nagain',
    app_version: '2.0.0',
    session_id: 'run-1',
    log: 'opened /Users/<user>/songs.db\nsigned in as <email>\ntoken: <redacted>\n',
  });
  // A presented slide stays readable, but the text after `[Song]` is removed even though it holds
  // no address or token.
  expect(report?.recent_logs).toContain('[Live] Slide presented\n10:00:01.000 LIVE [Song] <redacted>\n');
  expect(report?.recent_logs).toContain('[Sync] for <email>\n--- main ---');
});

it('leaves out an old log, and cuts a long one at the start of a line', async () => {
  // The token has 3,600,000 characters. The file is below the 6 MiB that are read, but its text is
  // above the 3,000,000 characters that are redacted, so the cut falls inside the token. The rest
  // of that line has to go, or half a secret would be sent unrecognized.
  const secretLine = `token: ${'s3cret'.repeat(600_000)}\n`;
  const { cloud, folder, submit } = await startReporting({
    'main.log.old': 'last week',
    'main.log': `${secretLine}${'a line\n'.repeat(10)}`,
  });
  // 25 hours is just over the 24 that an old log may have. The time is set after the writing,
  // which would have made the file new again.
  const yesterday = new Date(Date.now() - 25 * 60 * 60_000);
  utimesSync(join(folder, 'main.log.old'), yesterday, yesterday);

  await submit();
  expect(cloud.services.support.reports[0]?.log).toBe('a line\n'.repeat(10));
});

it('sends a report without its log when that makes it too long', async () => {
  // Two bytes make one character, so this is 1,500,000 characters, as many as a packed log may
  // hold. Being random, they hardly shrink under gzip.
  const noise = randomBytes(3_000_000).toString('utf16le');
  const { cloud, submit } = await startReporting({ 'main.log': noise });

  expect(await submit()).toMatchObject({ ok: true });
  expect(cloud.services.support.reports[0]?.log).toBeUndefined();
});

// 413 has a name of its own, while 500 is passed on by its number. An answer without a `reportId`
// still counts as sent, but one that is not JSON does not.
it.each([
  [{ status: 413 }, { ok: false, error: 'too-large' }],
  [{ status: 500 }, { ok: false, error: 'http-500' }],
  [{ json: { ok: false } }, { ok: false, error: 'bad-response' }],
  [{ bytes: '<h1>Welcome</h1>' }, { ok: false, error: 'bad-response' }],
  [{ json: { ok: true } }, { ok: true }],
  ['hang-up', { ok: false, error: 'network' }],
] as const)('turns the answer %j into %j', async (instead, result) => {
  const { cloud, submit } = await startReporting();
  cloud.faults.add('POST /api/report', { instead });

  expect(await submit()).toEqual(result);
});

it('asks for words and a sign-in before it sends anything', async () => {
  const { cloud, submit } = await startReporting();

  // The sign-in is still there, so this failure comes from the description alone. Only then is the
  // token taken away for the second check.
  expect(await submit({ description: ' \n' })).toEqual({ ok: false, error: 'empty-description' });
  setTokenProvider(null);
  expect(await submit()).toEqual({ ok: false, error: 'not-signed-in' });
  // Looked at after both attempts, so neither may have reached the cloud.
  expect(cloud.requests).toEqual([]);
});
