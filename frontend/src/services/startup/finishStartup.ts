import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';

/**
 * Has the window shown, and only then reads the songs and decks. The service needs neither, and the main
 * process answers in turn, so thousands of songs asked for earlier would stand in its way.
 */
export function finishStartup(): void {
  window.appAPI.signalRendererReady();

  void SongLibraryClient.whenReady();
  void SlideLibraryClient.whenReady();
}
