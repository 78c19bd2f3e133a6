/*
 * Shows how to connect another app over MIDI, and copies the note list for the current setup to
 * the clipboard. The result of the copying appears beside the button in a status element, so
 * screen readers announce it too.
 */
import type { MidiSetup } from '@shared/midi/setup';
import { useState } from 'react';
import { Button, CollapsibleSection, SettingsCard } from '@/components/ui';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { createRendererLogger } from '@/utils/logger';
import { APP_TIPS, CLOSING_SENTENCE, noteListText, platformHint } from './connectHelpTexts';

const logger = createRendererLogger('MidiSettings');

export function MidiConnectHelp({ setup }: { setup: MidiSetup }) {
  // platformHint works as a selector on the runtime store, so the hint follows that state. When it
  // gives null or undefined, a general sentence takes its place.
  const hint = useMidiRuntimeStore(platformHint);
  // Stays until the next click on the button, as nothing clears it after a while.
  const [outcome, setOutcome] = useState('');

  async function copyNotes() {
    try {
      // Waits for the write, so success is reported only once the text is on the clipboard. A
      // missing clipboard object throws here as well and ends in the same message as a refused
      // write.
      await navigator.clipboard.writeText(noteListText(setup));
      setOutcome('Copied.');
    } catch {
      logger.once('clipboard', 'warn', 'Clipboard write unavailable');
      setOutcome("Couldn't copy.");
    }
  }

  return (
    <CollapsibleSection
      id="midi-help-body"
      title="Connecting another app on this computer"
      variant="line"
      data-tour="settings.midi-help"
    >
      <SettingsCard className="my-2 flex flex-col gap-2 divide-y-0 px-4 py-3 text-control text-secondary">
        <p>{hint ?? 'Pick the same MIDI port in both apps.'}</p>
        {APP_TIPS.map(({ app, tip }) => (
          <p key={app}>
            <span className="font-medium text-primary">{app}</span> {tip}
          </p>
        ))}
        <p>{CLOSING_SENTENCE}</p>

        <div className="mt-1 flex items-center gap-3">
          <Button size="sm" variant="secondary" data-tour="settings.midi-copy-notes" onClick={copyNotes}>
            Copy note list
          </Button>
          <span role="status" className="text-caption">
            {outcome}
          </span>
        </div>
      </SettingsCard>
    </CollapsibleSection>
  );
}
