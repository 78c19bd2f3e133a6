/*
 * A button that opens the social accounts page of the web site with the user signed in;
 * hasAccounts changes only the label, from connecting to managing.
 */
import { ExternalLink } from 'lucide-react';
import { Button } from '@/components/ui';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';

/** Accounts are connected on the web site. */
export function ConnectAccountsButton({ hasAccounts, size }: { hasAccounts: boolean; size?: 'sm' }) {
  return (
    <Button
      size={size}
      rightIcon={ExternalLink}
      data-tour="sundayposts.accounts-connect"
      onClick={() => void openSignedInWebPage('/social-accounts')}
    >
      {hasAccounts ? 'Manage accounts' : 'Connect Facebook and Instagram'}
    </Button>
  );
}
