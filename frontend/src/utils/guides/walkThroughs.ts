/*
 * Holds the walk-throughs as plain data, looked up by id. Nothing here runs a tour: whoever reads
 * a definition calls its preconditions first and then follows the steps in order. The library
 * tours share two builders, one for the check that the panel is there and one for the opening step
 * on a tab, and both must name the same anchor.
 */
import type { TourDefinition, TourStep } from './tours';
import { BUILT_IN_TOURS } from './tours';

const libraryIsOpen = (anchor: string) => [
  {
    label: 'Media Browser is open',
    // Queries the page at each call, not when the table is built, so the answer follows the panel
    // as it comes and goes. Being in the document is enough; visibility isn't tested.
    check: () => document.querySelector(`[data-tour="${anchor}"]`) !== null,
    hint: 'Open the Media Browser panel (left sidebar, music-note icon).',
  },
];

function tabStep(tab: 'Songs' | 'Bible'): TourStep {
  // "Songs" gives `mediabrowser.tab-songs`, the very string the tours pass to their precondition.
  // Changing the pattern here means changing it there and in the markup.
  const anchor = `mediabrowser.tab-${tab.toLowerCase()}`;
  return {
    anchor,
    title: `${tab} tab`,
    body: `Click here to open ${tab}.`,
    label: tab,
    advanceOn: 'click',
    // A click on the tab that is open folds the panel away.
    satisfiedWhen: { anchor, state: 'on' },
  };
}

/** What the assistant can lead the operator through, by the names it knows. */
export const WALK_THROUGH_TOURS: Record<string, TourDefinition> = {
  'setup-displays': BUILT_IN_TOURS['setup-displays'],
  'search-song': {
    id: 'search-song',
    title: 'Find a song',
    version: 1,
    preconditions: libraryIsOpen('mediabrowser.tab-songs'),
    steps: [
      tabStep('Songs'),
      {
        anchor: 'mediabrowser.search-songs',
        title: 'Search',
        body: 'Type the song name here to find it.',
        label: 'Search',
      },
    ],
  },
  'search-verse': {
    id: 'search-verse',
    title: 'Find a verse',
    version: 1,
    preconditions: libraryIsOpen('mediabrowser.tab-bible'),
    steps: [
      tabStep('Bible'),
      {
        anchor: 'mediabrowser.search-bible',
        title: 'Search',
        body: "Type a reference like 'John 3:16' to find a verse.",
        label: 'Search',
      },
    ],
  },
  'add-song-to-service': {
    id: 'add-song-to-service',
    title: 'Add a song to your service',
    version: 1,
    preconditions: libraryIsOpen('mediabrowser.tab-songs'),
    steps: [
      tabStep('Songs'),
      {
        anchor: 'mediabrowser.search-songs',
        title: 'Find the song',
        body: 'Type the song name here.',
        label: 'Search',
      },
      {
        anchor: 'mediabrowser.songs-list',
        title: 'Add it',
        body: 'Point at the song, then click the + Add button on it. It goes to the end of your service.',
        label: 'Add',
      },
    ],
  },
};
