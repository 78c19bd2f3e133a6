import { type MidiMessage, readMidiMessage } from '@shared/midi/messages';
import { findRow, needsVelocity } from '@shared/midi/noteMap';
import type { MidiAction, MidiSetup } from '@shared/midi/setup';
import { countsTitleSlide } from '@shared/midi/songOverrides';
import { errorName } from '@shared/utils/errorName';
import { createTurns } from '@/services/commands/createTurns';
import { runLiveCommand } from '@/services/commands/runLiveCommand';
import { withStagedFrames } from '@/services/live/pipeline/outputFrames';
import { useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { captureLearned, type MidiActionResult, useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import type { EchoFilter } from './EchoFilter';

const CONTROLLER_ON = 64;
/** No two presses are closer. What comes sooner is one press that arrives by two ports. */
const SAME_PRESS_MS = 100;
const LOG_WINDOW_MS = 30_000;

/** Going to an item only cues it. */
const SHOWS_SLIDE = new Set<MidiAction['kind']>(['navigate', 'goToSlide', 'jumpToSection']);

const logger = createRendererLogger('Midi');

async function runAction(
  action: MidiAction,
  message: MidiMessage,
  setup: MidiSetup,
): Promise<MidiActionResult> {
  if (action.kind === 'acceptQuietly') return { kind: 'acceptedQuietly' };
  if (action.kind === 'notAvailable') return { kind: 'notAvailable', sourceName: action.sourceName };
  if (action.kind === 'unknown') return { kind: 'unknownAction' };
  if (needsVelocity(action) && message.type !== 'noteOn')
    return { kind: 'nothingToDo', reason: 'needsVelocity' };

  try {
    const { screens, showClearedByMidi } = useHiddenLayersStore.getState();
    const result = await runLiveCommand(action, {
      number: message.value,
      countsTitleSlide: (song) => countsTitleSlide(setup, song),
      isMidi: true,
    });

    // MIDI has no command that shows layers again.
    if (result.kind === 'done' && SHOWS_SLIDE.has(action.kind))
      withStagedFrames(() => showClearedByMidi(screens));
    return result;
  } catch (error) {
    const details = { kind: action.kind, error: errorName(error) };
    logger.throttle('action', LOG_WINDOW_MS, 'warn', 'MIDI action failed', details);
    return { kind: 'nothingToDo', reason: 'presentFailed' };
  }
}

/** Turns what the ports say into live commands, which run one at a time in the order they came. */
export function createMidiInputHandler(echoes: EchoFilter, isStopped: () => boolean) {
  const controllers = new Map<string, { value: number; at: number }>();
  const inTurn = createTurns();

  /**
   * A pedal sends a run of values as it goes down. Only the one that passes the middle is the press. Some buttons send no
   * release, and each of their presses is the same value again.
   */
  function isPress({ type, channel, number, value }: MidiMessage, at: number): boolean {
    if (type !== 'cc') return true;

    const key = `${channel}:${number}`;
    const before = controllers.get(key);
    controllers.set(key, { value, at });
    if (value < CONTROLLER_ON) return false;

    const isRepeated = value === before?.value && at - before.at >= SAME_PRESS_MS;
    return !before || before.value < CONTROLLER_ON || isRepeated;
  }

  function enqueue(step: () => Promise<void>): void {
    inTurn(step).catch((error) => {
      logger.throttle('status', LOG_WINDOW_MS, 'warn', 'MIDI status could not be recorded', errorName(error));
    });
  }

  return {
    handle(portName: string, bytes: readonly number[], timestamp: number): void {
      const message = isStopped() ? null : readMidiMessage(bytes);
      if (!message || echoes.isOwnEcho(portName, bytes, timestamp) || !isPress(message, timestamp)) return;

      const { learning, learned } = useMidiRuntimeStore.getState();
      if (learning) captureLearned({ message, portName });

      const setup = useUnifiedStore.getState().settings.midi;
      const row = learning || learned ? null : (findRow(setup, message) ?? null);

      enqueue(async () => {
        if (isStopped()) return;

        const result = row && (await runAction(row.action, message, setup));
        if (!isStopped()) useMidiRuntimeStore.setState({ lastHeard: { message, portName, row, result } });
      });
    },
  };
}
