import { describeNote } from '@shared/midi/labels';
import type { MidiMatch } from '@shared/midi/setup';
import { isShowOnScreens, onShowChange } from '@/services/live/show';
import { cancelLearning, startLearning, useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const MAX_PORT_NAME = 200;

interface HeardForPhone extends MidiMatch {
  portName: string;
  text: string;
}

interface LearningEvents {
  onHeard(heard: HeardForPhone): void;
  onRefused(reason: string): void;
}

const DURING_A_SHOW = 'This computer is presenting. Learn the button when the screens are off.';
const SWITCHED_OFF = 'MIDI is off on this computer. Turn on Use MIDI there to learn a button.';
const COMPUTER_IS_LEARNING =
  'This computer is already waiting for a button. Finish or cancel that on the computer first.';

/**
 * Tells the phone of each button that is pressed, for as long as it waits for one. Meanwhile the buttons do nothing else,
 * so it ends with the start of a show: the phone may be forgotten in a pocket.
 */
export class PhoneMidiLearning {
  private stopWatching: (() => void) | null = null;

  constructor(private readonly events: LearningEvents) {}

  setMode(mode: 'view' | 'learn'): void {
    if (mode === 'view') this.stop();
    else if (!this.stopWatching) this.start();
  }

  stop(): void {
    if (!this.stopWatching) return;

    this.letGo();
    cancelLearning();
  }

  private letGo(): void {
    this.stopWatching?.();
    this.stopWatching = null;
  }

  private start(): void {
    if (isShowOnScreens()) {
      this.events.onRefused(DURING_A_SHOW);
      return;
    }

    const { learning, learned } = useMidiRuntimeStore.getState();
    if (!useUnifiedStore.getState().settings.midi.enabled) {
      this.events.onRefused(SWITCHED_OFF);
      return;
    }
    if (learning || learned) {
      this.events.onRefused(COMPUTER_IS_LEARNING);
      return;
    }

    startLearning('phone');
    const stopFollowingShow = onShowChange((isUnderWay) => {
      if (!isUnderWay) return;
      this.stop();
      this.events.onRefused(DURING_A_SHOW);
    });
    const stopHearing = useMidiRuntimeStore.subscribe(({ learning, learned }) => {
      if (learning === 'phone') return;
      if (!learned) {
        // Somebody at the computer has asked for the next button, or has switched MIDI off.
        this.letGo();
        this.events.onRefused(learning ? COMPUTER_IS_LEARNING : SWITCHED_OFF);
        return;
      }

      const { message, portName: port } = learned;
      const { type, number, channel } = message;
      const portName = port.slice(0, MAX_PORT_NAME);
      startLearning('phone');
      this.events.onHeard({
        ...{ type, number, channel, portName },
        text: `Heard${portName && ` from ${portName}`}: ${describeNote(message)}`,
      });
    });
    this.stopWatching = () => {
      stopFollowingShow();
      stopHearing();
    };
  }
}
