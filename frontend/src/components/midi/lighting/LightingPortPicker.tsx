/*
 * Shows which port the lighting notes go to and lets the user pick another from the connected
 * outputs. The choice is saved in the setup by name, while the list of ports comes from the
 * runtime store. The two can differ: a saved port that is unplugged stays picked and is marked as
 * not connected, until another is chosen.
 */
import { MIDI_OWN_PORT_NAME } from '@shared/midi/ownPort';
import { Button, OptionMenu } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { connectedNames, useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { optionsOf } from '../parts/options';

/**
 * A single disabled entry, so the menu says why it is empty and there is nothing to choose.
 */
const NO_PORTS = [{ value: '', label: 'No MIDI ports found', disabled: true }];

export function LightingPortPicker({ setup, save }: MidiEditing) {
  const names = connectedNames(useMidiRuntimeStore((state) => state.outputs));
  const hasOwnPort = useMidiRuntimeStore((state) => state.ownPort === 'open');
  const picked = setup.devices.outputPortName ?? '';

  // Only the label gets the addition. The option's value, and so what is saved, stays the plain
  // port name.
  const labelOf = (name: string) =>
    hasOwnPort && name === MIDI_OWN_PORT_NAME ? `${name} (for apps on this Mac)` : name;

  return (
    <div className="-mb-1.5 flex items-center gap-1 text-caption text-tertiary">
      {picked
        ? `Sends to ${picked}${names.includes(picked) ? '' : ' (not connected)'}`
        : 'No lighting port picked'}
      <OptionMenu
        ariaLabel="Lighting port"
        value={picked}
        options={names.length > 0 ? optionsOf(names, labelOf) : NO_PORTS}
        onChange={(outputPortName) => save({ ...setup, devices: { ...setup.devices, outputPortName } })}
        trigger={({ isOpen, triggerRef, toggle }) => (
          <Button
            ref={triggerRef}
            size="sm"
            variant="text"
            aria-haspopup="menu"
            aria-expanded={isOpen}
            aria-label={`${picked ? 'Change the' : 'Pick a'} port for lighting notes`}
            data-tour="settings.midi-output-port"
            onClick={toggle}
          >
            {picked ? 'Change' : 'Pick a port'}
          </Button>
        )}
      />
    </div>
  );
}
