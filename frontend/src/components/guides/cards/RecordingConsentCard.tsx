/*
 * Asks whether the audio of a team may be kept. Keep and don't keep are saved for the team first,
 * and only a successful save is logged, reported and allowed to complete the guide. "Decide later"
 * saves no choice: it defers the question for this team and version and dismisses the card.
 */
import { AudioLines } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui';
import { logRecordingConsentChoice, saveTeamRecording } from '@/services/account/teamRecording';
import { guideController } from '@/services/guides/guideController';
import { deferRecordingQuestion } from '@/stores/guides/guideMarks';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import type { RecordingChoice } from '@/stores/settings/settings';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { CardBody } from './CardBody';

export function RecordingConsentCard({
  request: { teamId, version },
}: {
  request: GuideRequestOf<'recording-consent'>;
}) {
  const [isSaving, setSaving] = useState(false);

  // 'later' exists for telemetry alone; it is not a RecordingChoice and cannot reach
  // saveTeamRecording.
  const report = (choice: RecordingChoice | 'later') =>
    emitTelemetry({ kind: 'legal.recording_consent_answered', v: 1, props: { choice, version } });

  // All three buttons are disabled during the save, so a second answer cannot cross the first.
  // After a failed save they work again and the card stays open, with nothing logged or reported.
  // The log call is not awaited, so the card does not wait for it to close.
  async function choose(choice: RecordingChoice) {
    setSaving(true);
    const isSaved = await saveTeamRecording(
      teamId,
      choice,
      'Check your internet connection, then try again below.',
    );
    setSaving(false);
    if (!isSaved) return;

    void logRecordingConsentChoice(teamId, choice);
    report(choice);
    guideController.complete();
  }

  function decideLater() {
    deferRecordingQuestion(teamId, version);
    report('later');
    guideController.dismiss();
  }

  return (
    <CardBody
      icon={AudioLines}
      title="Help catch missed verses?"
      actions={
        <>
          <Button variant="ghost" disabled={isSaving} className="mr-auto -ml-3.5" onClick={decideLater}>
            Decide later
          </Button>
          <Button variant="secondary" disabled={isSaving} onClick={() => choose('dont_keep')}>
            Don’t save
          </Button>
          <Button disabled={isSaving} onClick={() => choose('keep')}>
            Save audio
          </Button>
        </>
      }
    >
      <p data-recording-question>
        When the mic is on, Orvane saves the audio and transcript so we can check verses we missed or got
        wrong for your church. It’s kept for as long as your account is active, and we’ll delete it sooner if
        you ask. Turn this off in Settings, or email us to delete it. Turning it off won’t remove audio
        already saved.
      </p>
    </CardBody>
  );
}
