/*
 * Lists the paired devices with their kind, their last connection and a button to remove them.
 * Removal goes through a confirm button, and the entry disappears once the caller passes a list
 * without it.
 */
import type { DeviceStatus } from '@shared/controlLink/status';
import { ConfirmRemoveButton, cn, SettingsRow, SettingsSection } from '@/components/ui';
import { CLIENT_KIND_LABELS, lastConnectedText } from './linkTexts';

interface PairedDevicesProps {
  devices: DeviceStatus[];
  /**
   * Disables the remove buttons of all devices, not just the one being removed.
   */
  busy: boolean;
  onRemove(clientId: string): void;
}

/**
 * Devices are told apart by `clientId`, for the key as well as for removal, so two with the same
 * name don't get mixed up.
 */
export function PairedDevices({ devices, busy, onRemove }: PairedDevicesProps) {
  return (
    <SettingsSection title="Paired devices" dataTour="settings.control-link-devices">
      {devices.length === 0 && <p className="px-4 py-3 text-control text-tertiary">No devices paired yet.</p>}

      {devices.map((device) => (
        <SettingsRow
          key={device.clientId}
          label={<span className="block truncate">{device.name}</span>}
          description={
            <>
              {CLIENT_KIND_LABELS[device.kind]} ·{' '}
              <span className={cn(device.connected && 'text-success')}>
                {lastConnectedText(device, Date.now())}
              </span>
            </>
          }
          control={
            <ConfirmRemoveButton
              label={device.name}
              disabled={busy}
              onConfirm={() => onRemove(device.clientId)}
            />
          }
        />
      ))}
    </SettingsSection>
  );
}
