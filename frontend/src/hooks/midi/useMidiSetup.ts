/*
 * Hands out the stored MIDI setup with a way to replace it. The store decides whether to take a
 * new one, and its answer goes both to the caller and into the refusal flag.
 */
import type { MidiSetup } from '@shared/midi/setup';
import { useState } from 'react';
import { useUnifiedStore } from '@/stores/unifiedStore';

export interface MidiEditing {
  setup: MidiSetup;
  /** Answers whether the setup was taken. A panel closes only then. */
  save(setup: MidiSetup): boolean;
}

export function useMidiSetup(): MidiEditing & { wasRefused: boolean } {
  const setup = useUnifiedStore((state) => state.settings.midi);
  const [wasRefused, setRefused] = useState(false);

  function save(next: MidiSetup): boolean {
    const isTaken = useUnifiedStore.getState().settings.setMidiSetup(next);
    // A later setup that is taken clears the flag again.
    setRefused(!isTaken);
    return isTaken;
  }

  return { setup, save, wasRefused };
}
