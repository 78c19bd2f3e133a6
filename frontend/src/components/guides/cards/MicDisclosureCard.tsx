/*
 * Tells the operator where the microphone's sound goes and asks for agreement. Accepting records
 * the disclosed version and completes the guide, while "Not now" dismisses it and records no
 * acceptance.
 */
import { Mic } from 'lucide-react';
import { Button } from '@/components/ui';
import { guideController } from '@/services/guides/guideController';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { CardBody } from './CardBody';

export function MicDisclosureCard({ request: { version } }: { request: GuideRequestOf<'mic-disclosure'> }) {
  // The acceptance is stored before the guide completes, so whatever reacts to the completion
  // already finds it in the settings. The version is the one in the request, so the record matches
  // the disclosure that was asked for.
  function accept() {
    useUnifiedStore.getState().settings.acceptMicDisclosure(version);
    guideController.complete();
  }

  return (
    <CardBody
      icon={Mic}
      title="Before AutoPilot listens"
      actions={
        <>
          <Button variant="ghost" onClick={guideController.dismiss}>
            Not now
          </Button>
          <Button onClick={accept}>Turn on the microphone</Button>
        </>
      }
    >
      <p>
        While AutoPilot is on, the sound of your microphone goes to our speech service over the internet. That
        is how it finds the verses and songs of your service.
      </p>
      <p>
        Let the people near the microphone know. You can see when AutoPilot is listening, and turn it off at
        any time.
      </p>
    </CardBody>
  );
}
