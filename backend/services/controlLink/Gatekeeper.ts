/*
 * Admits clients to the control link in two ways. Pairing checks the code against the open window,
 * then creates an id and a token and stores a key derived from the token. Later connections prove
 * that they hold that key, with a proof bound to the nonce of the connection.
 */
import { randomUUID } from 'node:crypto';
import type { ControlClient } from '@shared/controlLink/protocol';
import { errorFields } from '@shared/utils/errorName';
import type { ControlLinkSettings } from './ControlLinkSettings';
import { log, logThrottled } from './log';
import type { PairingWindow } from './PairingWindow';
import { authKeyFromToken, newSecret, proofMatches } from './proof';

type PairOutcome =
  | { kind: 'paired'; clientId: string; token: string }
  | { kind: 'wrong' | 'locked' | 'deviceLimit' | 'closed' | 'unavailable' };

/** Decides who gets in: a new device by the pairing code, a known one by proof of its key. */
export class Gatekeeper {
  constructor(
    private readonly settings: ControlLinkSettings,
    private readonly pairing: PairingWindow,
  ) {}

  async pair(code: string, client: ControlClient, fromThisComputer: boolean): Promise<PairOutcome> {
    // Comes before the code is checked, since a right code closes the window and would be spent on
    // a device that cannot be saved.
    if (!(await this.settings.canStoreKeys())) return { kind: 'unavailable' };
    if (!this.pairing.view()) return { kind: 'closed' };
    // Asked before the code, so that a full list neither spends nor confirms a guess.
    if (this.settings.isFull()) return { kind: 'deviceLimit' };

    const verdict = this.pairing.check(code, fromThisComputer);
    if (verdict === 'wrong') logThrottled('warn', 'Control link pairing code was wrong');

    return verdict === 'right' ? this.enrol(client) : { kind: verdict };
  }

  async verify(clientId: string, proof: string, nonce: string): Promise<'ok' | 'unknown' | 'badProof'> {
    if (!this.settings.hasDevice(clientId)) return 'unknown';

    try {
      const key = await this.settings.readKey(clientId);
      return key && proofMatches(key, nonce, proof) ? 'ok' : 'badProof';
    } catch (error) {
      logThrottled('error', 'Control link could not unlock a device key', errorFields(error));
      // Not 'unknown': the session would report that as removed, though the device is still
      // paired.
      return 'badProof';
    }
  }

  private async enrol(client: ControlClient): Promise<PairOutcome> {
    const [clientId, token, now] = [randomUUID(), newSecret(), Date.now()];

    try {
      const device = { clientId, ...client, pairedAt: now, lastConnectedAt: now };
      await this.settings.addDevice(device, authKeyFromToken(token));
      // The token is handed out only here; what the settings keep is the sealed key made from it.
      return { kind: 'paired', clientId, token };
    } catch (error) {
      log.error('Control link could not save a paired device', errorFields(error));
      return { kind: 'unavailable' };
    }
  }
}
