/*
 * Lays out the MIDI settings page and decides which helper is open on it. One hook supplies the
 * setup and its save function, and the sections share them, so an edit in one shows in the others.
 * The page itself keeps only the source picker's visibility and the open panel of the input list.
 */
import { isSetUp } from '@shared/midi/setup';
import { useState } from 'react';
import { SettingsSubPage } from '@/components/settings/SettingsSubPage';
import { SettingsCard } from '@/components/ui';
import { useMidiSetup } from '@/hooks/midi/useMidiSetup';
import type { AddRequest } from './inputs/MidiAddInputPanel';
import { type InputPanel, MidiInputList } from './inputs/MidiInputList';
import { MidiOldSetupSection } from './inputs/MidiOldSetupSection';
import { MidiSourcePicker } from './inputs/MidiSourcePicker';
import { LightingRuleList } from './lighting/LightingRuleList';
import { MidiConnectHelp } from './MidiConnectHelp';
import { MidiEnableSwitch } from './MidiEnableSwitch';
import { MidiMoreOptions } from './MidiMoreOptions';
import { MidiStatus } from './MidiStatus';
import { MIDI_TITLE, SAVE_REFUSED_TEXT } from './midiTexts';

export function MidiSettingsPage({ onBack }: { onBack(): void }) {
  // wasRefused is taken out because only the warning on this page uses it. The rest goes to the
  // sections as one bundle.
  const { wasRefused, ...editing } = useMidiSetup();
  // Read from the setup on the first render only. Finishing the setup later doesn't close the
  // picker by itself; its own callbacks do.
  const [showsPicker, setShowsPicker] = useState(!isSetUp(editing.setup));
  const [panel, setPanel] = useState<InputPanel | null>(null);

  // The fresh serial makes each request distinct, so asking for the same thing twice still gives a
  // new panel value.
  const add = (request: AddRequest) => setPanel({ kind: 'add', serial: crypto.randomUUID(), request });

  return (
    <SettingsSubPage title={MIDI_TITLE} backAnchor="settings.midi-back" onBack={onBack}>
      <SettingsCard>
        <MidiEnableSwitch {...editing} />
        <MidiStatus setup={editing.setup} onSetUp={(match) => add({ match })} />
      </SettingsCard>

      {wasRefused && (
        <p
          role="alert"
          className="sticky top-2 z-10 rounded-lg border border-warning bg-surface-2 px-4 py-2.5 text-control text-warning"
        >
          {SAVE_REFUSED_TEXT}
        </p>
      )}

      {showsPicker && (
        <MidiSourcePicker
          {...editing}
          onClose={() => setShowsPicker(false)}
          onOwnButtons={() => {
            // Closes the picker and opens the add panel in the same click, and React applies both
            // updates together. While the picker is open, the list gets no onChooseNotes, since
            // there is nothing left to open.
            setShowsPicker(false);
            add({ choice: 'next' });
          }}
        />
      )}
      <MidiInputList
        {...editing}
        panel={panel}
        onPanel={setPanel}
        onAdd={() => add({})}
        onChooseNotes={showsPicker ? undefined : () => setShowsPicker(true)}
      />
      <LightingRuleList {...editing} />

      <div className="flex flex-col gap-1.5">
        <MidiOldSetupSection {...editing} />
        <MidiConnectHelp setup={editing.setup} />
        <MidiMoreOptions {...editing} />
      </div>
    </SettingsSubPage>
  );
}
