import type { LoggedVerse, PastServiceSources, PastTimeline } from '@shared/bridge/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import type { ServiceTime } from '@/utils/sundayPosts/times/serviceTimes';

type Reply<Value> = ({ ok: true } & Value) | { ok: false; code?: string };

/** Where what is left of earlier services is read. */
export interface PastServiceDependencies {
  teamId(): string | null;
  now(): number;
  sources(): Promise<Reply<PastServiceSources>>;
  timeline(timelineId: string): Promise<Reply<PastTimeline>>;
  verseDetections(window: { fromMs: number; toMs: number }): Promise<Reply<{ verses: LoggedVerse[] }>>;
  timeZone(teamId: string): Promise<string | null>;
  /** When the church meets, or null until it has said so. */
  servicesInForce(teamId: string): Promise<readonly ServiceTime[] | null>;
  listRecords(): Promise<ServiceRecord[]>;
  madeDays(teamId: string): Promise<ReadonlySet<CalendarDay>>;
  /** When the last of the posts is due that are still to go out, but for those of one service. */
  latestOpenDueAt(teamId: string, exceptServiceId?: string): Promise<number | null>;
  fetchVerseText(reference: string, version: string): Promise<string | null>;
}
