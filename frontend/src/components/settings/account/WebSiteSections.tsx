/*
 * Holds the account sections whose work is done on web pages: legal documents, the password and
 * account deletion. The legal rows use plain page links, while the other two open their page
 * through the signed-in service. Nothing is changed on the account by this code itself.
 */
import { ExternalLink } from 'lucide-react';
import { WebPageLink } from '@/components/account/WebPageLink';
import { Button, type ButtonProps, SettingsRow, SettingsSection } from '@/components/ui';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';

function WebSiteButton(props: ButtonProps) {
  // The caller's props are spread last so that they win over the defaults. The delete button
  // relies on this to replace 'secondary' with 'danger'.
  return <Button size="sm" variant="secondary" rightIcon={ExternalLink} {...props} />;
}

/**
 * The route doubles as the React key and so has to be unique. The name also completes the spoken
 * label, as in "Read the Privacy Policy", since two buttons saying just "Read" would sound alike.
 */
const LEGAL_DOCUMENTS = [
  { name: 'Terms of Service', route: '/terms', anchor: 'settings.terms-link' },
  { name: 'Privacy Policy', route: '/privacy', anchor: 'settings.privacy-link' },
];

export function LegalSection() {
  return (
    <SettingsSection title="Legal">
      {LEGAL_DOCUMENTS.map(({ name, route, anchor }) => (
        <SettingsRow
          key={route}
          label={name}
          control={
            <WebPageLink variant="secondary" route={route} aria-label={`Read the ${name}`} data-tour={anchor}>
              Read
            </WebPageLink>
          }
        />
      ))}
    </SettingsSection>
  );
}

export function SecuritySection() {
  return (
    <SettingsSection title="Security">
      <SettingsRow
        label="Password"
        control={
          <WebSiteButton
            data-tour="settings.change-password"
            onClick={() => void openSignedInWebPage('/account')}
          >
            Change password
          </WebSiteButton>
        }
      />
    </SettingsSection>
  );
}

/**
 * The click asks for no confirmation because it just opens the web page where the deletion is
 * finished.
 */
export function DeleteAccountSection() {
  return (
    <SettingsSection title="Delete account">
      <SettingsRow
        label="Permanently deletes your account and its data."
        description="Finishes in your web browser."
        control={
          <WebSiteButton
            variant="danger"
            data-tour="settings.delete-account"
            onClick={() => void openSignedInWebPage('/account/advanced')}
          >
            Delete account
          </WebSiteButton>
        }
      />
    </SettingsSection>
  );
}
