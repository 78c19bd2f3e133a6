/*
 * Puts dropped or quickly added data into the timeline store and returns how that went.
 * addDropDataToTimeline picks a route by what the data is: sermon, scripture group, song, or else
 * a single slide. The first three make a group, pass its id through accepted, which throws when
 * there is none, and turn an exception into a toast and the status "failed". The single-slide
 * route is synchronous and returns "invalid", for which addDropDataToTimeline itself shows the
 * toast.
 */
import { songVersionsOf } from '@shared/song/versions';
import { countTimelineSlides } from '@shared/timeline/queries';
import { refreshStaleScriptureIfReady } from '@/services/bible/refreshStaleScripture';
import { isShowUnderWay } from '@/services/live/show';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notifyError, notifyInfo } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import {
  type DropSlideData,
  dropTelemetrySource,
  isScriptureGroupItem,
  isSermonGroupItem,
  isSongLyricsSlide,
} from '@/utils/timeline/drag/dropSlideData';
import { buildScriptureGroup, ScriptureGroupResolutionError } from './buildScriptureGroup';
import { slideFromDropData } from './slideFromDropData';
import { whileWordsCome } from './verseText';

const log = createRendererLogger('DropStrategies');

const SOURCE = 'dropStrategies';

/** After "failed" the operator has been told; after "invalid" that is left to the caller. */
export type AddResult =
  { status: 'inserted'; slideId?: string } | { status: 'invalid' | 'blocked-empty' | 'failed' };

export interface AddOptions {
  /** A place in the top-level order; the end when left out. */
  index?: number;
  /**
   * Read by the single-slide route alone, where it replaces the source worked out from the data.
   */
  telemetrySource?: string;
}

/**
 * Read anew at each call, so that code running after an await sees the current order and not an
 * old snapshot.
 */
const timeline = () => useUnifiedStore.getState().timeline;

/**
 * With three items in the order and no index the place is 3, behind the last one. An index of 0 is
 * kept and means the front.
 */
const placeOf = ({ index }: AddOptions) => index ?? timeline().timelineOrder.length;

/**
 * Call it after the insert, since the slide count is taken from the store at that moment.
 */
export function reportSlideAdded(source: string): void {
  emitTelemetry({
    kind: 'slide.added',
    v: 1,
    props: { source, slideCount: countTimelineSlides(timeline()) },
  });
}

export function notifyQuickAddFailed(source: string): void {
  notifyError('Could not add that to the service', { code: 'QUICK_ADD_FAILED', source });
}

/** Adds whatever the data is, and tells the operator when it could not be. `source` names the caller. */
export async function addDropDataToTimeline(
  data: DropSlideData,
  options: AddOptions = {},
  source = SOURCE,
): Promise<AddResult> {
  if (isSermonGroupItem(data)) return addSermonToTimeline(data, options);
  if (isScriptureGroupItem(data)) return addScriptureGroupToTimeline(data, options);
  if (isSongLyricsSlide(data)) return addSongToTimeline(data, options);

  // A group that no check above has claimed is refused here. `{ type: 'GROUP', kind: 'slide' }`
  // would otherwise become a text slide, because slideFromDropData looks at the kind before the
  // type.
  const result: AddResult = data.type === 'GROUP' ? { status: 'invalid' } : quickAddToTimeline(data, options);
  if (result.status === 'invalid') notifyQuickAddFailed(source);
  return result;
}

function quickAddToTimeline(data: DropSlideData, options: AddOptions = {}): AddResult {
  const slide = slideFromDropData(data);
  if (!slide) return { status: 'invalid' };

  const slideId = timeline().insertSlide(slide, placeOf(options));
  if (!slideId) {
    log.error('insertSlide returned no id — insert was rejected by the store');
    return { status: 'invalid' };
  }

  reportSlideAdded(options.telemetrySource ?? dropTelemetrySource(data));
  return { status: 'inserted', slideId };
}

async function addSongToTimeline(data: DropSlideData, options: AddOptions = {}): Promise<AddResult> {
  const { songData: song, title, songNumber } = data;
  const id = song?.id ?? data.id;

  try {
    const request = {
      ...song,
      id,
      title,
      songNumber,
      presetId: song?.defaultPreset,
      copyright: data.copyright || song?.copyright,
    };
    const groupId = accepted(await timeline().createSongGroup(request, placeOf(options)));

    // During a show the song's own choice stands, and the chip on its cover changes it.
    const stored = isShowUnderWay() ? undefined : SongLibraryClient.getSong(id ?? '');
    // A song that the library does not hold, or that has a single version, leaves nothing to
    // choose.
    if (stored && songVersionsOf(stored).length > 1) offerVersionPicker(groupId);
    if (song?.defaultBackground?.mediaId) {
      notifyInfo('Using preset instead of saved backgrounds', 'Change the look in the Preset Manager.');
    }
    return { status: 'inserted' };
  } catch (error) {
    const description = `"${title || 'Song'}" failed to import. Try dragging it again.`;
    return failed('Could not create song group', 'SONG_GROUP_CREATE_FAILED', description, error);
  }
}

async function addSermonToTimeline(data: DropSlideData, options: AddOptions = {}): Promise<AddResult> {
  const { id: groupId, presetId, sermonChildren: children } = data;
  const title = data.title || 'Sermon';
  if (!children?.length) return blockedEmpty('Sermon');

  try {
    accepted(await timeline().createSermonGroup({ groupId, title, presetId, children }, placeOf(options)));
    // Asked for after the insert, when the new children are already in the timeline.
    refreshStaleScriptureIfReady('deck-open');
    return { status: 'inserted' };
  } catch (error) {
    return failed(
      'Could not create sermon',
      'SERMON_IMPORT_FAILED',
      `"${title}" failed to import. Try again.`,
      error,
    );
  }
}

async function addScriptureGroupToTimeline(
  data: DropSlideData,
  options: AddOptions = {},
): Promise<AddResult> {
  if (!data.children?.length) return blockedEmpty('Scripture group');

  try {
    // As an argument, buildScriptureGroup starts before whileWordsCome does. It changes only
    // copies, so whileWordsCome still sees the children in their old translation and can tell that
    // words must be fetched.
    const { group, children } = await whileWordsCome(data.title, data.children, buildScriptureGroup(data));
    // The place is worked out after the wait, so without an index the group goes behind whatever
    // was added meanwhile. A given index is used as it stands.
    accepted(timeline().insertGroupWithChildren(group, children, placeOf(options)));
    return { status: 'inserted' };
  } catch (error) {
    const description =
      error instanceof ScriptureGroupResolutionError
        ? error.userMessage
        : `"${data.title || 'Scripture'}" failed to import. Try again.`;
    return failed(
      'Could not add scripture',
      'SCRIPTURE_GROUP_IMPORT_FAILED',
      description,
      error,
      'Failed to create scripture group',
    );
  }
}

/** Two frames let the new card appear and the drop end first. */
function offerVersionPicker(groupId: string): void {
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      // If a drag is going on by then, the picker is left out, not postponed.
      if (!document.body.classList.contains('dragging'))
        useUnifiedStore.getState().modals.openSongVersionPicker(groupId);
    }),
  );
}

/**
 * Turns a missing id into an exception, so a refusal by the store ends in the same catch block as
 * a failed request.
 */
function accepted(groupId: string | undefined): string {
  if (!groupId) throw new Error('The timeline refused the group');
  return groupId;
}

/**
 * Logs without a toast; the caller learns of it from the status alone.
 */
function blockedEmpty(what: string): AddResult {
  log.error(`${what} insert failed: missing or empty children`);
  return { status: 'blocked-empty' };
}

/**
 * The common end of the catch blocks. `logged` is for a log line that should differ from the
 * toast's heading.
 */
function failed(
  message: string,
  code: string,
  description: string,
  error: unknown,
  logged = message,
): AddResult {
  log.error(logged, error);
  notifyError(message, { description, code, source: SOURCE });
  return { status: 'failed' };
}
