/*
 * Lets the user allow connections from other computers, and shows the address and port to enter
 * there. The switch mirrors `status` and keeps no state, so it moves only when a new status
 * arrives after `onChange`.
 */
import type { ControlLinkStatus } from '@shared/controlLink/status';
import { CollapsibleSection, SettingsCard, SettingsRow, ToggleSwitch } from '@/components/ui';

/**
 * Shared by the row and its switch, so that the visible and the accessible name stay the same.
 */
const SWITCH_LABEL = 'Allow devices on other computers';

interface ControlLinkNetworkSectionProps {
  status: ControlLinkStatus;
  busy: boolean;
  onChange(allowed: boolean): void;
}

export function ControlLinkNetworkSection({ status, busy, onChange }: ControlLinkNetworkSectionProps) {
  // The setting and the listener are separate: the address appears only while the listener runs
  // and reports one, whatever the switch says.
  const { listening, networkAllowed } = status;

  return (
    <CollapsibleSection
      id="control-link-network-body"
      title="Another computer"
      variant="line"
      data-tour="settings.control-link-network"
      defaultOpen={networkAllowed}
    >
      <SettingsCard className="mt-2">
        <SettingsRow
          label={SWITCH_LABEL}
          description={
            <>
              {listening.state === 'listening' && listening.address && (
                <p className="text-secondary select-text">
                  This computer's address: {listening.address}, port {listening.port}
                </p>
              )}
              <p>Your computer may ask whether to allow incoming connections. Choose Allow.</p>
            </>
          }
          control={
            <ToggleSwitch label={SWITCH_LABEL} checked={networkAllowed} disabled={busy} onChange={onChange} />
          }
        />
      </SettingsCard>
    </CollapsibleSection>
  );
}
