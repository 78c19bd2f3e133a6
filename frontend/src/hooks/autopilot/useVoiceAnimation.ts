import { type RefObject, useEffect } from 'react';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { animateIdleOrb, animateListeningOrb } from '@/utils/autopilot/orb/animateOrb';

/** Moves what an element holds of the microphone's orb and dots. */
export function useVoiceAnimation(ref: RefObject<HTMLElement | null>, isListening: boolean): void {
  const analyser = useMicrophoneStore((microphone) => microphone.analyser);

  useEffect(() => {
    if (!ref.current) return;
    return isListening ? animateListeningOrb(ref.current, analyser) : animateIdleOrb(ref.current);
  }, [ref, isListening, analyser]);
}
