/*
 * A remove button that asks before it acts. The first press swaps it for a question, and only the
 * second Remove calls the parent; Keep goes back to the button.
 */
import { useState } from 'react';
import { Button } from '@/components/ui';

export function SongMidiRemoveButton({ onRemove }: { onRemove(): void }) {
  // 'kept' looks the same as 'untouched' but takes the focus, which would otherwise be lost when
  // the Keep button disappears. On first opening the button must not take it.
  const [phase, setPhase] = useState<'untouched' | 'asking' | 'kept'>('untouched');

  if (phase !== 'asking') {
    return (
      <Button
        size="sm"
        variant="ghost"
        className="mr-auto -ml-2.5"
        data-tour="timeline.song-midi-remove"
        autoFocus={phase === 'kept'}
        onClick={() => setPhase('asking')}
      >
        Remove MIDI settings for this song
      </Button>
    );
  }

  return (
    <div className="flex w-full items-center gap-2 border-b pb-3">
      <p className="flex-1 text-control">Remove this song's MIDI settings? It will use your main ones.</p>
      <Button size="sm" variant="danger" onClick={onRemove}>
        Remove
      </Button>
      <Button size="sm" variant="secondary" autoFocus onClick={() => setPhase('kept')}>
        Keep
      </Button>
    </div>
  );
}
