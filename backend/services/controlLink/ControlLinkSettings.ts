/*
 * Keeps the control link's switches and paired devices in memory and writes the whole record to
 * the settings store on each change. The stored value is checked once, on construction; after
 * that, reads come from memory. Device keys pass through the system's vault on their way in and
 * out, and both directions ask canStoreKeys() first.
 */
import { CLIENT_KINDS } from '@shared/controlLink/protocol';
import type { PairedDevice } from '@shared/controlLink/status';
import { isRecord } from '@shared/utils/isRecord';
import type { ShellSecrets } from '@shell/system';
import { z } from 'zod';
import type { SettingsStore } from '../../utils/store';
import { KEY_BYTES } from './proof';

const STORE_KEY = 'controlLink';
const MAX_DEVICES = 10;

/** These report encryption as available, but do not really encrypt. */
const WEAK_LINUX_BACKENDS = new Set<unknown>(['basic_text', 'unknown']);

const storedDeviceSchema = z.object({
  clientId: z.string(),
  name: z.string(),
  kind: z.enum(CLIENT_KINDS),
  pairedAt: z.number(),
  lastConnectedAt: z.number().nullable(),
  sealedKey: z.string(),
});

interface StoredSettings {
  enabled: boolean;
  networkAllowed: boolean;
  devices: z.infer<typeof storedDeviceSchema>[];
}

/**
 * Damaged data costs only what is damaged: a switch counts as on only when it is exactly true, and
 * an entry that fails the schema is dropped before the list is cut. Of 13 entries with one
 * malformed, 12 pass and the first 10 stay.
 */
function readSettings(stored: unknown): StoredSettings {
  const { enabled, networkAllowed, devices } = isRecord(stored) ? stored : {};

  return {
    enabled: enabled === true,
    networkAllowed: networkAllowed === true,
    devices: (Array.isArray(devices) ? devices : [])
      .flatMap((device) => storedDeviceSchema.safeParse(device).data ?? [])
      .slice(0, MAX_DEVICES),
  };
}

/** The link's two switches and its paired devices. A device's key is only ever stored sealed. */
export class ControlLinkSettings {
  private record: StoredSettings;

  constructor(
    private readonly store: Pick<SettingsStore, 'get' | 'set'>,
    private readonly vault: ShellSecrets,
    private readonly platform: string = process.platform,
  ) {
    this.record = readSettings(store.get(STORE_KEY));
  }

  get enabled(): boolean {
    return this.record.enabled;
  }

  get networkAllowed(): boolean {
    return this.record.networkAllowed;
  }

  setEnabled(enabled: boolean): void {
    this.save({ enabled });
  }

  setNetworkAllowed(networkAllowed: boolean): void {
    this.save({ networkAllowed });
  }

  async canStoreKeys(): Promise<boolean> {
    if (!(await this.vault.isEncryptionAvailable())) return false;
    // A Linux shell that names no backend passes, since undefined is not in the set; the string
    // 'unknown' does not.
    return this.platform !== 'linux' || !WEAK_LINUX_BACKENDS.has(this.vault.getSelectedStorageBackend?.());
  }

  devices(): PairedDevice[] {
    // The sealed key is taken out, because this list goes into the status.
    return this.record.devices.map(({ sealedKey: _sealedKey, ...device }) => device);
  }

  isFull(): boolean {
    return this.record.devices.length >= MAX_DEVICES;
  }

  hasDevice(clientId: string): boolean {
    return this.record.devices.some((device) => device.clientId === clientId);
  }

  async addDevice(device: PairedDevice, authKey: Buffer): Promise<void> {
    if (!(await this.canStoreKeys())) throw new Error('OS encryption unavailable');

    const sealedKey = (await this.vault.encryptString(authKey.toString('hex'))).toString('base64');
    // The list is read after the wait for the vault, so a device removed meanwhile does not come
    // back.
    this.save({ devices: [...this.record.devices, { ...device, sealedKey }] });
  }

  /** Rejects when the system will not unseal the key. */
  async readKey(clientId: string): Promise<Buffer | null> {
    const device = this.record.devices.find((candidate) => candidate.clientId === clientId);
    if (!device || !(await this.canStoreKeys())) return null;

    const key = Buffer.from(await this.vault.decryptString(Buffer.from(device.sealedKey, 'base64')), 'hex');
    // Hex decoding stops at the first invalid character instead of throwing, so a damaged key
    // shows up as a wrong length.
    return key.length === KEY_BYTES ? key : null;
  }

  markConnected(clientId: string, lastConnectedAt: number): void {
    this.save({
      devices: this.record.devices.map((device) =>
        device.clientId === clientId ? { ...device, lastConnectedAt } : device,
      ),
    });
  }

  removeDevice(clientId: string): boolean {
    if (!this.hasDevice(clientId)) return false;

    this.save({ devices: this.record.devices.filter((device) => device.clientId !== clientId) });
    return true;
  }

  private save(change: Partial<StoredSettings>): void {
    const next = { ...this.record, ...change };

    // Stored first: if the write throws, memory still holds the previous record.
    this.store.set(STORE_KEY, next);
    this.record = next;
  }
}
