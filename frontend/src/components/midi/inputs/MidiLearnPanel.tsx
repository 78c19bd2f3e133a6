/*
 * Waits for a message from a MIDI device and offers it as the note for a button. The runtime store
 * holds the learning state: the panel starts learning when it mounts, shows the waiting line until
 * a message arrives, then asks for confirmation. A note that is already in use brings a warning
 * with the choice to listen again or use it anyway. Closing the panel cancels learning, so no
 * message is captured for a panel that has gone.
 */
import { conflictText, describeMessage } from '@shared/midi/labels';
import { matchOf } from '@shared/midi/messages';
import { findConflict } from '@shared/midi/noteMap';
import { useEffect, useState } from 'react';
import { isNavigationKey } from '@/services/commands/keyTable';
import { cancelLearning, startLearning, useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { isEditableTarget } from '@/utils/keyboard';
import { PanelActions, Warning } from '../parts/EditPanel';
import type { NoteSourceProps } from './MidiNoteEditor';

export function MidiLearnPanel({ setup, changedRow, aside, onSave, onCancel }: NoteSourceProps) {
  const learned = useMidiRuntimeStore((state) => state.learned);
  // True only when the store is neither listening nor holding a message, so a message waiting to
  // be confirmed isn't dropped by a restart.
  const isIdle = useMidiRuntimeStore((state) => !state.learning && !state.learned);

  // A connection that stops forgets that it was learning, and so does another panel as it closes.
  useEffect(() => {
    if (isIdle) startLearning('computer');
  }, [isIdle]);
  // Starts once on mount whatever the store holds, since the effect above acts only when it is
  // idle. A message left from earlier would otherwise pass for this button's.
  useEffect(() => {
    startLearning('computer');
    return cancelLearning;
  }, []);

  if (!learned) {
    return (
      <>
        <WaitingLine />
        <PanelActions aside={aside} onCancel={onCancel} />
      </>
    );
  }

  const { message, portName } = learned;
  const match = matchOf(message);
  // A conflict only warns. Both branches save the same match through the same handler.
  const conflict = findConflict(setup, match, changedRow);
  const onClick = () => onSave(match, portName);

  return conflict ? (
    <>
      <Warning>{conflictText(match, conflict)}</Warning>
      <PanelActions
        aside={aside}
        cancelLabel="Pick another"
        onCancel={() => startLearning('computer')}
        confirm={{ children: 'Use anyway', variant: 'secondary', onClick }}
      />
    </>
  ) : (
    <>
      <p role="status">{`${portName ? `Heard from ${portName}` : 'Heard'}: ${describeMessage(message)}.`}</p>
      <PanelActions aside={aside} onCancel={onCancel} confirm={{ children: 'Save', onClick }} />
    </>
  );
}

/** Many foot pedals are keyboards. Without a word about it, their owner would wait here for ever. */
function WaitingLine() {
  // 'starting' counts as running, so the user isn't told that MIDI is off while it is still coming
  // up.
  const isRunning = useMidiRuntimeStore(({ access }) => access === 'ready' || access === 'starting');
  const [heardKey, setHeardKey] = useState(false);

  useEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      const { target } = event;
      // A key pressed on a button or link may be meant for that control, so it doesn't count as a
      // pedal. The instanceof check is needed because an event target can also be the window,
      // which has no closest method.
      const isOnButton = target instanceof Element && target.closest('button, a, [role="button"]');
      if (isNavigationKey(event) && !isOnButton && !isEditableTarget(target)) setHeardKey(true);
    }

    // Listening in the capture phase sees the key before handlers deeper in the page can stop it.
    // The removal has to pass the same true, or the listener would stay.
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, []);

  const prompt = heardKey
    ? "That's a keyboard key. It already moves the slides, no setup needed."
    : 'Press a button on your device…';

  // The negative tabIndex lets a script focus the paragraph while keeping it out of the Tab order.
  // The ref is a module-level function, so React doesn't call it again on each render and pull the
  // focus back.
  return (
    <p ref={takeFocus} tabIndex={-1} role="status" className="text-secondary outline-none">
      {isRunning ? prompt : "MIDI isn't running, so there's nothing to learn from."}
    </p>
  );
}

/** Left on the Learn button, the focus would swallow such a pedal's key. */
function takeFocus(line: HTMLElement | null): void {
  // React passes null when the line unmounts, hence the optional call.
  line?.focus();
}
