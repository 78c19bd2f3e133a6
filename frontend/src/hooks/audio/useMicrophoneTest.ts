/*
 * Runs a microphone test in two steps: record a sample, then play it back. The phase in `test`
 * decides what is possible, and the recording travels inside the state, so it can be played only
 * where it exists. Recording and playback share one abort controller in a ref, through which
 * `stop` and unmounting reach whichever began last.
 */
import { errorName } from '@shared/utils/errorName';
import { useEffect, useRef, useState } from 'react';
import { microphoneErrorText, openMicrophoneStream } from '@/services/audio/microphone';
import { playTest, type RecordingProgress, recordTest } from '@/services/audio/testRecording';
import { createRendererLogger } from '@/utils/logger';

/**
 * The recording phase declares `error` as undefined, so that `test.error` can be read in any phase
 * without checking the phase first.
 */
type TestState =
  | { phase: 'idle' | 'starting'; error?: string }
  | ({ phase: 'recording'; error?: undefined } & RecordingProgress)
  | { phase: 'recorded' | 'playing'; recording: Blob; error?: string };

const NOTHING_RECORDED =
  'Nothing was recorded. Check that your microphone is plugged in and not muted, then try again.';
const COULD_NOT_START =
  "The microphone test couldn't start. Check that your microphone is connected and try again.";
const COULD_NOT_PLAY = "Couldn't play the recording. Check your speaker, then try again.";

const logger = createRendererLogger('MicrophoneTest');

export function useMicrophoneTest(deviceId: string | null, speakerId: string | null) {
  const [test, setTest] = useState<TestState>({ phase: 'idle' });
  const [usedDefaultInstead, setUsedDefaultInstead] = useState(false);
  /** The recording or the playback under way. */
  const running = useRef<AbortController>(null);

  useEffect(() => () => running.current?.abort(), []);

  // Each run needs a new controller, since an aborted signal stays aborted.
  function begin(): AbortSignal {
    running.current = new AbortController();
    return running.current.signal;
  }

  async function record() {
    // Created before the microphone opens, so that a stop during the wait is already on the signal
    // when `recordTest` receives it.
    const stop = begin();
    setTest({ phase: 'starting' });
    setUsedDefaultInstead(false);

    try {
      const opened = await openMicrophoneStream(deviceId);
      setUsedDefaultInstead(opened.usedDefaultInstead);

      const recording = await recordTest(opened.stream, stop, (progress) =>
        setTest({ phase: 'recording', ...progress }),
      );
      // An empty recording is treated as a failure, with a hint about the microphone, and leaves
      // nothing to play.
      setTest(
        recording.size > 0 ? { phase: 'recorded', recording } : { phase: 'idle', error: NOTHING_RECORDED },
      );
    } catch (error) {
      logger.warn('Microphone test could not start', errorName(error));
      // Covers opening and recording alike. The general text is used only when the error has none
      // of its own.
      setTest({ phase: 'idle', error: microphoneErrorText(error) ?? COULD_NOT_START });
    }
  }

  async function play() {
    // Ignores a press while something is recording or already playing.
    if (test.phase !== 'recorded') return;

    const { recording } = test;
    // Leaves out the error of an earlier playback. Whether this one succeeds or fails, the phase
    // returns to `recorded`, so the sample can be played again.
    setTest({ phase: 'playing', recording });
    try {
      await playTest(recording, speakerId, begin());
      setTest({ phase: 'recorded', recording });
    } catch {
      logger.warn('Mic test playback failed');
      setTest({ phase: 'recorded', recording, error: COULD_NOT_PLAY });
    }
  }

  return { test, usedDefaultInstead, record, play, stop: () => running.current?.abort() };
}
