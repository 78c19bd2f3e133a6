import type { SongData } from '@shared/song/song';
import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import type { GroupV3 } from '@shared/timeline/group';
import { slidesOf } from '@shared/timeline/queries';
import { withTimeout } from '@shared/utils/withTimeout';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { notifyInfo } from '@/stores/notifications/notify';
import { getEffectivePresetId } from '@/stores/presets/effectivePreset';
import { buildSongVersion } from '@/stores/timeline/buildSongGroup';
import { navigationSettled } from '@/stores/timeline/presentNavigationItem';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { editSongGroup, type SongInService } from '@/utils/songs/editSongGroup';
import { findVersion } from './songVersions';

interface SongEdit {
  /** The song as the service still shows it. */
  before: SongData;
  after: SongData;
}

/** A quit waits five seconds, of which saving the service may then take four. */
const FINISH_LIMIT_MS = 500;

const logger = createRendererLogger('SongEdits');

/** The edits that the service has not taken yet, by song. */
const waiting = new Map<string, SongEdit>();

/** Slides that are gone from their song but not from the screens, each with the service's version that kept it. */
const leaving = new Map<string, number>();

const versionIdOf = ({ songMetadata }: GroupV3) => songMetadata?.versionId ?? ORIGINAL_VERSION_ID;

const slideOnScreens = (state: UnifiedState) => (anyOutputLive(state) ? state.live.current?.id : undefined);

/**
 * Has the service show a song's new words when the operator edits it in the library. What sync brings in does not
 * pass here: the service of a seat has a sync of its own.
 */
export function followSongEdits(): () => void {
  const subscriptions = [
    SongLibraryClient.subscribeToEdits((before, after) => {
      waiting.set(after.id, { before: waiting.get(after.id)?.before ?? before, after });
      takeEdit(after.id);
    }),
    useUnifiedStore.subscribe(slideOnScreens, () => void removeLeaving()),
    // An undo of the edit lowers the version, and wants the slide back too.
    useUnifiedStore.subscribe(
      ({ timeline }) => timeline._version,
      (version) => {
        for (const [id, keptAt] of leaving) if (version < keptAt) leaving.delete(id);
      },
    ),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** Before a quit or a reload, which a slide on the screens does not outlast either. */
export async function finishSongEdits(): Promise<void> {
  const edits = Promise.all([...waiting.keys()].map(editService)).then(() =>
    removeLeaving({ isQuitting: true }),
  );
  await withTimeout(edits, FINISH_LIMIT_MS).catch((error: unknown) =>
    logger.error('The service could not take an edit before leaving', error),
  );
}

function takeEdit(songId: string): void {
  editService(songId).catch((error: unknown) => logger.error('The service could not take an edit', error));
}

async function editService(songId: string): Promise<void> {
  const edit = waiting.get(songId);
  if (!edit) return;

  const builds = await Promise.all(
    [...useUnifiedStore.getState().timeline.groups.values()]
      .filter((group) => group.kind === 'SONG' && group.songMetadata?.songId === songId)
      .map((group) => buildBoth(group, edit)),
  );
  // The operator may be on the way to a slide that the edit takes away.
  await navigationSettled();
  if (waiting.get(songId) !== edit) return;

  const { timeline } = useUnifiedStore.getState();
  const results = builds.flatMap((build) => {
    const group = timeline.groups.get(build?.groupId ?? '');
    // A version that was chosen meanwhile has the new words already.
    if (!build || !group || versionIdOf(group) !== build.versionId) return [];
    const children = slidesOf(group.childIds, timeline.slides);
    return editSongGroup({ group, children }, build.before, build.after);
  });
  const edited = results.flatMap(({ song }) => (song ? keepLiveSlide(song) : []));

  const keptIds = new Set(edited.flatMap(({ group }) => group.childIds));
  const removeSlideIds = edited
    .flatMap(({ group }) => timeline.groups.get(group.id)?.childIds ?? [])
    .filter((id) => !keptIds.has(id));
  waiting.delete(songId);

  if (edited.length > 0) {
    commitPendingTimelineHistory();
    timeline.writeTimelineItems({
      slides: edited.flatMap(({ children }) => children),
      groups: edited.map(({ group }) => group),
      removeSlideIds,
    });
    commitPendingTimelineHistory();
  }
  if (results.some(({ keepsOwn }) => keepsOwn)) {
    notifyInfo(`Part of "${edit.after.title}" differs in the service, and stays as it is there.`);
  }
  if (builds.some((build) => build && keepsOtherDesign(build.groupId, edit))) {
    notifyInfo(
      `"${edit.after.title}" keeps its design in the service.`,
      'To change it there, right-click the song and choose "Change preset…".',
    );
  }
}

/** The service takes a song's new words, but is set in the designs that were chosen for it. */
function keepsOtherDesign(groupId: string, { before, after }: SongEdit): boolean {
  const group = useUnifiedStore.getState().timeline.groups.get(groupId);
  const [old, chosen] = [before, after].map(({ defaultPreset }) =>
    getEffectivePresetId('song', defaultPreset),
  );

  return group !== undefined && chosen !== old && group.presetId !== chosen;
}

/** A slide that is gone from the song keeps its place in the service until it has left the screens. */
function keepLiveSlide(song: SongInService): SongInService {
  const state = useUnifiedStore.getState();
  const { slides, groups, _version } = state.timeline;
  const live = slides.get(slideOnScreens(state) ?? '');
  const position = groups.get(song.group.id)?.childIds.indexOf(live?.id ?? '') ?? -1;
  if (!live || position < 0 || song.group.childIds.includes(live.id)) return song;

  leaving.set(live.id, _version + 1);
  const childIds = song.group.childIds.toSpliced(position, 0, live.id);
  return { group: { ...song.group, childIds }, children: song.children.toSpliced(position, 0, live) };
}

async function removeLeaving({ isQuitting = false } = {}): Promise<void> {
  await navigationSettled();
  const state = useUnifiedStore.getState();
  const liveId = isQuitting ? undefined : slideOnScreens(state);
  const left = [...leaving.keys()].filter((id) => id !== liveId);
  if (left.length === 0) return;

  for (const id of left) leaving.delete(id);
  commitPendingTimelineHistory();
  state.timeline.removeMultiple(left);
  commitPendingTimelineHistory();
}

/** Nothing when the version that the group shows is gone. */
async function buildBoth(group: GroupV3, { before, after }: SongEdit) {
  const versionId = versionIdOf(group);
  if (!findVersion(after, versionId)) return undefined;

  return {
    groupId: group.id,
    versionId,
    before: await buildSongVersion(group, before, versionId),
    after: await buildSongVersion(group, after, versionId),
  };
}
