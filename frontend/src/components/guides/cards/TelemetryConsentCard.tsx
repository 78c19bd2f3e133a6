/*
 * Asks for consent to telemetry, with a checkbox that only takes effect through "Save
 * preferences". Both buttons lead to the same function, which stores the answer in the settings
 * and completes the guide. The wording about what is collected comes from a shared set of texts.
 */
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import { ChartNoAxesColumn } from 'lucide-react';
import { useState } from 'react';
import { Button, Checkbox } from '@/components/ui';
import { guideController } from '@/services/guides/guideController';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { TELEMETRY_CONSENT_TEXTS } from '@/utils/guides/consentTexts';
import { CardBody } from './CardBody';

const { purpose, collected, neverCollected, notes, label } = TELEMETRY_CONSENT_TEXTS;

export function TelemetryConsentCard() {
  // Starts unticked, so consent takes a deliberate tick: saving straight away stores 'opted-out'.
  const [isAgreed, setAgreed] = useState(false);

  // A refusal is stored as an answer too and completes the guide just as a yes does. "No thanks"
  // gives 'opted-out' even when the box is ticked, as it does not look at isAgreed.
  function answer(consent: TelemetryConsent) {
    useUnifiedStore.getState().settings.setTelemetryConsent(consent);
    guideController.complete();
  }

  return (
    <CardBody
      icon={ChartNoAxesColumn}
      title="Help us make Orvane better"
      actions={
        <>
          <Button variant="ghost" onClick={() => answer('opted-out')}>
            No thanks
          </Button>
          <Button
            variant={isAgreed ? 'primary' : 'secondary'}
            onClick={() => answer(isAgreed ? 'opted-in' : 'opted-out')}
          >
            Save preferences
          </Button>
        </>
      }
    >
      <p>You can let us see how the app is used, so we can {purpose}.</p>
      <dl className="flex flex-col gap-2 rounded-md border bg-surface-2 p-3 text-control">
        <div>
          <dt className="inline font-medium text-primary">What we see:</dt>{' '}
          <dd className="inline">{collected}.</dd>
        </div>
        <div>
          <dt className="inline font-medium text-primary">What we never see:</dt>{' '}
          <dd className="inline">{neverCollected}.</dd>
        </div>
      </dl>
      <p>{[...notes, 'You can change this any time in Settings.'].join(' ')}</p>
      <Checkbox checked={isAgreed} onChange={setAgreed} label={label} className="text-primary" />
    </CardBody>
  );
}
