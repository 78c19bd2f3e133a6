/*
 * Turns the running frame counters of videos into a verdict per sample, and a series of verdicts
 * into requests for a lighter or a full rendition. `sample` measures first and then decides, and
 * the caller provides the clock. Two choppy samples in a row ask for the proxy, while the way back
 * takes a minute of unbroken smooth play.
 */
import type { Rendition } from '@/utils/playback/videoSurface';

export type PlaybackVerdict = 'idle' | 'smooth' | 'minor' | 'choppy';

export const SAMPLE_INTERVAL_MS = 1500;

const CHOPPY_RATIO = 0.12;
const MINOR_RATIO = 0.03;
const CHOPPY_SAMPLES_FOR_PROXY = 2;
const SMOOTH_MS_FOR_FULL = 60_000;
const SAMPLE_GAP_MS = 3000;

type Counts = Pick<VideoPlaybackQuality, 'droppedVideoFrames' | 'totalVideoFrames'>;

interface MeasuredVideo {
  getVideoPlaybackQuality?(): Counts;
}

/** Judges how a surface's videos play, from the frames that they dropped since the last sample. */
export class PlaybackQualitySampler {
  private readonly lastCounts = new WeakMap<MeasuredVideo, Counts>();
  private choppySamples = 0;
  private smoothSince: number | null = null;
  private sampledAt = 0;

  constructor(private readonly requestRendition?: (rendition: Rendition) => void) {}

  sample(videos: Iterable<MeasuredVideo>, now: number): PlaybackVerdict {
    const verdict = this.measure(videos);
    this.decide(verdict, now);
    return verdict;
  }

  private measure(videos: Iterable<MeasuredVideo>): PlaybackVerdict {
    let dropped = 0;
    let total = 0;

    for (const video of videos) {
      const before = this.lastCounts.get(video);
      const counts = video.getVideoPlaybackQuality?.();
      // Stored even when the sample is skipped below, so a video whose counters went back is
      // measured from its new counts next time.
      if (counts) this.lastCounts.set(video, counts);
      if (!before || !counts) continue;

      const newlyDropped = counts.droppedVideoFrames - before.droppedVideoFrames;
      const newlyShown = counts.totalVideoFrames - before.totalVideoFrames;
      if (newlyShown <= 0 || newlyDropped < 0) continue;

      // Videos are summed by frames: 12 dropped of 100 beside 0 of 100 gives 0.06, which is minor.
      dropped += newlyDropped;
      total += newlyShown;
    }

    if (total === 0) return 'idle';
    if (dropped / total >= CHOPPY_RATIO) return 'choppy';
    return dropped / total >= MINOR_RATIO ? 'minor' : 'smooth';
  }

  private decide(verdict: PlaybackVerdict, now: number): void {
    const followsGap = now - this.sampledAt > SAMPLE_GAP_MS;
    this.sampledAt = now;

    this.choppySamples = verdict === 'choppy' ? this.choppySamples + 1 : 0;
    if (this.choppySamples === CHOPPY_SAMPLES_FOR_PROXY) {
      this.choppySamples = 0;
      this.requestRendition?.('proxy');
    }

    // An idle or minor sample also ends the smooth stretch.
    if (verdict !== 'smooth') {
      this.smoothSince = null;
    } else if (this.smoothSince === null || followsGap) {
      this.smoothSince = now;
    } else if (now - this.smoothSince >= SMOOTH_MS_FOR_FULL) {
      // Starting anew repeats the request after each further smooth minute.
      this.smoothSince = now;
      this.requestRendition?.('full');
    }
  }
}
