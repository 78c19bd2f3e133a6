/*
 * Asks the browser for MIDI access and wraps one grant of it. Refusals become plain states instead
 * of exceptions. While a grant is held, each change of devices attaches the new inputs, detaches
 * the lost ones and then tells the owner, who reads the lists afresh. After release() the grant
 * reports nothing more.
 */
import { errorName } from '@shared/utils/errorName';
import type { MidiPortInfo } from '@/stores/midi/midiRuntimeStore';

type AccessAnswer =
  { state: 'ready'; access: MIDIAccess } | { state: 'unsupported' | 'blocked' | 'failed'; error?: string };

export async function requestMidiAccess(): Promise<AccessAnswer> {
  if (!navigator.requestMIDIAccess) return { state: 'unsupported' };

  try {
    return { state: 'ready', access: await navigator.requestMIDIAccess({ sysex: false }) };
  } catch (caught) {
    const error = errorName(caught);
    // Two names mean that access was denied: NotAllowedError, for example, gives 'blocked', while
    // an unfamiliar name gives 'failed'.
    if (error === 'NotSupportedError') return { state: 'unsupported', error };
    return { state: error === 'SecurityError' || error === 'NotAllowedError' ? 'blocked' : 'failed', error };
  }
}

interface PortListeners {
  /** The system's copies of the program's own port, whose messages come by another way. */
  hiddenName: string | null;
  onMessage(portName: string, bytes: number[], timestamp: number): void;
  onPortsChanged(): void;
}

/** Listens to every input of one grant of access, as devices come and go. */
export class WebMidiPorts {
  private attached: MIDIInput[] = [];

  constructor(
    private readonly access: MIDIAccess,
    private readonly listeners: PortListeners,
  ) {
    access.onstatechange = () => {
      this.attachInputs();
      listeners.onPortsChanged();
    };
    // State changes tell only of later arrivals, so devices that are already plugged in are
    // attached here.
    this.attachInputs();
  }

  list(direction: 'inputs' | 'outputs'): MidiPortInfo[] {
    return [...this.access[direction].values()]
      .filter((port) => this.isShown(port))
      .map(({ name, state }) => ({ name: name ?? '', connected: state === 'connected' }));
  }

  connectedOutput(name: string): MIDIOutput | undefined {
    // A port can stay listed after its device is unplugged, so the name alone is not enough.
    return [...this.access.outputs.values()].find((port) => port.name === name && port.state === 'connected');
  }

  release(): void {
    this.access.onstatechange = null;
    for (const input of this.attached) input.onmidimessage = null;
    this.attached = [];
  }

  private isShown({ name }: MIDIPort): boolean {
    // A port without a name counts as an empty string. A null hiddenName equals no string, so
    // nothing is hidden then.
    return (name ?? '') !== this.listeners.hiddenName;
  }

  private attachInputs(): void {
    // With A and B attached and B and C now present, A loses its handler, B keeps the one it has,
    // and C gets a new one.
    const before = this.attached;
    this.attached = [...this.access.inputs.values()].filter((input) => this.isShown(input));

    for (const input of before) {
      if (!this.attached.includes(input)) input.onmidimessage = null;
    }
    for (const input of this.attached) {
      if (before.includes(input)) continue;

      input.onmidimessage = ({ data, timeStamp }) =>
        this.listeners.onMessage(input.name ?? '', [...(data ?? [])], timeStamp);
    }
  }
}
