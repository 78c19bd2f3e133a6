/*
 * Holds the two choices about data leaving the computer: usage reports and saved service audio.
 * The first is a setting in the unified store and flips at once. The second belongs to the team
 * and is saved through a service, so its row shows the new choice early and takes it back if the
 * save does not succeed.
 */
import { useState } from 'react';
import { WebPageLink } from '@/components/account/WebPageLink';
import { SettingsRow, SettingsSection, ToggleSwitch } from '@/components/ui';
import { useTeamPermission } from '@/hooks/account/useTeamPermission';
import { saveTeamRecording } from '@/services/account/teamRecording';
import { useAccountStore } from '@/stores/account/accountStore';
import type { Team } from '@/stores/account/teamDocuments';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { RECORDING_ROLE_TEXT, TELEMETRY_CONSENT_TEXTS } from '@/utils/guides/consentTexts';
import { areUsageReportsOn } from '@/utils/telemetry/areUsageReportsOn';

const RECORDING_LABEL = 'Help catch missed verses';

/** What leaves this computer to make the program better. Each is the operator's or the church's choice. */
export function PrivacySection() {
  // The team's id is also the key of the recording row. Switching teams therefore mounts a new
  // row, and a half-finished change for one team is not shown for another.
  const team = useAccountStore((state) => state.currentTeam);
  // With neither row to show, the section would be a title over nothing.
  if (!areUsageReportsOn() && !team) return null;

  return (
    <SettingsSection title="Privacy">
      {areUsageReportsOn() && <UsageDataRow />}
      {team && <RecordingRow key={team.id} team={team} />}
    </SettingsSection>
  );
}

function UsageDataRow() {
  const { state, decidedAt } = useUnifiedStore(({ settings }) => settings.telemetryConsent);
  const setConsent = useUnifiedStore(({ settings }) => settings.setTelemetryConsent);
  const { label, purpose, collected, neverCollected, notes } = TELEMETRY_CONSENT_TEXTS;
  // Any state other than 'opted-in' shows as off, including one where no choice was made yet, and
  // the next click then opts in.
  const isOn = state === 'opted-in';

  // The parts are joined with single spaces, so each note has to be a full sentence with its own
  // full stop. The array is new on each render, so the push below leaves the shared texts alone.
  const sentences = [
    `Helps us ${purpose}.`,
    `Sends ${collected}.`,
    ...notes,
    `We never send ${neverCollected}.`,
    'Turn this off any time and we stop collecting it.',
  ];
  if (decidedAt !== null) {
    const date = new Date(decidedAt).toLocaleDateString(undefined, { dateStyle: 'medium' });
    sentences.push(`Last changed ${date}.`);
  }

  return (
    <SettingsRow
      label={label}
      description={sentences.join(' ')}
      control={
        <ToggleSwitch
          checked={isOn}
          label={label}
          dataTour="settings.telemetry-toggle"
          onChange={() => setConsent(isOn ? 'opted-out' : 'opted-in')}
        />
      }
    />
  );
}

function RecordingRow({ team: { id, recording } }: { team: Team }) {
  const mayManage = useTeamPermission('team.recording');
  const [isSaving, setSaving] = useState(false);
  // `keep` is what the switch shows and `told` is the last value the team document gave. After a
  // click they may be true and false: the document still says false, equal to `told`, so the early
  // choice stands. When the document turns true it differs from `told`, and both are set to true.
  // Setting state during render is fine here because the next pass finds them equal and stops.
  const [shown, setShown] = useState({ keep: recording.keep, told: recording.keep });
  // Another computer of the church has changed it.
  if (shown.told !== recording.keep) setShown({ keep: recording.keep, told: recording.keep });

  async function change(keep: boolean) {
    // Updates from the latest state, because `told` may have changed while the save was under way.
    const show = (keep: boolean) => setShown((now) => ({ ...now, keep }));
    show(keep);
    setSaving(true);
    const choice = keep ? 'keep' : 'dont_keep';
    // A save that did not succeed comes back as a falsy result, and the switch returns to the
    // opposite of what was asked.
    if (!(await saveTeamRecording(id, choice, 'Check your internet connection and try again.'))) show(!keep);
    setSaving(false);
  }

  return (
    <SettingsRow
      label={RECORDING_LABEL}
      description="Saves the audio and transcript from your services so we can check verses we missed or got wrong. This is for your whole church. Turning it off stops new audio from being kept; audio already saved stays until you ask us to delete it."
      control={
        <ToggleSwitch
          checked={shown.keep}
          label={RECORDING_LABEL}
          dataTour="settings.recording-toggle"
          disabled={!mayManage || isSaving}
          onChange={change}
        />
      }
    >
      {!mayManage && <p className="text-caption text-tertiary">{RECORDING_ROLE_TEXT}</p>}
      <WebPageLink
        route="/support"
        data-tour="settings.recording-delete-request"
        className="-mx-2.5 -mt-1.5 self-start"
      >
        Ask us to delete saved audio
      </WebPageLink>
    </SettingsRow>
  );
}
