/*
 * Lists the connected social accounts with their state, next to the service times and a button
 * that leads to the page for connecting accounts. The hook supplies the accounts, a failure flag
 * and a way to try again. The first two decide which view appears: loading, a full error, an empty
 * state or the list.
 */
import type { SocialAccount } from '@cloud/sundayPosts';
import { Share2 } from 'lucide-react';
import {
  Button,
  EmptyState,
  ErrorState,
  InlineNotice,
  LoadingState,
  SettingsPanelStack,
  SettingsSection,
} from '@/components/ui';
import { useSocialAccounts } from '@/hooks/sundayPosts/useSocialAccounts';
import { ServiceTimesPanel } from '../services/ServiceTimesPanel';
import { ConnectAccountsButton } from './ConnectAccountsButton';

/**
 * Indexed by an account's platform. The first letter of the label also fills the round badge, F or
 * I.
 */
const KIND_LABELS = { facebook: 'Facebook Page', instagram: 'Instagram' } as const;
/**
 * Used by the empty view and by the list, so that the limit on Instagram accounts can be read
 * before and after connecting.
 */
const NOTE =
  'Posts go to Facebook Pages, and to Instagram only when it is a business or creator account linked to your Facebook Page.';

/**
 * Only the exact status "connected" reads as connected; any other value is shown as needing a
 * reconnect.
 */
function SocialAccountRow({ account: { name, platform, status } }: { account: SocialAccount }) {
  return (
    <div className="flex items-center gap-3 px-4 py-3">
      <span
        aria-hidden
        className="grid size-8 shrink-0 place-items-center rounded-full bg-surface-3 text-small font-semibold text-secondary"
      >
        {KIND_LABELS[platform][0]}
      </span>
      <div className="min-w-0 flex-1">
        <p className="truncate text-control font-medium">{name}</p>
        <p className="text-caption text-tertiary">{KIND_LABELS[platform]}</p>
      </div>
      {status === 'connected' ? (
        <span className="text-caption font-medium text-success">Connected</span>
      ) : (
        <span className="text-caption font-medium text-warning">Needs reconnecting</span>
      )}
    </div>
  );
}

/** Where the church's posts go. Accounts are connected on the web site. */
export function AccountsPanel() {
  const { accounts, hasFailed, refresh } = useSocialAccounts();

  // No list has arrived: a failure gets the full error with a retry, otherwise loading goes on. An
  // empty array is truthy and passes on to the next check.
  if (!accounts) {
    return hasFailed ? (
      <ErrorState
        title="Couldn't load your accounts."
        description="Check your internet connection and try again."
        onRetry={refresh}
      />
    ) : (
      <LoadingState label="Loading your accounts." />
    );
  }
  if (accounts.length === 0) {
    // Service times do not depend on accounts, so their panel stays within reach here too.
    return (
      <div className="flex min-h-full flex-col">
        <EmptyState
          icon={Share2}
          title="No accounts connected yet."
          description={
            <>
              <p>Connect your church's Facebook Page and Instagram so approved posts go out on their own.</p>
              <p className="mt-3 text-caption">{NOTE}</p>
            </>
          }
          action={<ConnectAccountsButton hasAccounts={false} />}
        />
        <SettingsPanelStack>
          <ServiceTimesPanel />
        </SettingsPanelStack>
      </div>
    );
  }
  // When accounts are at hand, a failed check only adds a notice above them; the rows stay visible
  // instead of giving way to the full error.
  return (
    <SettingsPanelStack>
      {hasFailed && (
        <InlineNotice tone="warning">
          Couldn't check your accounts just now. Check your internet connection and try again.{' '}
          <Button variant="text" size="sm" onClick={refresh}>
            Try again
          </Button>
        </InlineNotice>
      )}
      <SettingsSection title="Where your posts go">
        {accounts.map((account) => (
          <SocialAccountRow key={account.accountId} account={account} />
        ))}
      </SettingsSection>
      <ServiceTimesPanel />
      <div className="flex flex-col items-start gap-3">
        <ConnectAccountsButton hasAccounts />
        <p className="text-caption text-tertiary">{NOTE}</p>
      </div>
    </SettingsPanelStack>
  );
}
