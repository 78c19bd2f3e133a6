/*
 * Owns the control link's port, its open sessions and its pairing window, and keeps them in step
 * with the stored switches. A change of a switch is saved and then queued for reconcile(), which
 * opens, reopens or closes the listener. Accepted sockets become sessions that share one ping
 * timer; they report back here when they authenticate or close, and the bridge's state is sent out
 * to them. Sessions live apart from the listener, so reopening the port need not end them. The
 * status passed to onStatus is built anew from the settings, the pairing window and the sessions.
 */
import type { ControlLinkRequest } from '@shared/bridge/controlLink';
import { type ByeReason, PORT_CANDIDATES } from '@shared/controlLink/protocol';
import type { ControlLinkStatus, ListenFailure, Listening } from '@shared/controlLink/status';
import { errorFields } from '@shared/utils/errorName';
import type { WebSocket } from 'ws';
import { ClientSession, type SessionHost } from './ClientSession';
import type { ControlLinkSettings } from './ControlLinkSettings';
import { Gatekeeper } from './Gatekeeper';
import { type Listener, openListener } from './listener';
import { log, logThrottled } from './log';
import { lanAddress } from './networkAddress';
import { PairingWindow } from './PairingWindow';
import { RendererBridge } from './RendererBridge';

const MAX_UNAUTHENTICATED_PER_ADDRESS = 4;
const PING_INTERVAL_MS = 30_000;

interface ControlLinkOptions {
  settings: ControlLinkSettings;
  appVersion: string;
  /** Answers whether the page was there to send it to. */
  sendCommand(request: ControlLinkRequest): boolean;
  onStatus(status: ControlLinkStatus): void;
  ports?: readonly number[];
}

/** The local server through which paired controllers run the show. It keeps its port in step with the switches. */
export class ControlLinkServer implements SessionHost {
  readonly appVersion: string;
  readonly bridge: RendererBridge;
  readonly gatekeeper: Gatekeeper;

  private readonly settings: ControlLinkSettings;
  private readonly sessions = new Set<ClientSession>();
  private readonly pairing = new PairingWindow(() => this.pushStatus());
  private listener: Listener | null = null;
  private listening: Listening = { state: 'off' };
  private pingTimer: NodeJS.Timeout | undefined;
  private work = Promise.resolve();
  private shuttingDown = false;

  constructor(private readonly options: ControlLinkOptions) {
    this.appVersion = options.appVersion;
    this.settings = options.settings;
    this.gatekeeper = new Gatekeeper(options.settings, this.pairing);
    this.bridge = new RendererBridge(options.sendCommand, (state) => {
      for (const session of this.sessions) session.sendState(state);
    });
  }

  start(): Promise<void> {
    return this.applySettings();
  }

  async setEnabled(enabled: boolean): Promise<ControlLinkStatus> {
    this.settings.setEnabled(enabled);
    await this.applySettings();
    return this.getStatus();
  }

  async setNetworkAllowed(allowed: boolean): Promise<ControlLinkStatus> {
    this.settings.setNetworkAllowed(allowed);
    await this.applySettings();
    return this.getStatus();
  }

  startPairing(): ControlLinkStatus {
    if (this.listening.state === 'listening' && !this.shuttingDown) this.pairing.open();
    return this.getStatus();
  }

  stopPairing(): ControlLinkStatus {
    this.pairing.close();
    return this.getStatus();
  }

  removeDevice(clientId: string): ControlLinkStatus {
    // The device is forgotten before its sessions are dismissed, so a client that reconnects at
    // once is told that it was removed.
    if (this.settings.removeDevice(clientId)) {
      this.dismiss('removed', (session) => session.clientId === clientId);
      this.pushStatus();
    }
    return this.getStatus();
  }

  shutdown(): void {
    // Set first, so that settings still queued do nothing and startPairing() opens no new window.
    this.shuttingDown = true;
    this.stopServing('appQuitting');
    clearInterval(this.pingTimer);
  }

  getStatus(): ControlLinkStatus {
    const { enabled, networkAllowed } = this.settings;
    const { listening } = this;
    // Looking may close an expired window, which pushes a status from within this call. The window
    // is already gone by then, so the nested call goes no deeper.
    const window = this.pairing.view();
    const connected = [...this.sessions].filter((session) => session.authenticated);

    return {
      enabled,
      networkAllowed,
      // Looked up each time: the computer may have changed networks since the port was opened.
      listening:
        listening.state === 'listening' && listening.network
          ? { ...listening, address: lanAddress() }
          : listening,
      pairingCode: window?.code ?? null,
      pairingCodeExpiresAt: window?.expiresAt ?? null,
      devices: this.settings.devices().map((device) => ({
        ...device,
        connected: connected.some(({ clientId }) => clientId === device.clientId),
      })),
    };
  }

  sessionAuthenticated(session: ClientSession, clientId: string): void {
    // A store that cannot be written costs the recorded time, not the connection.
    try {
      this.settings.markConnected(clientId, Date.now());
    } catch (error) {
      logThrottled('warn', 'Control link could not record a connection', errorFields(error));
    }

    log.debug('Control link client connected', { kind: session.client?.kind });
    this.pushStatus();
  }

  sessionClosed(session: ClientSession): void {
    this.sessions.delete(session);
    if (this.sessions.size === 0) clearInterval(this.pingTimer);
    // A peer that never got in does not appear in the status, so its leaving changes nothing
    // there.
    if (session.clientId === null) return;

    log.debug('Control link client disconnected', { kind: session.client?.kind });
    this.pushStatus();
  }

  private applySettings(): Promise<void> {
    // Changes are applied one at a time, as opening a port is asynchronous and two runs could
    // otherwise overlap. The catch keeps the queue usable after a failure, and callers then get
    // the status as it stands.
    this.work = this.work
      .then(() => this.reconcile())
      .catch((error) => log.error('Control link could not apply its settings', errorFields(error)));
    return this.work;
  }

  private async reconcile(): Promise<void> {
    if (this.shuttingDown) return;

    // Read when the step runs, not when it was queued, so quick flips of a switch settle on the
    // last value.
    const { enabled, networkAllowed } = this.settings;
    if (!enabled) {
      this.turnOff();
    } else if (!(await this.settings.canStoreKeys())) {
      log.once('no-encryption', 'warn', 'Control link not started: OS encryption unavailable');
      this.turnOff('other');
    } else if (this.listener?.network !== networkAllowed) {
      // With no listener open, undefined is compared with a boolean, so a first start and a new
      // attempt after a failure both come here.
      await this.listen(networkAllowed);
    }
  }

  private async listen(network: boolean): Promise<void> {
    this.closeListener();
    // Going back to this computer alone sends away the sessions from the network, which closing
    // the listener leaves connected.
    if (!network) this.dismiss('turnedOff', (session) => !session.isLocal);

    const listener = await openListener({
      network,
      ports: this.options.ports ?? PORT_CANDIDATES,
      admits: (address) => this.countStrangersFrom(address) < MAX_UNAUTHENTICATED_PER_ADDRESS,
      onConnection: (socket, address) => this.addSession(socket, address),
      onError: (error) => {
        log.error('Control link listener failed', errorFields(error));
        this.turnOff('other');
      },
    });

    if (typeof listener === 'string') {
      log.once(listener, 'warn', 'Control link could not open a port', { reason: listener });
      this.turnOff(listener);
    } else if (this.shuttingDown) {
      // shutdown() may have run while the port was opening; it had no listener to close yet, so
      // this one is closed here.
      listener.close();
    } else {
      this.listener = listener;
      this.listening = { state: 'listening', port: listener.port, network, address: null };
      this.bridge.setAccepting(true);
      log.info('Control link started', { port: listener.port, network });
      this.pushStatus();
    }
  }

  /**
   * A session keeps its clientId after closing, so a client that has authenticated does not count
   * as a stranger while its socket is still going down.
   */
  private countStrangersFrom(address: string): number {
    return [...this.sessions].filter(({ remoteAddress, clientId }) => remoteAddress === address && !clientId)
      .length;
  }

  private addSession(socket: WebSocket, address: string): void {
    this.sessions.add(new ClientSession(socket, address, this));
    // The first session starts the timer and the last to leave stops it. One that joins 25 seconds
    // into a round is pinged 5 seconds later and then has the full 30 to answer.
    if (this.sessions.size > 1) return;

    this.pingTimer = setInterval(() => {
      for (const session of this.sessions) session.ping();
    }, PING_INTERVAL_MS);
  }

  private turnOff(reason?: ListenFailure): void {
    // Set before stopServing(), because closing an open pairing window pushes a status at once,
    // and that one must already show the link as off or failed.
    this.listening = reason ? { state: 'failed', reason } : { state: 'off' };
    this.stopServing('turnedOff');
    this.pushStatus();
  }

  private stopServing(reason: ByeReason): void {
    this.dismiss(reason, () => true);
    this.closeListener();
    this.pairing.close();
    this.bridge.setAccepting(false);
  }

  private dismiss(reason: ByeReason, isMeant: (session: ClientSession) => boolean): void {
    for (const session of this.sessions) if (isMeant(session)) session.sayBye(reason);
  }

  private closeListener(): void {
    this.listener?.close();
    this.listener = null;
  }

  private pushStatus(): void {
    this.options.onStatus(this.getStatus());
  }
}
