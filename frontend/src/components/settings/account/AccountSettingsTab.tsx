/*
 * Puts together the account tab for two cases. Without a user it offers sign-in, if accounts are
 * on, plus the privacy and about sections. With a user it shows who is signed in, this computer's
 * seat name, and the legal, security, session and deletion sections. The user and the seat come
 * from the account store, so signing in or out switches the layout by itself.
 */
import { SignInPanel } from '@/components/account/signIn/SignInPanel';
import { Avatar, SettingsPanelStack, SettingsRow, SettingsSection } from '@/components/ui';
import { areAccountsOn, useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { AboutSection } from './AboutSection';
import { PrivacySection } from './PrivacySection';
import { SessionSection } from './SessionSection';
import { DeleteAccountSection, LegalSection, SecuritySection } from './WebSiteSections';

export default function AccountSettingsTab() {
  const user = useAccountStore((state) => state.currentUser);
  const seat = useAccountStore((state) => state.selectedSeat);
  // The church may have several seats, and the question which one this is cannot be asked over a dialog.
  const closeSettings = useUnifiedStore((state) => state.modals.closeSettings);

  // The tab can exist for usage reports alone. Accounts are then off, and the sign-in section is
  // skipped while the privacy section still has its place.
  if (!user) {
    return (
      <SettingsPanelStack>
        {areAccountsOn() && (
          <SettingsSection
            title="Sign in to your church account"
            description="Your service and library then follow you to every computer of your church."
            card={false}
          >
            <div className="max-w-90 py-2">
              <SignInPanel onSignedIn={closeSettings} />
            </div>
          </SettingsSection>
        )}
        <PrivacySection />
        <AboutSection />
      </SettingsPanelStack>
    );
  }

  // There is a user from here on, but the fields may be empty: a missing display name falls back
  // to the email, the email row is dropped without an email, and a seat without a name gets no
  // section.
  return (
    <SettingsPanelStack>
      <SettingsSection title="You">
        <SettingsRow
          label={
            <span className="flex items-center gap-3">
              <Avatar size={44} avatar={user.avatar} />
              {user.displayName || user.email}
            </span>
          }
        />
        {user.email && (
          <SettingsRow label="Email" control={<span className="text-control">{user.email}</span>} />
        )}
      </SettingsSection>
      {seat?.name && (
        <SettingsSection title="This computer">
          <SettingsRow label="Name" control={<span className="text-control">{seat.name}</span>} />
        </SettingsSection>
      )}
      <PrivacySection />
      <LegalSection />
      <AboutSection />
      <SecuritySection />
      <SessionSection />
      <DeleteAccountSection />
    </SettingsPanelStack>
  );
}
