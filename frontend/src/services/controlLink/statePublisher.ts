/*
 * Turns the state of the show into one plain frame for the control link and sends it when its
 * content has changed. Any change in the show or the autopilot, or a direct call to refresh,
 * rebuilds the whole frame from the stores. The frame is then compared as text with the last one
 * sent, so callers may refresh as often as they like.
 */
import {
  PROTOCOL_VERSION,
  type ShowState,
  STATE_NOT_READY,
  type StateFrame,
} from '@shared/controlLink/protocol';
import { OUTPUT_ROLES } from '@shared/frames/outputRole';
import { resolveTopLevelItems, songSectionsOf } from '@shared/timeline/queries';
import { errorName } from '@shared/utils/errorName';
import { autopilotState, watchAutopilotState } from '@/services/autopilot/autopilotState';
import { cuedItemId, currentLiveItemId, livePlace } from '@/services/commands/serviceItems';
import { watchShow } from '@/services/commands/watchShow';
import { hiddenTypesOf, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { itemKindLabel, timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';

const MAX_TITLE_LENGTH = 120;

const logger = createRendererLogger('ControlLink');

function describeLiveItem(state: UnifiedState, items: ShowState['items']): ShowState['live'] {
  const place = livePlace(state);
  // Items stand in timeline order, so a position there is also an index here. An item that is not
  // found gives -1, which finds nothing, and the result is null.
  const item = place && items[state.timeline.timelineOrder.indexOf(place.itemId)];
  if (!item) return null;

  // A slide outside a group counts as a group of one and is reported as slide 1 of 1. The third of
  // five slides in a group is reported as 3 of 5.
  const slideIds = place.group?.childIds ?? [place.slide.id];
  return {
    itemNumber: item.number,
    itemTitle: item.title,
    itemKind: item.kind,
    section: place.section,
    slideNumber: slideIds.indexOf(place.slide.id) + 1,
    slideCount: slideIds.length,
  };
}

function buildSnapshot(): StateFrame {
  const state = useUnifiedStore.getState();
  // Until the store is ready, a fixed frame stands in, so nobody takes a half-loaded timeline for
  // an empty one.
  if (state.init.status !== 'ready') return STATE_NOT_READY;

  const { timelineOrder, groups, slides } = state.timeline;
  const items = resolveTopLevelItems(timelineOrder, slides, groups).map((item, index) => ({
    number: index + 1,
    title: timelineItemDisplayTitle(item).slice(0, MAX_TITLE_LENGTH),
    kind: itemKindLabel(item).kind,
  }));
  // Numbers in the frame start at 1, so a cued item at index 0 is sent as 1. Null means that
  // nothing is cued.
  const cuedId = cuedItemId(state);

  return {
    v: PROTOCOL_VERSION,
    type: 'state',
    ready: true,
    live: describeLiveItem(state, items),
    sections: songSectionsOf(groups.get(currentLiveItemId(state) ?? ''), slides),
    items,
    pendingItemNumber: cuedId ? timelineOrder.indexOf(cuedId) + 1 : null,
    screens: OUTPUT_ROLES.map((screen) => ({
      screen,
      hiddenLayers: [...hiddenTypesOf(useHiddenLayersStore.getState(), screen)],
    })),
    autopilot: autopilotState(),
  };
}

/** Sends the state of the show at once, and again whenever it differs. */
export function startControlLinkStatePublisher(send: (state: StateFrame) => void) {
  // The last frame that was sent, as text. It starts undefined, so the first refresh always has
  // something to send.
  let sentText: string | undefined;

  function refresh(): void {
    try {
      const snapshot = buildSnapshot();
      const text = JSON.stringify(snapshot);
      if (text === sentText) return;

      // The text is remembered only after the send has returned. If the send throws, the next
      // refresh tries the same state again.
      send(snapshot);
      sentText = text;
    } catch (error) {
      logger.throttle('state', 30_000, 'error', 'Control link state could not be sent', errorName(error));
    }
  }

  refresh();
  // Both watchers call the same refresh, so a change that touches both sources still sends one
  // frame per distinct state.
  const subscriptions = [watchShow(refresh), watchAutopilotState(refresh)];
  function stop(): void {
    for (const unsubscribe of subscriptions) unsubscribe();
  }
  return { refresh, stop };
}
