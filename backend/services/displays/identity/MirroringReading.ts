/** Windows can start to mirror without any display event, so a reading goes stale. */
const MIRROR_READING_MAX_AGE_MS = 30_000;

/** Whether the operating system mirrors the screens. A reading holds only for the set of displays (`key`) it was taken for. */
export class MirroringReading {
  private reading: { key: string; at: number; mirrored: boolean } | null = null;
  private lastAnswered = false;

  fresh(key: string): boolean | null {
    const isFresh = this.reading && Date.now() - this.reading.at < MIRROR_READING_MAX_AGE_MS;
    return isFresh ? this.forScreens(key) : null;
  }

  forScreens(key: string): boolean | null {
    return this.reading?.key === key ? this.reading.mirrored : null;
  }

  recordAnswer(mirrored: boolean): boolean {
    this.lastAnswered = mirrored;
    return mirrored;
  }

  /** `mirrored` is null when the tool failed. Answers whether the page was last told otherwise. */
  store(key: string, mirrored: boolean | null): boolean {
    if (mirrored === null && this.fresh(key) !== null) return false;

    this.reading = { key, at: Date.now(), mirrored: mirrored ?? false };
    return mirrored !== null && mirrored !== this.lastAnswered;
  }

  invalidate(): void {
    this.reading = null;
  }
}
