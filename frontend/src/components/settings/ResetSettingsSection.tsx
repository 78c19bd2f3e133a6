/*
 * Restores default settings after a confirmation shown inside the row. A single phase value
 * decides whether the button, the question or the success note is visible. The store does the
 * reset itself; the account store is read just to word the warning that other computers are
 * affected too.
 */
import { useEffect, useState } from 'react';
import { Button, SettingsRow, SettingsSection } from '@/components/ui';
import { useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * How long the success note stays: 4000 milliseconds, or four seconds.
 */
const NOTE_SHOWN_MS = 4000;

/** All but the first belong to the seat, where there is one. */
const RESET_SETTINGS_LIST = [
  'Layout, scroll wheel and scrollbar colors',
  'Preview labels',
  'Livestream background',
  'Stage display text size',
  'Your choice for 60 fps videos',
];

export function ResetSettingsSection() {
  const resetSettingsToDefaults = useUnifiedStore((state) => state.settings.resetSettingsToDefaults);
  // The remembered seat id decides whether the warning appears, while the name comes from the
  // selected seat. The id can be there without a name, and the sentence then ends in "this one".
  const hasSeat = useAccountStore(({ lastSeatId }) => lastSeatId !== null);
  const seatName = useAccountStore(({ selectedSeat }) => selectedSeat?.name);
  // Runs from 'untouched' to 'asking', then to 'restored' and 'closed', or straight to 'closed' on
  // Cancel. Nothing returns to 'untouched': it marks that the button should not grab the focus
  // when the tab first opens. After a question the button mounts again and does take it.
  const [phase, setPhase] = useState<'untouched' | 'asking' | 'restored' | 'closed'>('untouched');

  useEffect(() => {
    if (phase !== 'restored') return;

    const timer = setTimeout(() => setPhase('closed'), NOTE_SHOWN_MS);
    // Pressing the button again within the four seconds moves the phase to 'asking'. Without this
    // cleanup the old timer would then close the question under the user.
    return () => clearTimeout(timer);
  }, [phase]);

  function restore() {
    resetSettingsToDefaults();
    setPhase('restored');
  }

  // The status element stays mounted in every phase and just its text changes, since screen
  // readers announce changes in a live region more reliably than a region that appears already
  // filled.
  const control = (
    <>
      <span role="status" className="text-caption text-success">
        {phase === 'restored' && 'Defaults restored.'}
      </span>
      {phase !== 'asking' && (
        <Button
          size="sm"
          variant="secondary"
          autoFocus={phase !== 'untouched'}
          data-tour="settings.reset-defaults"
          onClick={() => setPhase('asking')}
        >
          Restore defaults
        </Button>
      )}
    </>
  );

  return (
    <SettingsSection title="Reset">
      <SettingsRow
        label="Restore default settings"
        description="Your theme, microphone, connected screens, MIDI setup, and account are not changed."
        control={control}
      >
        {phase === 'asking' && (
          <div className="animate-fade-in rounded-md border bg-surface-1 p-3 text-control">
            <p className="font-medium">These go back to their defaults:</p>
            <ul className="mt-1.5 list-disc space-y-0.5 pl-4 text-secondary marker:text-tertiary">
              {RESET_SETTINGS_LIST.map((line) => (
                <li key={line}>{line}</li>
              ))}
            </ul>
            {hasSeat && (
              <p className="mt-1.5 text-secondary">
                All but the first also change on any other computer that is used as{' '}
                {seatName ? `“${seatName}”` : 'this one'}.
              </p>
            )}
            <div className="mt-3 flex gap-2">
              <Button size="sm" variant="danger" onClick={restore}>
                Restore defaults
              </Button>
              <Button size="sm" variant="ghost" autoFocus onClick={() => setPhase('closed')}>
                Cancel
              </Button>
            </div>
          </div>
        )}
      </SettingsRow>
    </SettingsSection>
  );
}
