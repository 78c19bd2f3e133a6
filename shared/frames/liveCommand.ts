import type { LayerType } from './layerType';
import type { OutputRole } from './outputRole';

export type NavigationDirection = 'first' | 'last' | 'next' | 'previous';

/** An instruction to the show that does not come from a click on a slide: MIDI, the control link, a key. */
export type LiveCommand =
  | { kind: 'navigate'; direction: NavigationDirection }
  | { kind: 'navigateItem'; direction: 'next' | 'previous' }
  | { kind: 'goToItem'; present?: boolean }
  | { kind: 'goToSlide' }
  | { kind: 'jumpToSection'; section: string }
  /** Without a screen, on every screen. */
  | { kind: 'clearLayer' | 'showLayer'; layer: LayerType; screen?: OutputRole }
  | { kind: 'clearText' | 'clearAll' | 'showAll' };

export type NothingToDoReason =
  'noCurrentItem' | 'itemOutOfRange' | 'slideOutOfRange' | 'sectionNotFound' | 'presentFailed';

export type LiveCommandResult = { kind: 'done' } | { kind: 'nothingToDo'; reason: NothingToDoReason };
