/*
 * Puts the settings for controlling the app from paired devices on one page: the main switch with
 * its status line, pairing, the device list and network access. All data and actions come from
 * `useControlLink`; the parts below only show the status and call back.
 */
import { SettingsSubPage } from '@/components/settings/SettingsSubPage';
import { Button, cn, SettingsCard, SettingsRow, ToggleSwitch } from '@/components/ui';
import { useControlLink } from '@/hooks/controlLink/useControlLink';
import { ControlLinkNetworkSection } from './ControlLinkNetworkSection';
import { CONTROL_LINK_TITLE, formatPairingCode, linkStatusLine } from './linkTexts';
import { PairedDevices } from './PairedDevices';

const SWITCH_LABEL = 'Let paired devices control Orvane';

export function ControlLinkSettingsPage({ onBack }: { onBack(): void }) {
  // `status` can be missing, in which case the switch is off and disabled and the other sections
  // are left out. What remains in `link` are the actions.
  const { status, busy, ...link } = useControlLink();

  // Pairing depends on the listener's state and not on `enabled`, since a link that is switched on
  // may still be starting or have failed. The device list also stays while the link is off, as
  // long as it has entries, so that devices can be removed then too.
  return (
    <SettingsSubPage title={CONTROL_LINK_TITLE} onBack={onBack}>
      <SettingsCard>
        <SettingsRow
          label={SWITCH_LABEL}
          description={
            status && (
              <p
                role="status"
                data-tour="settings.control-link-status"
                className={cn(status.listening.state === 'failed' && 'text-warning')}
              >
                {linkStatusLine(status)}
              </p>
            )
          }
          control={
            <ToggleSwitch
              label={SWITCH_LABEL}
              dataTour="settings.control-link-enable"
              checked={status?.enabled ?? false}
              disabled={!status || busy}
              onChange={link.setEnabled}
            />
          }
        />

        {status?.listening.state === 'listening' && (
          <div data-tour="settings.control-link-code">
            {status.pairingCode ? (
              <PairingCode code={status.pairingCode} onCancel={link.stopPairing} />
            ) : (
              <SettingsRow
                label="New device"
                description="Each device is paired once, with a short code."
                control={
                  <Button size="sm" variant="secondary" disabled={busy} onClick={link.startPairing}>
                    Pair a device
                  </Button>
                }
              />
            )}
          </div>
        )}
      </SettingsCard>

      {status && (status.enabled || status.devices.length > 0) && (
        <PairedDevices devices={status.devices} busy={busy} onRemove={link.removeDevice} />
      )}
      {status && <ControlLinkNetworkSection status={status} busy={busy} onChange={link.setNetworkAllowed} />}
    </SettingsSubPage>
  );
}

/**
 * Takes the place of the row with the pairing button. That button leaves the page along with the
 * keyboard focus, so Cancel takes the focus when it appears.
 */
function PairingCode({ code, onCancel }: { code: string; onCancel(): void }) {
  return (
    <SettingsRow
      label={
        <>
          Pairing code:{' '}
          <strong className="ml-1 text-h3 font-bold tracking-wider tabular-nums">
            {formatPairingCode(code)}
          </strong>
        </>
      }
      description="Type it into the Stream Deck app or Companion. This code works for a few minutes."
      control={
        <Button size="sm" variant="secondary" autoFocus onClick={onCancel}>
          Cancel
        </Button>
      }
    />
  );
}
