/*
 * Merges three traces of earlier services into one list: transcript sessions, finalized records
 * and saved timelines. Sessions are joined into groups first, and each group may claim a record;
 * records that stay unclaimed make rows of their own, and timelines fill in earlier days that
 * neither has named. The order matters, because each step leaves out what the one before has used.
 * Every row carries its raw material in `from`, from which the service can be rebuilt later.
 */
import type { LibraryTimelineRow, PastSession } from '@shared/bridge/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { MAX_SPEECH_WINDOW_MS } from '@shared/sundayPosts/limits';
import { isScriptureKind, isSongKind } from '@shared/timeline/slideKinds';
import { zonedParts } from '@shared/utils/zonedTime';
import { SERVICE_MIN_ACTIVE_MS, SERVICE_QUIET_END_MS } from '@/services/serviceRecord/createServiceTracker';
import { type CalendarDay, dayAt, isCalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import { isService, momentsOf } from '../making/serviceTests';

/** Sessions no further apart are of one service. */
const SESSION_JOIN_MS = 90 * 60_000;
/** A record that began so near is of the same service. */
const RECORD_MATCH_MS = 30 * 60_000;

interface TimeWindow {
  startMs: number;
  endMs: number;
}

/** A service that is over. */
export interface PastService {
  key: string;
  day: CalendarDay;
  /** Null where only the day is known. */
  startedAtMs: number | null;
  /** Times at which it was under way. */
  moments: readonly number[];
  has: { sermon: boolean; songsAndVerses: boolean };
  postsMade: boolean;
  from: {
    sessions: readonly PastSession[];
    window: TimeWindow | null;
    timelineId: string | null;
    record: ServiceRecord | null;
  };
}

interface PastMaterial {
  sessions: readonly PastSession[];
  timelines: readonly LibraryTimelineRow[];
  records: readonly ServiceRecord[];
  teamId: string;
  timeZone: string | null;
  /** The days of services whose posts the church has. */
  madeDays: ReadonlySet<CalendarDay>;
  now: number;
}

/** One row for each service that transcripts, records or saved services tell of, the newest first. */
export function pastServiceRows(material: PastMaterial): PastService[] {
  const { timeZone, madeDays, now } = material;
  const timelineOfDay = bestTimelines(material.timelines);
  const records = material.records.filter(
    (record) => record.status === 'finalized' && record.teamId === material.teamId && isService(record),
  );

  const rowOf = (row: Omit<PastService, 'key' | 'postsMade'>): PastService => ({
    ...row,
    key: pastServiceKey(row, timeZone),
    postsMade: madeDays.has(row.day),
  });

  // The records no group has claimed yet; what remains after the groups are done becomes
  // `recorded`.
  const left = new Set(records);
  const heard = groupSessions(material.sessions).flatMap((group) => {
    const record = recordOf(group, left);
    if (group.sessions.some((session) => isStillLive(session, now))) return [];
    // Once claimed, a record can serve neither a later group nor a row of its own, so one service
    // is not listed twice.
    if (record) left.delete(record);

    // The record's start wins over that of the transcript: with a record from 09:31 and sessions
    // from 10:00, the row is of 09:31, and so is its key.
    const startedAtMs = record?.startedAt ?? group.startMs;
    const day = dayAt(startedAtMs, timeZone);
    // A saved timeline stands in only where no record tells what was on the screens.
    const timelineId = record ? null : (timelineOfDay.get(day)?.timelineId ?? null);
    const hasVerses = group.sessions.some(({ verseDetections }) => verseDetections > 0);
    const songsAndVerses =
      hasVerses || timelineId !== null || (record !== null && whatRecordShows(record).songsAndVerses);
    const { startMs, endMs, sessions } = group;
    return rowOf({
      day,
      startedAtMs,
      moments: [...(record ? momentsOf(record) : []), startMs, endMs],
      has: { sermon: true, songsAndVerses },
      from: { sessions, window: { startMs, endMs }, timelineId, record },
    });
  });

  const recorded = [...left].map((record) =>
    rowOf({
      day: dayAt(record.startedAt, timeZone),
      startedAtMs: record.startedAt,
      moments: momentsOf(record),
      has: whatRecordShows(record),
      from: { sessions: [], window: null, timelineId: null, record },
    }),
  );

  // A day that has a row already gets none from its timeline, since that would show the same
  // service again without a time.
  const known = new Set([...heard, ...recorded].map(({ day }) => day));
  // Days compare as text, year first. Today is left out, as a saved service of today may still lie
  // ahead.
  const today = dayAt(now, timeZone);
  const saved = [...timelineOfDay.values()]
    .filter(({ serviceDate }) => !known.has(serviceDate) && serviceDate < today)
    .map(({ serviceDate, timelineId }) =>
      rowOf({
        day: serviceDate,
        startedAtMs: null,
        moments: [],
        has: { sermon: false, songsAndVerses: true },
        from: { sessions: [], window: null, timelineId, record: null },
      }),
    );

  // Newest day first, and within a day the later start first, so an evening stands above its
  // morning.
  return [...heard, ...recorded, ...saved].sort(
    (a, b) => compare(b.day, a.day) || (b.startedAtMs ?? 0) - (a.startedAtMs ?? 0),
  );
}

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/**
 * Made from the day and the local clock time, so that the same material gives the same key on each
 * reading: a start at 09:05 gives a key ending in 0905, and a service known only by its day ends
 * in "day".
 */
function pastServiceKey(
  { day, startedAtMs }: Pick<PastService, 'day' | 'startedAtMs'>,
  timeZone: string | null,
): string {
  if (startedAtMs === null) return `past-${day}-day`;

  const { hour, minute } = zonedParts(startedAtMs, timeZone);
  const time = [hour, minute].map((part) => String(part).padStart(2, '0')).join('');
  return `past-${day}-${time}`;
}

/** Of each day the one with the most slides. */
function bestTimelines(timelines: readonly LibraryTimelineRow[]): Map<CalendarDay, LibraryTimelineRow> {
  const best = new Map<CalendarDay, LibraryTimelineRow>();
  for (const timeline of timelines) {
    const { serviceDate, itemCount, slideCount, timelineId } = timeline;
    // Empty timelines and those without a proper day cannot stand for a service.
    if (itemCount < 1 || !isCalendarDay(serviceDate)) continue;

    const known = best.get(serviceDate);
    // With equal slides the lower id wins, so the choice does not hang on the order in which the
    // timelines arrive.
    const isBetter =
      !known ||
      slideCount > known.slideCount ||
      (slideCount === known.slideCount && timelineId < known.timelineId);
    if (isBetter) best.set(serviceDate, timeline);
  }
  return best;
}

/**
 * A session that was never closed counts as ended at its last event.
 */
const endOf = ({ endedAtMs, lastEventMs }: PastSession) => endedAtMs ?? lastEventMs;

/**
 * Only an unclosed session can be live, and only while its last event is recent; one without a
 * usable time of last event counts as over.
 */
function isStillLive({ endedAtMs, lastEventMs }: PastSession, now: number): boolean {
  return endedAtMs === null && Number.isFinite(lastEventMs) && now - lastEventMs < SERVICE_QUIET_END_MS;
}

function groupSessions(sessions: readonly PastSession[]): (TimeWindow & { sessions: PastSession[] })[] {
  const groups: (TimeWindow & { sessions: PastSession[] })[] = [];
  // Sorted by start, because each session is compared with the last group only. Sessions without
  // final text are dropped first, so they cannot bridge a break between two others.
  const inOrder = sessions
    .filter(({ finalChunks, startedAtMs }) => finalChunks > 0 && Number.isFinite(startedAtMs))
    .sort((a, b) => a.startedAtMs - b.startedAtMs || compare(a.sessionId, b.sessionId));

  for (const session of inOrder) {
    const { startedAtMs } = session;
    const last = groups.at(-1);
    // The later of both ends, so a short session inside a longer one does not pull the group's end
    // back.
    const endMs = Math.max(last?.endMs ?? 0, endOf(session));
    // After a session that ended at minute 40, one from minute 120 joins (80 minutes apart) and
    // one from 140 does not (100). A join must also keep the whole group within the longest speech
    // window.
    const joins =
      last && startedAtMs - last.endMs <= SESSION_JOIN_MS && endMs - last.startMs <= MAX_SPEECH_WINDOW_MS;
    if (joins) {
      last.endMs = endMs;
      last.sessions.push(session);
    } else {
      // A single session may be longer than the window by itself, so its end is cut to fit.
      const longestEnd = startedAtMs + MAX_SPEECH_WINDOW_MS;
      groups.push({
        startMs: startedAtMs,
        endMs: Math.min(endOf(session), longestEnd),
        sessions: [session],
      });
    }
  }
  // Length is judged after joining, so sessions too short alone can make a service together, with
  // the breaks between them counted in.
  return groups.filter(({ startMs, endMs }) => endMs - startMs >= SERVICE_MIN_ACTIVE_MS);
}

/** The record that began nearest, or else one that was under way all the time, as when the screens were tried out before. */
function recordOf({ startMs, endMs }: TimeWindow, records: Iterable<ServiceRecord>): ServiceRecord | null {
  const distanceOf = ({ startedAt }: ServiceRecord) => Math.abs(startedAt - startMs);
  // A record without an end counts as ended at 0, so it cannot hold a group and matches only by a
  // near start.
  const holdsAll = ({ startedAt, endedAt }: ServiceRecord) => startedAt <= startMs && endMs <= (endedAt ?? 0);
  const near = [...records].filter((record) => distanceOf(record) <= RECORD_MATCH_MS || holdsAll(record));
  // The nearest start wins among all that match, so a record that merely holds the group yields to
  // one that began closer to it.
  return near.sort((a, b) => distanceOf(a) - distanceOf(b))[0] ?? null;
}

function whatRecordShows({ aired, snapshot }: ServiceRecord): PastService['has'] {
  // An item of the snapshot may be named by its slide or by its group, so the ids of both are
  // collected; planned items that were not aired do not count.
  const shown = new Set(aired.flatMap(({ slideId, groupId }) => [slideId, groupId]));
  const showed = (...kinds: string[]) =>
    snapshot?.items.some(({ id, kind }) => kinds.includes(kind) && shown.has(id)) ?? false;
  return {
    sermon: showed('sermon'),
    songsAndVerses:
      showed('song', 'scripture') ||
      aired.some(({ kind, ref }) => isSongKind(kind) || isScriptureKind(kind) || ref !== undefined),
  };
}
