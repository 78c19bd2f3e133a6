/*
 * Shows the MIDI state and the last message heard, both worded by midiStatusLine. For a message
 * that belongs to no row yet, it offers to set one up.
 */
import { matchOf } from '@shared/midi/messages';
import type { MidiMatch, MidiSetup } from '@shared/midi/setup';
import { Button } from '@/components/ui';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { midiStatusLine } from './midiTexts';

export function MidiStatus({ setup, onSetUp }: { setup: MidiSetup; onSetUp(match: MidiMatch): void }) {
  const runtime = useMidiRuntimeStore();
  const { lastHeard } = runtime;
  // Only good and text sit inside the status element. heard stays outside it, so incoming messages
  // aren't announced one after another.
  const { good, text, heard } = midiStatusLine(setup, runtime);

  // The button needs a heard text and a last message without a row. A click turns that message
  // into a match and passes it up, and the page opens its add panel with it.
  return (
    <div
      data-tour="settings.midi-status"
      className="flex min-h-12 items-center justify-between gap-3 px-4 py-1.5"
    >
      <p className="text-control text-secondary">
        <span role="status">
          <span className="font-medium text-success">{good}</span>
          {text}
        </span>{' '}
        {heard}
      </p>
      {heard && lastHeard && !lastHeard.row && (
        <Button
          size="sm"
          variant="text"
          className="shrink-0"
          onClick={() => onSetUp(matchOf(lastHeard.message))}
        >
          Set it up
        </Button>
      )}
    </div>
  );
}
