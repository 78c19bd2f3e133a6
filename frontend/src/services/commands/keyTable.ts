import type { NavigationDirection } from '@shared/frames/liveCommand';
import { type KeyboardUse, keyNameOf } from '@/utils/keyboard';
import { isCommandKeyHeld, isMacPlatform } from '@/utils/platform';

/** What a key asks of the place that was last touched. */
export type PlaceCommand =
  'deselect' | 'remove' | 'selectAll' | 'duplicate' | 'group' | 'ungroup' | 'first' | 'last';

type ServiceCommand =
  'next' | 'previous' | 'toggleClearAll' | 'undo' | 'redo' | 'toggleConfidenceEditor' | 'togglePerformance';

type Key = {
  /** The most that the keyboard may be in use for while the key still does this. */
  worksIn: KeyboardUse;
  /** Clickers send only these, so a step by one of them need not be the operator's. */
  isClickers?: boolean;
} & ({ owner: 'service'; command: ServiceCommand } | { owner: 'place'; command: PlaceCommand });

const service = (command: ServiceCommand, worksIn: KeyboardUse = 'free'): Key => ({
  owner: 'service',
  command,
  worksIn,
});
const place = (command: PlaceCommand): Key => ({ owner: 'place', command, worksIn: 'free' });
const clicker = (command: 'next' | 'previous'): Key => ({ ...service(command, 'brief'), isClickers: true });

/** Keys are named by their modifiers and their lower-case name. "mod" is Command on a Mac and Control elsewhere. */
const KEYS: Record<string, Key> = {
  f1: service('toggleClearAll', 'long'),

  pagedown: clicker('next'),
  pageup: clicker('previous'),

  ' ': service('next', 'open menu'),
  arrowright: service('next', 'open menu'),
  arrowdown: service('next', 'open menu'),
  'shift+arrowright': service('next', 'open menu'),
  'shift+arrowleft': service('next', 'open menu'),
  arrowleft: service('previous', 'open menu'),
  arrowup: service('previous', 'open menu'),

  'mod+z': service('undo'),
  'mod+shift+z': service('redo'),
  ...(!isMacPlatform && { 'mod+y': service('redo') }),
  'mod+shift+alt+c': service('toggleConfidenceEditor'),
  'mod+shift+alt+p': service('togglePerformance'),

  home: place('first'),
  end: place('last'),
  escape: place('deselect'),
  delete: place('remove'),
  backspace: place('remove'),
  'mod+a': place('selectAll'),
  'mod+d': place('duplicate'),
  'mod+g': place('group'),
  'mod+shift+g': place('ungroup'),
};

const STEPS: readonly string[] = ['next', 'previous', 'first', 'last'] satisfies NavigationDirection[];

function nameOf(event: KeyboardEvent): string {
  const { key, code, shiftKey, altKey } = event;
  if (key === 'Delete' || key === 'Backspace') return key.toLowerCase();

  const modifiers = { mod: isCommandKeyHeld(event), shift: shiftKey, alt: altKey };
  const held = Object.entries(modifiers).flatMap(([name, isHeld]) => (isHeld ? [name] : []));

  // With Option held, a Mac reports another character, such as "ç" for C.
  const name = altKey && code.startsWith('Key') ? code.slice('Key'.length) : keyNameOf(event);
  return [...held, name.toLowerCase()].join('+');
}

export function workspaceKeyOf(event: KeyboardEvent): Key | undefined {
  const name = nameOf(event);
  return Object.hasOwn(KEYS, name) ? KEYS[name] : undefined;
}

export function isNavigationKey(event: KeyboardEvent): boolean {
  return STEPS.includes(workspaceKeyOf(event)?.command ?? '');
}
