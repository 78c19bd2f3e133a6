import { appendFileSync, readdirSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it } from 'vitest';
import { getLicensedTextCipher, initLicensedTextCipher } from './cipher';
import { testVault } from './testing/testVault';

const { seal, open } = getLicensedTextCipher();

it('opens what it sealed in a later run, and nothing that was altered or sealed elsewhere', () => {
  const folder = tempFolder();
  initLicensedTextCipher(folder, testVault());
  const sealed = seal('하나님이 세상을');

  initLicensedTextCipher(folder, testVault());
  expect(open(sealed)).toBe('하나님이 세상을');
  expect(seal('하나님이 세상을')).not.toBe(sealed);
  expect(open(`${sealed.slice(0, -8)}AAAAAAAA`)).toBeNull();
  expect(open(sealed.slice(0, 24))).toBeNull();
  expect(open('plain')).toBe('plain');
  expect(readdirSync(folder)).toEqual(['licensed-text.vault']);

  initLicensedTextCipher(tempFolder(), testVault());
  expect(open(sealed)).toBeNull();
});

it('uses a private file while the vault is locked, and loses neither key', () => {
  const folder = tempFolder();
  initLicensedTextCipher(folder, testVault());
  const before = seal('before');

  initLicensedTextCipher(folder, testVault(false));
  const during = seal('during');
  expect(open(before)).toBeNull();
  if (process.platform !== 'win32')
    expect(statSync(join(folder, 'licensed-text.key')).mode & 0o777).toBe(0o600);

  initLicensedTextCipher(folder, testVault());
  expect([open(before), open(during)]).toEqual(['before', 'during']);
});

it('leaves a key file that it cannot use as it is, so its texts open again once it is mended', () => {
  const folder = tempFolder();
  const keyFile = join(folder, 'licensed-text.key');
  const launch = () => initLicensedTextCipher(folder, testVault(false));
  launch();
  const before = seal('before');
  const { size } = statSync(keyFile);

  appendFileSync(keyFile, '\n');
  launch();
  const during = seal('during');
  launch();
  expect([open(before), open(during)]).toEqual([null, 'during']);

  truncateSync(keyFile, size);
  launch();
  expect([open(before), open(during)]).toEqual(['before', 'during']);
});
