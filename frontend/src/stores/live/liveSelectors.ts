import type { PresentationSlices } from './presentationSlices';

/** Whether an audience can see anything: a main or stream window is open. */
export function anyOutputLive({ outputs }: PresentationSlices): boolean {
  return outputs.registeredLocalOutputs.size > 0;
}

export function selectIsPresentingLive(state: PresentationSlices): boolean {
  return anyOutputLive(state) && (state.live.isPresenting || state.live.current !== null);
}

export function selectLiveItemKind(state: PresentationSlices): 'song' | 'other' {
  return anyOutputLive(state) && state.live.current?.kind === 'songLyrics' ? 'song' : 'other';
}
