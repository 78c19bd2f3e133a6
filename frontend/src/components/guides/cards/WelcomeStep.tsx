/*
 * Ends the welcome in one of two ways, depending on whether other presentation programs were
 * found. With a name in apps it offers to import songs from there, and with null it offers a tour.
 * Each of the buttons completes the guide, so declining counts as done too.
 */
import { HandHeart, Import } from 'lucide-react';
import { Button } from '@/components/ui';
import { guideController } from '@/services/guides/guideController';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { CardBody } from './CardBody';

/**
 * The welcome is complete once the import window is asked for, whether or not anything is imported
 * in it.
 */
function importSongs() {
  useUnifiedStore.getState().modals.setShowSmartImportModal(true);
  guideController.complete();
}

/**
 * Starts the tour by its id and completes the welcome in the same click, so the operator has no
 * card left to close.
 */
function showAround() {
  guideController.startTour('first-launch', { force: true });
  guideController.complete();
}

/** The end of the welcome: songs to bring along from another program, or else a look around. */
export function WelcomeStep({ apps }: { apps: string | null }) {
  // True as soon as one display is not the primary one. It follows the store, so the sentence
  // about plugging in a projector goes away when a second screen is connected while the card is
  // open.
  const hasOtherScreen = useDisplaysStore(({ displays }) => displays.some(({ isPrimary }) => !isPrimary));

  return (
    <CardBody
      icon={apps ? Import : HandHeart}
      title={apps ? 'Bring your songs over' : 'Welcome to Orvane'}
      actions={
        apps ? (
          <>
            <Button variant="ghost" data-tour="welcome.not-now" onClick={guideController.complete}>
              Not now
            </Button>
            <Button data-tour="welcome.import-songs" onClick={importSongs}>
              Import my songs
            </Button>
          </>
        ) : (
          <>
            <Button variant="ghost" data-tour="welcome.maybe-later" onClick={guideController.complete}>
              Maybe later
            </Button>
            <Button data-tour="welcome.show-me-around" onClick={showAround}>
              Show me around
            </Button>
          </>
        )
      }
    >
      <p>
        {apps
          ? `We found ${apps} on this computer. Want to bring your songs and slides over?`
          : 'Verses, songs, and slides. Everything you need for Sunday.'}
      </p>
      {!hasOtherScreen && <p>When you plug in a projector at church, we’ll help you set it up.</p>}
    </CardBody>
  );
}
