/*
 * Runs the options panel against the real stores, with the permission check and the saving call
 * replaced. The one test is a walk in a fixed order, where later steps build on the state left by
 * earlier ones: the line ends as 'Hope!' because the store was moved to 'Hope' before the typing.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { parseSundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { OptionsPanel } from './OptionsPanel';

/**
 * Vitest moves vi.mock calls above the imports, so the array that a mock pushes to is made in
 * vi.hoisted to exist by then.
 */
const { sent } = vi.hoisted(() => ({ sent: [] as object[] }));
vi.mock('@/services/account/permissions', () => ({ hasTeamPermission: () => true }));
vi.mock('@/services/sundayPosts/api/postsApi', () => ({
  updateSundayPostsOptions: (_teamId: string, change: object) => {
    sent.push(change);
    // Never settles, so what the screen shows after a choice can't come from a server's answer.
    return new Promise(() => {});
  },
}));

const settingsWith = (options: object) =>
  parseSundayPostsSettings({ enabled: true, speakerConfirmed: true, options });
const quoteLine = (text: string) => settingsWith({ more: { quoteLine: { kind: 'custom', text } } });

test('a choice shows at once everywhere, the service times go along to the whole church, and the own quote line follows what is stored', async () => {
  useAccountStore.setState({ currentTeam: readTeam('grace', { name: 'Grace Chapel' }) });
  useSundayPostsStore.setState({ settings: quoteLine('Grace') });
  const services = [{ day: 'sun', part: 'evening' }] as const;
  useUnifiedStore.getState().settings.setSundayPostsServiceTimes(services);
  render(<OptionsPanel />);

  const line = screen.getByRole('textbox', { name: 'Your own line under quotes' });
  // Nothing has been typed yet, so the field has to take over the new stored line.
  act(() => useSundayPostsStore.setState({ settings: quoteLine('Hope') }));
  expect(line).toHaveProperty('value', 'Hope');

  expect(screen.getByText("This computer's services")).toBeTruthy();
  await userEvent.click(screen.getByRole('combobox', { name: 'Service times' }));
  await userEvent.click(await screen.findByRole('option', { name: 'Whole church' }));
  expect(screen.queryByText("This computer's services")).toBeNull();
  expect(sent).toEqual([{ servicesScope: 'church', services }]);

  await userEvent.type(line, '!');
  // A draft exists now, so this change in the store must not overwrite it.
  act(() => useSundayPostsStore.setState({ settings: quoteLine('Faith') }));
  expect(line).toHaveProperty('value', 'Hope!');
});
