import { createStore } from 'zustand';
import { crossfadeElements, UNSEEN_OPACITY } from '@/services/playback/crossfade';
import { whenLayerMediaReady } from '@/services/playback/mediaReadiness';
import type { Rendition } from '@/utils/playback/videoSurface';
import { whenDrawn } from '../surface/animationFrames';
import type { LayerSync } from '../surface/LayerSync';
import { LAYER_NAMES, type LayerName, otherLayer } from '../surface/layerNames';
import { type Backdrop, isSlideVideo } from './backdrop';
import { whenFirstFrameLoaded } from './slideVideo';

export interface Slot {
  /** New for every filling of a slot. */
  id: number;
  backdrop: Backdrop;
  /** Tells a second copy of one video from the first, so that each gets its own element. */
  groupSuffix: string;
  rendition: Rendition;
}

export interface SlotsState extends Record<LayerName, Slot | null> {
  front: LayerName;
  /** The slot that is seen and heard: the incoming one, from the start of a cross-fade. */
  shown: LayerName;
}

/** A second copy of the front video, playing in the hidden slot until a real change needs that slot. */
export interface BackgroundCopy {
  element: HTMLElement;
  isStaged(): boolean;
  /** Answers whether the copy became the front. */
  fadeIn(durationMs: number): Promise<boolean>;
  release(): void;
}

/** On top, since a video that is covered is not painted either. */
const HIDDEN = { opacity: String(UNSEEN_OPACITY), zIndex: '1' };
const SEEN = { opacity: '1', zIndex: '' };

const DRAWN_ELEMENTS = 'canvas, video, img, [data-bg-color], [data-thumbnail-video]';
const MAX_FRAMES_UNTIL_DRAWN = 5;
const MEDIA_WAIT_MS = 2000;
const RAPID_CHANGE_MS = 250;

/** Short of the barrier's soft timeout: a slow background must not make its output look stuck. */
const PRELOAD_WAIT_MS = 700;

/**
 * The two slots of a surface's background. A background that goes on keeps its slot and its element;
 * a new one loads in the hidden slot and is cross-faded in. No background is an empty slot.
 */
export class BackgroundSlots {
  readonly store = createStore<SlotsState>(() => ({ A: null, B: null, front: 'A', shown: 'A' }));
  private readonly elements: Record<LayerName, HTMLElement | null> = { A: null, B: null };

  /** What the hidden slot is doing. */
  private phase: 'idle' | 'copy' | 'preloading' | 'preloaded' | 'waiting' | 'fading' = 'idle';
  private readonly stops: (() => void)[] = [];
  private wantedKey = '';
  private generation = 0;
  private changedAt = 0;
  private slotCount = 0;

  constructor(
    private readonly layerSync: LayerSync,
    private readonly currentRendition: () => Rendition,
  ) {}

  attach(name: LayerName, element: HTMLElement | null): void {
    if (!element) return;
    this.elements[name] = element;
    this.placeElements();
  }

  /** Follows the visible frame. */
  show(backdrop: Backdrop | null, generation: number, durationMs: number): void {
    this.generation = generation;

    if ((backdrop?.key ?? '') === this.wantedKey) this.goOn(backdrop);
    else this.change(backdrop, durationMs);
  }

  /** Loads a staged frame's background while the barrier waits. */
  preload(backdrop: Backdrop | null): void {
    const isLoaded = this.isPreloading() && this.back()?.backdrop.key === backdrop?.key;
    if (isLoaded || this.phase === 'waiting' || this.phase === 'fading') return;

    if (!backdrop || backdrop.key === this.wantedKey) {
      if (this.isPreloading()) this.emptyBack();
      return;
    }

    this.layerSync.setBgPreparing(true);
    this.fillBack(backdrop, 'preloading');
    this.whenBackCanShow(PRELOAD_WAIT_MS, (inTime) => {
      if (inTime) this.phase = 'preloaded';
      this.layerSync.setBgPreparing(false);
    });
  }

  /** Null while the hidden slot is needed for anything else. */
  stageCopy(fields: Partial<Pick<Slot, 'groupSuffix' | 'rendition'>>): BackgroundCopy | null {
    const state = this.store.getState();
    const original = state[state.front];
    const element = this.elements[otherLayer(state.front)];
    if (this.phase !== 'idle' || !original || !element) return null;

    const id = ++this.slotCount;
    const isStaged = () => this.back()?.id === id;
    this.phase = 'copy';
    this.setBack({ ...original, ...fields, id });

    return {
      element,
      isStaged,
      fadeIn: async (durationMs) => isStaged() && this.crossfade(durationMs),
      release: () => {
        if (isStaged() && this.phase === 'copy') this.emptyBack();
      },
    };
  }

  frontVideo(): HTMLVideoElement | null {
    return this.elements[this.store.getState().front]?.querySelector('video') ?? null;
  }

  /** Drops whatever is under way. The next `show` takes it up again. */
  dispose(): void {
    const state = this.store.getState();
    this.wantedKey = state[state.front]?.backdrop.key ?? '';
    this.emptyBack();
  }

  /** The same background may come with another crop, or other nodes beneath it. */
  private goOn(backdrop: Backdrop | null): void {
    const updated = (slot: Slot | null) =>
      slot && slot.backdrop.key === backdrop?.key ? { ...slot, backdrop } : slot;
    this.store.setState(({ A, B }) => ({ A: updated(A), B: updated(B) }));

    if (this.isPreloading()) this.emptyBack();
    if (this.phase !== 'waiting') this.layerSync.signalBgStart(this.generation);
  }

  private change(backdrop: Backdrop | null, durationMs: number): void {
    const now = performance.now();
    const isRapid = this.phase === 'waiting' && now - this.changedAt < Math.max(durationMs, RAPID_CHANGE_MS);
    this.changedAt = now;
    this.wantedKey = backdrop?.key ?? '';

    if (this.phase === 'fading') this.promoteBackSlotToFront();

    const state = this.store.getState();
    if ((state[state.front]?.backdrop.key ?? '') === this.wantedKey) {
      // Back to the front's own background before the other one had begun to show.
      this.emptyBack();
      this.goOn(backdrop);
      return;
    }

    const wasPreloaded = this.isPreloading() && this.back()?.backdrop.key === this.wantedKey;
    const canShow = !backdrop || (wasPreloaded && this.phase === 'preloaded');
    if (wasPreloaded) this.enter('waiting');
    else this.fillBack(backdrop, 'waiting');
    this.layerSync.setBgPreparing(false);

    const start = () => {
      this.crossfade(isRapid ? 0 : durationMs);
      this.layerSync.signalBgStart(this.generation);
    };
    if (canShow) start();
    else this.whenBackCanShow(isRapid ? RAPID_CHANGE_MS : MEDIA_WAIT_MS, start);
  }

  private whenBackCanShow(limitMs: number, callback: (inTime: boolean) => void): void {
    const element = this.elements[otherLayer(this.store.getState().front)];
    if (!element) {
      callback(false);
      return;
    }

    const deadline = performance.now() + limitMs;
    const whenReady = isSlideVideo(this.back()?.backdrop) ? whenFirstFrameLoaded : whenLayerMediaReady;
    const awaitMedia = () =>
      this.stops.push(whenReady(element, () => callback(performance.now() < deadline), limitMs));

    this.stops.push(
      whenDrawn(element, () => element.querySelector(DRAWN_ELEMENTS), MAX_FRAMES_UNTIL_DRAWN, awaitMedia),
    );
  }

  private async crossfade(durationMs: number): Promise<boolean> {
    const { front } = this.store.getState();
    const frontEl = this.elements[front];
    const backEl = this.elements[otherLayer(front)];

    if (durationMs > 0 && frontEl && backEl) {
      this.enter('fading');
      this.store.setState({ shown: otherLayer(front) });
      const fade = crossfadeElements({ frontEl, backEl, durationMs });
      this.stops.push(fade.cancel);
      if ((await fade.finished) === 'cancelled') return false;
    }

    this.promoteBackSlotToFront();
    return true;
  }

  private promoteBackSlotToFront(): void {
    const { front } = this.store.getState();
    this.enter('idle');
    this.frontVideo()?.pause();

    this.store.setState({ front: otherLayer(front), shown: otherLayer(front), [front]: null });
    this.placeElements();
    this.layerSync.signalBgSettled();
  }

  /** Not left to React, so that it lands in the same painted frame as the gate's turn. */
  private placeElements(): void {
    const { front } = this.store.getState();
    for (const name of LAYER_NAMES)
      Object.assign(this.elements[name]?.style ?? {}, name === front ? SEEN : HIDDEN);
  }

  private fillBack(backdrop: Backdrop | null, phase: 'preloading' | 'waiting'): void {
    this.enter(phase);
    this.setBack(
      backdrop && { id: ++this.slotCount, backdrop, groupSuffix: '', rendition: this.currentRendition() },
    );
  }

  private emptyBack(): void {
    this.enter('idle');
    this.setBack(null);
    this.layerSync.setBgPreparing(false);
  }

  private enter(phase: BackgroundSlots['phase']): void {
    this.phase = phase;
    for (const stop of this.stops.splice(0)) stop();
  }

  private isPreloading(): boolean {
    return this.phase === 'preloading' || this.phase === 'preloaded';
  }

  private back(): Slot | null {
    const state = this.store.getState();
    return state[otherLayer(state.front)];
  }

  private setBack(slot: Slot | null): void {
    this.store.setState(({ front }) => ({ shown: front, [otherLayer(front)]: slot }));
  }
}
