/*
 * Lists what a version brings, with the title, the bullets and an optional tour taken from the
 * request. The changelog link appears only when a website address is configured, and "Show me"
 * only when there is a tour.
 */
import { Sparkles } from 'lucide-react';
import { WebPageLink } from '@/components/account/WebPageLink';
import { Button } from '@/components/ui';
import { guideController } from '@/services/guides/guideController';
import type { GuideRequestOf } from '@/stores/guides/guideRequests';
import { CardBody } from './CardBody';

export function WhatsNewCard({
  request: { version, title, bullets, tourId },
}: {
  request: GuideRequestOf<'whats-new'>;
}) {
  // The card is completed before the tour starts, so seeing the tour also counts as having read
  // the news. The check on tourId narrows its type, as the button is drawn only when it is set.
  function showMe() {
    guideController.complete();
    if (tourId) guideController.startTour(tourId, { force: true });
  }

  return (
    <CardBody
      icon={Sparkles}
      title={title}
      subtitle={`Version ${version}`}
      actions={
        <>
          {window.appAPI.cloudSettings?.websiteUrl && (
            <WebPageLink route="/changelog" size="md" className="mr-auto -ml-2.5">
              See everything new
            </WebPageLink>
          )}
          {tourId && (
            <Button variant="secondary" onClick={showMe}>
              Show me
            </Button>
          )}
          <Button onClick={guideController.complete}>Got it</Button>
        </>
      }
    >
      <ul className="flex list-disc flex-col gap-1.5 pl-5">
        {bullets.map((bullet) => (
          <li key={bullet}>{bullet}</li>
        ))}
      </ul>
    </CardBody>
  );
}
