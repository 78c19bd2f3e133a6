/*
 * Holds one MIDI session from start() to stop(): Web MIDI ports, the program's own port where the
 * platform has one, the input handler and the lighting watcher. Incoming bytes from both kinds of
 * port meet in one handler, and lighting notes leave by whichever port the settings name. Progress
 * is published to the runtime store. Since stop() can fall in any wait, the code checks the
 * stopped flag after waiting and before it touches ports or state. A stopped connection cannot be
 * started again, because the flag is never cleared.
 */
import type { Namespaces } from '@shared/bridge/wiring/namespaces';
import { lightingNoteBytes } from '@shared/midi/messages';
import { MIDI_OWN_PORT_NAME, type MidiPlatformInfo, type OwnPortOpening } from '@shared/midi/ownPort';
import type { LightingNote } from '@shared/midi/setup';
import { errorName } from '@shared/utils/errorName';
import { IDLE_MIDI_RUNTIME, useMidiRuntimeStore as runtime } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { EchoFilter } from './EchoFilter';
import { createMidiInputHandler } from './inputHandler';
import { watchLightingMoments } from './lightingWatcher';
import { requestMidiAccess, WebMidiPorts } from './WebMidiPorts';

const LOG_WINDOW_MS = 60_000;

const logger = createRendererLogger('Midi');

export type MidiBridge = Namespaces['appAPI']['midi'];

/** Everything that is held while MIDI is on. It may be stopped during any of its waits. */
export class MidiConnection {
  /**
   * Shared by both directions: sendThroughOutput records here what the input handler must later
   * ignore.
   */
  private readonly echoes = new EchoFilter();
  /**
   * The flag is passed as a function, so messages still queued at the stop see its current value.
   */
  private readonly input = createMidiInputHandler(this.echoes, () => this.stopped);
  private readonly cleanUps: Array<() => void> = [];
  /**
   * Stays null when the platform cannot be read. The own port then counts as unsupported, and Web
   * MIDI still starts.
   */
  private platform: MidiPlatformInfo | null = null;
  private ports: WebMidiPorts | null = null;
  private wakeGeneration = 0;
  private stopped = false;

  constructor(private readonly bridge: MidiBridge) {}

  /**
   * Never rejects. A failure that arrives after stop() is logged, but must not replace the idle
   * state.
   */
  async start(): Promise<void> {
    try {
      await this.connect();
    } catch (error) {
      logger.error('MIDI connection could not start', errorName(error));
      if (!this.stopped) runtime.setState({ access: 'failed' });
    }
  }

  /** Sleep can leave the inputs silent until access is asked for again. */
  async refreshAfterWake(): Promise<void> {
    if (!this.ports || this.stopped) return;

    const generation = ++this.wakeGeneration;
    try {
      const answer = await requestMidiAccess();
      // Two quick wakes take generations 1 and 2. If the answer to 1 comes last, it finds 2 here
      // and is dropped, so an old grant cannot replace a newer one. When a refresh fails, the
      // present ports are kept.
      if (this.stopped || generation !== this.wakeGeneration) return;

      if (answer.state === 'ready') this.listenTo(answer.access);
      else logger.throttle('wake', LOG_WINDOW_MS, 'warn', 'MIDI not refreshed after wake', answer);
    } catch (error) {
      logger.throttle('wake-failed', LOG_WINDOW_MS, 'warn', 'MIDI wake refresh failed', errorName(error));
    }
  }

  /** Answers whether the note left the page. */
  sendLightingNote(note: LightingNote): boolean {
    const portName = useUnifiedStore.getState().settings.midi.devices.outputPortName;
    // False tells the lighting watcher that the note is still unsent, so it does not count as the
    // last one.
    if (!portName) return false;

    const bytes = lightingNoteBytes(note);
    const port = portName === this.ownPortName ? 'own' : 'webMidi';
    try {
      return port === 'own' ? this.sendThroughOwnPort(bytes) : this.sendThroughOutput(portName, bytes);
    } catch (error) {
      const details = { port, error: errorName(error) };
      logger.throttle(`send-${port}`, LOG_WINDOW_MS, 'warn', 'Lighting note could not be sent', details);
      return false;
    }
  }

  stop(): void {
    if (this.stopped) return;

    // Set before anything is released, so that a wait which ends from now on finds the connection
    // stopped.
    this.stopped = true;
    this.ports?.release();
    for (const cleanUp of this.cleanUps) cleanUp();

    this.bridge.closeOwnPort().catch((error) => {
      logger.once('close', 'warn', 'MIDI own port close failed', errorName(error));
    });

    runtime.setState({ ...IDLE_MIDI_RUNTIME, ownPort: this.ownPortName ? 'closed' : 'unsupported' });
    // Comes after the idle state is written, so that the reset cannot undo the restart flag.
    if (this.ports) this.noteDevicesHeld();
    logger.info('MIDI access', { state: 'off' });
  }

  private get ownPortName(): string | null {
    return this.platform?.ownPortSupported ? MIDI_OWN_PORT_NAME : null;
  }

  private async connect(): Promise<void> {
    runtime.setState({ access: 'starting' });

    this.platform = await this.bridge.getPlatformInfo().catch((error) => {
      logger.once('platform', 'warn', 'MIDI platform info unavailable', errorName(error));
      return null;
    });
    if (this.stopped) return;
    runtime.setState({ platform: this.platform, ownPort: this.ownPortName ? 'closed' : 'unsupported' });

    const answer = await requestMidiAccess();
    if (this.stopped) {
      // At the time of the stop there were no ports yet, so the devices that this late grant holds
      // are noted here.
      if (answer.state === 'ready') this.noteDevicesHeld();
      return;
    }

    runtime.setState({ access: answer.state });
    // A ready answer also carries the access object, which is kept out of the log.
    logger.info('MIDI access', answer.state === 'ready' ? { state: answer.state } : answer);
    if (answer.state !== 'ready') return;

    this.listenTo(answer.access);
    // Registered before the wait for the own port, so a stop during that wait also ends the
    // lighting watch.
    this.cleanUps.push(watchLightingMoments((note) => this.sendLightingNote(note)));
    if (this.ownPortName) await this.openOwnPort();
  }

  private listenTo(access: MIDIAccess): void {
    // After a wake the old grant must let go first, or one device could report through both.
    this.ports?.release();
    this.ports = new WebMidiPorts(access, {
      hiddenName: this.ownPortName,
      onMessage: this.input.handle,
      onPortsChanged: () => this.publishPorts(),
    });
    this.publishPorts();
  }

  private async openOwnPort(): Promise<void> {
    // The listener is in place before the port opens, so no early message is missed. The bridge
    // gives no time with the bytes, so performance.now() stands in; it is the clock that Web MIDI
    // timestamps and the echo filter use too.
    this.cleanUps.push(
      this.bridge.onOwnPortMessage((bytes) =>
        this.input.handle(MIDI_OWN_PORT_NAME, bytes, performance.now()),
      ),
    );

    const opening = await this.bridge.openOwnPort().catch((error): OwnPortOpening => {
      logger.once('open', 'warn', 'MIDI own port open threw', errorName(error));
      return { ok: false, reason: 'openFailed' };
    });
    // stop() has already asked for the port to be closed and written the final state.
    if (this.stopped) return;

    runtime.setState({ ownPort: opening.ok ? 'open' : 'failed' });
    logger.info('MIDI own port', opening);
    // Must follow the state change, because publishPorts lists the own port only once the store
    // says 'open'.
    this.publishPorts();
  }

  private publishPorts(): void {
    const own = runtime.getState().ownPort === 'open' ? [{ name: MIDI_OWN_PORT_NAME, connected: true }] : [];
    const list = (direction: 'inputs' | 'outputs') => [...own, ...(this.ports?.list(direction) ?? [])];

    runtime.setState({ inputs: list('inputs'), outputs: list('outputs') });
  }

  private sendThroughOwnPort(bytes: number[]): boolean {
    if (runtime.getState().ownPort !== 'open') return false;

    this.bridge.sendOwnPort(bytes);
    // True means handed to the bridge; whether it arrived is not awaited.
    return true;
  }

  private sendThroughOutput(portName: string, bytes: number[]): boolean {
    const output = this.ports?.connectedOutput(portName);
    if (!output) return false;

    output.send(bytes);
    // Recorded only after send() returns. A send that throws thus leaves no entry that could
    // swallow a real button press.
    this.echoes.recordSent(portName, bytes, performance.now());
    return true;
  }

  /** On Windows the web engine keeps every device to itself until the process ends. */
  private noteDevicesHeld(): void {
    if (this.platform?.os === 'windows') runtime.setState({ releaseNeedsRestart: true });
  }
}
