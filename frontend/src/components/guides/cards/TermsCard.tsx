/*
 * Presents the terms and the privacy policy, with links to both, and offers agreement as its one
 * action. Agreeing stores the acceptance, reports it and completes the guide, in that order.
 */
import { ScrollText } from 'lucide-react';
import { WebPageLink } from '@/components/account/WebPageLink';
import { Button } from '@/components/ui';
import { guideController } from '@/services/guides/guideController';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { CardBody } from './CardBody';

export function TermsCard({ request: { tosVersion, appVersion } }: { request: GuideRequestOf<'legal'> }) {
  // The settings keep the version of the terms along with that of the app, while the event carries
  // only the terms version. Both come from the request, so the record names the terms this card
  // was opened for.
  function agree() {
    useUnifiedStore.getState().settings.acceptTerms(tosVersion, appVersion);
    emitTelemetry({ kind: 'legal.tos_accepted', v: 1, props: { tosVersion } });
    guideController.complete();
  }

  return (
    <CardBody
      icon={ScrollText}
      title="A quick note before you start"
      actions={
        <Button data-tour="legal.agree" onClick={agree}>
          Agree and continue
        </Button>
      }
    >
      <p>
        By using Orvane you agree to our Terms of Service and Privacy Policy. Give them a read any time. They
        open in your web browser.
      </p>
      <div className="-ml-2.5 flex flex-wrap gap-1">
        <WebPageLink route="/terms" data-tour="legal.terms-link">
          Terms of Service
        </WebPageLink>
        <WebPageLink route="/privacy" data-tour="legal.privacy-link">
          Privacy Policy
        </WebPageLink>
      </div>
    </CardBody>
  );
}
