/*
 * Runs the cipher through several launches on one data folder, each launch being a new call of
 * initLicensedTextCipher. The tests cover a vault that works, one that is locked, and a damaged
 * key file, and check which sealed texts open after each.
 */
import { appendFileSync, readdirSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it, vi } from 'vitest';
import { getLicensedTextCipher, initLicensedTextCipher } from './cipher';
import { testVault } from './testing/testVault';

/**
 * Both functions look up the module's current keyring at each call, so every later init changes
 * the keys they use.
 */
const { seal, open } = getLicensedTextCipher();
/**
 * The key reaches the vault file only some time after seal has returned, so a test waits for it
 * before the next launch.
 */
const untilInVault = (folder: string) =>
  vi.waitFor(() => expect(readdirSync(folder)).toEqual(['licensed-text.vault']));

it('opens what it sealed in a later run, and nothing that was altered or sealed elsewhere', async () => {
  const folder = tempFolder();
  await initLicensedTextCipher(folder, testVault());
  const sealed = seal('하나님이 세상을');
  await untilInVault(folder);

  await initLicensedTextCipher(folder, testVault());
  expect(open(sealed)).toBe('하나님이 세상을');
  // Each seal draws a fresh nonce, so equal texts give different results.
  expect(seal('하나님이 세상을')).not.toBe(sealed);
  expect(open(`${sealed.slice(0, -8)}AAAAAAAA`)).toBeNull();
  // The prefix takes 17 of the 24 characters, and the 7 left decode to fewer bytes than a nonce.
  expect(open(sealed.slice(0, 24))).toBeNull();
  expect(open('plain')).toBe('plain');

  await initLicensedTextCipher(tempFolder(), testVault());
  expect(open(sealed)).toBeNull();
});

it('uses a private file while the vault is locked, and loses neither key', async () => {
  const folder = tempFolder();
  await initLicensedTextCipher(folder, testVault());
  const before = seal('before');
  await untilInVault(folder);

  await initLicensedTextCipher(folder, testVault(false));
  const during = seal('during');
  expect(open(before)).toBeNull();
  if (process.platform !== 'win32')
    expect(statSync(join(folder, 'licensed-text.key')).mode & 0o777).toBe(0o600);

  await initLicensedTextCipher(folder, testVault());
  expect([open(before), open(during)]).toEqual(['before', 'during']);
});

it('leaves a key file that it cannot use as it is, so its texts open again once it is mended', async () => {
  const folder = tempFolder();
  const keyFile = join(folder, 'licensed-text.key');
  const launch = () => initLicensedTextCipher(folder, testVault(false));
  await launch();
  const before = seal('before');
  const { size } = statSync(keyFile);

  appendFileSync(keyFile, '\n');
  await launch();
  const during = seal('during');
  // This launch shows that the key made beside the damaged file was itself kept.
  await launch();
  expect([open(before), open(during)]).toEqual([null, 'during']);

  // Cutting the file back to its recorded size removes just the added newline.
  truncateSync(keyFile, size);
  await launch();
  expect([open(before), open(during)]).toEqual(['before', 'during']);
});
