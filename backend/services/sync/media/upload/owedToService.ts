import type { MediaContext, MediaData } from '../engine/MediaContext';
import { isReadyToUpload, isWaitingToGoUp } from './sendQueued';

const TOLD_KEY = 'mediaToldUnconverted';

/** Files of the service that the cloud is still to get, without the unconverted videos among those that were told of. */
export function listOwedToService(ctx: MediaContext, told: ReadonlySet<string> = new Set()): string[] {
  return ctx.needs.readServiceIds().filter((id) => {
    const row = ctx.state.getByLocalId('media', id);
    return row && isWaitingToGoUp(row) && !(told.has(id) && isUnconverted(ctx, id));
  });
}

/** Some are never converted, as where nobody opens the program but to present. That is said once, not at every quit. */
export function noteToldUnconverted(ctx: MediaContext): void {
  const unconverted = listOwedToService(ctx).filter((id) => isUnconverted(ctx, id));
  ctx.state.setKv(TOLD_KEY, unconverted.join(' '));
}

export function readToldUnconverted({ state }: Pick<MediaData, 'state'>): ReadonlySet<string> {
  return new Set(state.getKv(TOLD_KEY)?.split(' '));
}

function isUnconverted({ library }: MediaContext, id: string): boolean {
  const local = library.index.get(id);
  return local !== null && !isReadyToUpload(local);
}
