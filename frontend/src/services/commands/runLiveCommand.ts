/*
 * Carries out one command for the live service, such as a step, a cue, a jump to a section or the
 * clearing of a layer, and answers what came of it. Slide and section commands work in the cued
 * item, or else in that of the cursor or the live slide, and end in present, which hands the
 * slide's key to the navigation. Layer commands need no item and change what is hidden on one
 * screen or on all of them.
 */
import type {
  LiveCommand,
  LiveCommandResult,
  NavigationDirection,
  NothingToDoReason,
} from '@shared/frames/liveCommand';
import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import type { GroupV3 } from '@shared/timeline/group';
import { useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { currentOperator } from '@/stores/live/operator';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { currentLiveItemId, nextSectionStart } from './serviceItems';

/**
 * What the caller adds to the command itself. A missing number counts as 0, which is out of range,
 * since numbers start from 1.
 */
export interface LiveCommandContext {
  /** Of the item or the slide, from 1. */
  number?: number;
  /** Whether a song's title slide is its slide 1. It is, unless this says otherwise. */
  countsTitleSlide?(song: GroupV3): boolean;
  /** What MIDI clears comes back with the next slide that it shows. */
  isMidi?: boolean;
}

type Answer = LiveCommandResult | Promise<LiveCommandResult>;

const DONE: LiveCommandResult = { kind: 'done' };

const nothingToDo = (reason: NothingToDoReason): LiveCommandResult => ({ kind: 'nothingToDo', reason });
/**
 * Called anew at each use, since an object read earlier does not show what has changed since.
 */
const state = useUnifiedStore.getState;

/** A command that the state of the service does not allow is answered with the reason, never thrown. */
export async function runLiveCommand(
  command: LiveCommand,
  context: LiveCommandContext = {},
): Promise<LiveCommandResult> {
  const layers = useHiddenLayersStore.getState();

  switch (command.kind) {
    case 'navigate':
      return navigate(command.direction);
    case 'navigateItem':
      return cueNeighbour(command.direction === 'next' ? 1 : -1);
    case 'goToItem':
      return goToItem(context.number, command.present);
    case 'goToSlide':
      return goToSlide(context);
    case 'jumpToSection':
      return jumpToSection(command.section);
    case 'clearLayer':
      return onScreens((screen) => layers.hideType(screen, command.layer), command.screen);
    case 'showLayer':
      return onScreens((screen) => layers.showType(screen, command.layer), command.screen);
    case 'clearText':
      return onScreens((screen) => layers.hideType(screen, 'text', context.isMidi));
    case 'clearAll':
      return onScreens((screen) => layers.hideAll(screen, context.isMidi));
    case 'showAll':
      return onScreens(layers.showAll);
  }
}

function onScreens(change: (screen: OutputRole) => void, only?: OutputRole): LiveCommandResult {
  for (const screen of only ? [only] : OUTPUT_ROLES) change(screen);
  return DONE;
}

async function navigate(direction: NavigationDirection): Promise<LiveCommandResult> {
  const { navigation } = state();
  // Checked before the target of the step, so that an empty service is told apart from a step past
  // its end.
  if (!navigation.projection?.items.length) return nothingToDo('noCurrentItem');
  if (!navigation.targetOfStep(direction)) return nothingToDo('slideOutOfRange');

  const { ok } = await navigation.navigate(direction, { operator: currentOperator(), by: 'remote' });
  return ok ? DONE : nothingToDo('presentFailed');
}

function cueNeighbour(step: 1 | -1): Answer {
  const itemId = currentLiveItemId(state());
  if (!itemId) return nothingToDo('noCurrentItem');

  // The index counts from 0 and goToItem from 1, hence the + 1. From index 1, a step of 1 asks for
  // item 3; from index 0, a step of -1 asks for item 0 and gets itemOutOfRange.
  return goToItem(state().timeline.timelineOrder.indexOf(itemId) + step + 1);
}

function goToItem(number = 0, presents = false): Answer {
  const { timeline, navigation } = state();
  const itemId = timeline.timelineOrder[number - 1];
  if (!itemId) return nothingToDo('itemOutOfRange');

  const [firstSlideId] = slideIdsOf(itemId);
  if (presents) return firstSlideId ? present(firstSlideId) : nothingToDo('slideOutOfRange');

  navigation.cueItem(itemId);
  return DONE;
}

function goToSlide({ number = 0, countsTitleSlide }: LiveCommandContext): Answer {
  const itemId = currentLiveItemId(state());
  if (!itemId) return nothingToDo('noCurrentItem');

  const group = state().timeline.groups.get(itemId);
  // Only a plain false skips the title; without the callback it counts. For childIds of title and
  // verse, number 1 is then verse instead of title.
  const skipsTitle = group?.kind === 'SONG' && countsTitleSlide?.(group) === false;
  const slideId = slideIdsOf(itemId).slice(skipsTitle ? 1 : 0)[number - 1];

  return slideId ? present(slideId) : nothingToDo('slideOutOfRange');
}

function jumpToSection(section: string): Answer {
  const { timeline } = state();
  const itemId = currentLiveItemId(state());
  if (!itemId) return nothingToDo('noCurrentItem');

  const song = timeline.groups.get(itemId);
  const liveId = selectLiveCard(state())?.id;
  // A live slide outside the song, or none at all, has position -1, so the section's first start
  // is taken. An item that is no song gives false, and so sectionNotFound.
  const slideId = song?.kind === 'SONG' && nextSectionStart(song, timeline.slides, section, liveId);
  return slideId ? present(slideId) : nothingToDo('sectionNotFound');
}

function slideIdsOf(itemId: string): readonly string[] {
  // An item that isn't a group is its own only slide.
  return state().timeline.groups.get(itemId)?.childIds ?? [itemId];
}

async function present(slideId: string): Promise<LiveCommandResult> {
  const { timeline, navigation } = state();
  const slide = timeline.slides.get(slideId);
  if (!slide) return nothingToDo('slideOutOfRange');

  // The navigation only goes to rows that are shown.
  const group = timeline.groups.get(slide.parentId ?? '');
  if (group && !group.isExpanded) timeline.expandGroup(group.id);

  const { ok } = await navigation.goToKey(presentKeyOfSlide(slide), currentOperator(), 'remote');
  return ok ? DONE : nothingToDo('presentFailed');
}
