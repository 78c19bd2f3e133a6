/*
 * Checks that picking 1 as the starting number saves it at once, with the rest of the setup
 * unchanged.
 */
import { DEFAULT_MIDI_SETUP, type MidiSetup } from '@shared/midi/setup';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { MidiSourcePicker } from './MidiSourcePicker';

it('lets a church whose notes begin at 1 say so', async () => {
  // The starting number is offered only while this preset is the checked one.
  const setup: MidiSetup = { ...DEFAULT_MIDI_SETUP, inputPreset: 'propresenter' };
  const save = vi.fn();
  render(<MidiSourcePicker setup={setup} save={save} onClose={() => {}} onOwnButtons={() => {}} />);

  await userEvent.click(screen.getByRole('button', { name: '1' }));
  // The number 1 is expected, not the button's text.
  expect(save).toHaveBeenCalledWith({ ...setup, startingNoteOffset: 1 });
});
