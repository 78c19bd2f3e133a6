/*
 * Holds the MIDI connection in one module variable that follows the stored setting. Test notes and
 * system wake-ups go to whichever connection is current, and a test note answers false while there
 * is none.
 */
import type { LightingNote } from '@shared/midi/setup';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { MidiConnection } from './MidiConnection';

let connection: MidiConnection | null = null;

function setConnected(isOn: boolean): void {
  // The old connection is stopped before the variable is overwritten, since afterwards nothing
  // here could reach it.
  connection?.stop();
  connection = isOn ? new MidiConnection(window.appAPI.midi) : null;
  connection?.start();
}

/** Keeps one connection for as long as "Use MIDI" is on. Until then no device is touched. */
export function keepMidiConnected(): () => void {
  const stopWaking = window.appAPI.midi.onSystemWake(() => connection?.refreshAfterWake());
  const stopFollowing = useUnifiedStore.subscribe((state) => state.settings.midi.enabled, setConnected, {
    fireImmediately: true,
  });

  return () => {
    stopFollowing();
    stopWaking();
    setConnected(false);
  };
}

export function sendTestNote(note: LightingNote): boolean {
  return connection?.sendLightingNote(note) ?? false;
}
