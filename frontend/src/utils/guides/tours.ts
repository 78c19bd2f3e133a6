type AnchorState = 'disabled' | 'on' | 'off' | 'expanded' | 'collapsed';

export interface TourStep {
  /** The `data-tour` of the control that the step points at. */
  anchor: string;
  /** Finds the control by its role and name where nothing carries the anchor. */
  fallback?: { role: string; name: string };
  title: string;
  body: string;
  /** The step in a word or two, for the card of a walk-through. */
  label?: string;
  /** The operator's click on the control leads on, in place of a button. */
  advanceOn?: 'click';
  waitForElementMs?: number;
  /** The step is passed over when this control is in this state already. */
  satisfiedWhen?: { anchor: string; state: AnchorState };
}

export interface TourDefinition {
  id: string;
  /** Of a walk-through. */
  title?: string;
  /** Without all of these, a walk-through does not begin, and says what to do first. */
  preconditions?: ReadonlyArray<{ label: string; check(): boolean; hint: string }>;
  /** Kept with the mark that the tour was taken. */
  version: number;
  steps: readonly TourStep[];
}

const FIRST_LAUNCH: TourDefinition = {
  id: 'first-launch',
  version: 1,
  steps: [
    {
      anchor: 'mediabrowser.tab-bible',
      fallback: { role: 'tab', name: 'Bible' },
      title: 'Find verses, songs, and slides here',
      body: 'Use these tabs to browse Scripture, your song library, slides, and media.',
    },
    {
      anchor: 'livepreview.hero',
      title: 'This is your live output',
      body: 'Whatever shows here is what your projector and stream are showing.',
    },
    {
      anchor: 'timeline.strip',
      title: 'Your timeline',
      body: 'Drag content here, then click slides to send them live. Use the spacebar or arrow keys to advance.',
    },
    {
      anchor: 'topbar.settings',
      fallback: { role: 'button', name: 'Settings' },
      title: 'Settings live up here',
      body: 'Set up your displays, mic, and theme from the gear icon.',
    },
  ],
};

const CREATE_FIRST_SLIDE: TourDefinition = {
  id: 'create-first-slide',
  version: 1,
  steps: [
    {
      anchor: 'mediabrowser.tab-bible',
      fallback: { role: 'tab', name: 'Bible' },
      title: 'Click the Bible tab',
      body: "We'll find a verse to put on screen.",
      satisfiedWhen: { anchor: 'mediabrowser.tab-bible', state: 'on' },
    },
    {
      anchor: 'mediabrowser.search-bible',
      title: 'Search a verse',
      body: 'Type something like "John 3:16", or any word.',
      waitForElementMs: 8000,
    },
    {
      anchor: 'timeline.strip',
      title: 'Drag it onto the timeline',
      body: 'Verses you drop here become slides. Click a slide to send it live.',
    },
  ],
};

const SETUP_DISPLAYS: TourDefinition = {
  id: 'setup-displays',
  title: 'Set up your displays',
  version: 1,
  steps: [
    {
      anchor: 'topbar.settings',
      fallback: { role: 'button', name: 'Settings' },
      title: 'Open Settings',
      label: 'Settings',
      body: 'Your projector setup lives here.',
      advanceOn: 'click',
      satisfiedWhen: { anchor: 'topbar.settings', state: 'expanded' },
    },
    {
      anchor: 'settings.tab-displays',
      fallback: { role: 'tab', name: 'Displays' },
      title: 'Go to Displays',
      label: 'Displays',
      body: "We'll find your connected screens.",
      advanceOn: 'click',
      waitForElementMs: 8000,
    },
    {
      anchor: 'settings.displays-rescan',
      title: 'Scan for screens',
      label: 'Scan for screens',
      body: "If your projector isn't here, plug it in and click Scan.",
    },
    {
      anchor: 'settings.displays-roles',
      title: 'Pick what each screen shows',
      label: 'Screen roles',
      body: 'Choose Audience screen for your projector, Livestream for a stream feed, or Stage display for the speaker.',
    },
  ],
};

export const BUILT_IN_TOURS = {
  'first-launch': FIRST_LAUNCH,
  'create-first-slide': CREATE_FIRST_SLIDE,
  'setup-displays': SETUP_DISPLAYS,
};

export type TourId = keyof typeof BUILT_IN_TOURS;
