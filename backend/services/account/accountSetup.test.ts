/*
 * Checks when a computer must sign in for the first time and which church it belongs to. Each
 * simulated computer has a temporary folder, and the calls in a test share the record file there,
 * so their order matters: a later call stands for a later launch and sees what earlier ones wrote.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { joinChurch, markComputerSignedIn, resolveAccountSetup } from './accountSetup';

function computer() {
  const inputs = {
    userDataPath: tempFolder(),
    version: '1.0.0',
    wasInUseAtLaunch: true,
    readSyncedTeam: (): string | undefined => undefined,
  };
  // The flag from launch counts only while no record exists; after that the stored
  // `existingInstall` decides.
  const needsSignIn = ({ wasInUseAtLaunch = true, signedInHere = false } = {}) =>
    resolveAccountSetup({ ...inputs, wasInUseAtLaunch }, signedInHere).needsFirstSignIn;

  return { inputs, needsSignIn };
}

test('a new install must sign in on every launch until it has, although it has data by then', () => {
  const { inputs, needsSignIn } = computer();
  expect([needsSignIn({ wasInUseAtLaunch: false }), needsSignIn()]).toEqual([true, true]);

  markComputerSignedIn(inputs);
  expect(needsSignIn()).toBe(false);
});

test('evidence of an earlier sign-in is remembered after the page has lost it', () => {
  const { needsSignIn } = computer();
  needsSignIn({ wasInUseAtLaunch: false });

  // The first call writes a sign-in time into the record, and that is enough for the second, which
  // has no evidence of its own.
  expect([needsSignIn({ signedInHere: true }), needsSignIn()]).toEqual([false, false]);
});

test('neither a computer already in use nor a damaged record keeps the operator out', () => {
  expect(computer().needsSignIn()).toBe(false);

  const { inputs, needsSignIn } = computer();
  writeFileSync(join(inputs.userDataPath, 'account-setup.json'), '[');
  expect(needsSignIn({ wasInUseAtLaunch: false })).toBe(false);
});

test('belongs to the first church that signs in, and to another only once that is confirmed', () => {
  const { inputs } = computer();
  const belongsTo = (teamId: string, isConfirmed = false) => joinChurch(inputs, teamId, { isConfirmed });

  // With no record and no synced team, 'grace' is taken and written down. 'hope' then differs from
  // it and is turned away without a write.
  expect([belongsTo('grace'), belongsTo('hope'), belongsTo('grace')]).toEqual([true, false, true]);
  expect([belongsTo('hope', true), belongsTo('grace'), belongsTo('hope')]).toEqual([true, false, true]);
});

test('a record that is damaged or names no church leaves it to the synced library', () => {
  const { inputs } = computer();
  writeFileSync(join(inputs.userDataPath, 'account-setup.json'), '[');
  inputs.readSyncedTeam = () => 'grace';

  expect(joinChurch(inputs, 'hope', { isConfirmed: false })).toBe(false);
  // This replaces the damaged file with a valid record whose `teamId` is null, so the second
  // question is again settled by the synced team.
  markComputerSignedIn(inputs);
  expect(joinChurch(inputs, 'hope', { isConfirmed: false })).toBe(false);
});
