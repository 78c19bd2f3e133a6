/*
 * Runs the listening or the idle animation on an element, and starts over when the listening state
 * or the analyser changes.
 */
import { type RefObject, useEffect } from 'react';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { animateIdleOrb, animateListeningOrb } from '@/utils/autopilot/orb/animateOrb';

/**
 * Handed over as a function, so the animation can ask for the latest time without the effect
 * starting again. An empty output counts as 0.
 */
function lastSlideAt(): number {
  const { frames, staged } = useUnifiedStore.getState().outputs;
  const times = [...Object.values(frames), ...Object.values(staged)].map((frame) => frame?.ts ?? 0);
  return Math.max(...times);
}

/** Moves what an element holds of the microphone's orb and dots. */
export function useVoiceAnimation(ref: RefObject<HTMLElement | null>, isListening: boolean): void {
  const analyser = useMicrophoneStore((microphone) => microphone.analyser);

  useEffect(() => {
    if (!ref.current) return;
    return isListening
      ? animateListeningOrb(ref.current, analyser, lastSlideAt)
      : animateIdleOrb(ref.current);
  }, [ref, isListening, analyser]);
}
