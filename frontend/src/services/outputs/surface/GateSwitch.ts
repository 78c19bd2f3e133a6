import { crossfadeElements } from '@/services/playback/crossfade';
import type { LayerSync } from './LayerSync';
import { type LayerName, otherLayer } from './layerNames';

interface Turn {
  /** 0 is a cut. */
  durationMs: number;
  /** The flip whose change of background must have begun before the layers turn. */
  afterBackgroundOf?: number;
}

/** Turns a frame gate from one layer to the other. At rest, the gate's style sheet says which one shows. */
export class GateSwitch {
  private incoming: LayerName | null = null;
  private readonly stops: (() => void)[] = [];

  constructor(
    private readonly gate: HTMLElement,
    private readonly layerSync: LayerSync,
    private readonly onSettled: () => void,
  ) {}

  turnTo(incoming: LayerName, { durationMs, afterBackgroundOf }: Turn): void {
    this.end();
    this.incoming = incoming;

    const start = () => this.start(incoming, durationMs);
    if (afterBackgroundOf === undefined) start();
    else this.stops.push(this.layerSync.waitForBgStart(afterBackgroundOf, start));
  }

  /** Ends a turn that is waiting or fading, which hides the outgoing layer and frees it for the next frame. */
  finish(): void {
    if (!this.end()) return;

    this.onSettled();
    this.layerSync.signalContentSettled();
  }

  /** A turn that another one cuts short has not settled: its outgoing layer holds the next frame already. */
  private end(): boolean {
    const shown = this.incoming;
    if (!shown) return false;

    this.cancel();
    this.gate.dataset.flipLayer = shown;
    return true;
  }

  cancel(): void {
    this.incoming = null;
    for (const stop of this.stops.splice(0)) stop();
  }

  private start(incoming: LayerName, durationMs: number): void {
    const frontEl = this.layer(otherLayer(incoming));
    const backEl = this.layer(incoming);
    if (durationMs <= 0 || !frontEl || !backEl) {
      this.finish();
      return;
    }

    // What is added to the incoming words has to lie over them.
    frontEl.style.zIndex = '2';
    const fade = crossfadeElements({
      frontEl,
      backEl,
      durationMs,
      blend: 'outgoing-plus-lighter',
      settle: 'caller',
    });
    this.stops.push(() => {
      fade.cancel();
      for (const layer of [frontEl, backEl]) {
        Object.assign(layer.style, { mixBlendMode: '', zIndex: '' });
        for (const animation of layer.getAnimations()) animation.cancel();
      }
    });

    fade.finished.then((end) => {
      if (end === 'finished' && this.incoming === incoming) this.finish();
    });
  }

  private layer(name: LayerName): HTMLElement | null {
    return this.gate.querySelector(`:scope > [data-layer="${name}"]`);
  }
}
