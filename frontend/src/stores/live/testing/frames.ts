/*
 * Test helpers that make frames and bring the unified store to a known start. `startWithOutputs`
 * replaces the outputs slice and then registers windows on the new one, so call it before anything
 * that should stay in that slice.
 */
import type { FrameSet, OutputFrame } from '@shared/frames/outputFrame';
import type { OutputRole } from '@shared/frames/outputRole';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createOutputsSlice } from '../outputsSlice';

export function testFrame(
  frameId: string,
  output: OutputRole = 'MAIN',
  fields?: Partial<OutputFrame>,
): OutputFrame {
  const present = { vsync: false, targetFps: 60, transition: null };
  // `fields` comes last, so a test can replace any default, `ts` included.
  return { frameId, output, ts: Date.now(), layers: [], present, ...fields };
}

export function testFrameSet(name: string): FrameSet {
  return {
    MAIN: testFrame(`${name}-main`, 'MAIN'),
    STREAM: testFrame(`${name}-stream`, 'STREAM'),
    CONFIDENCE: testFrame(`${name}-confidence`, 'CONFIDENCE'),
  };
}

export const outputs = () => useUnifiedStore.getState().outputs;

/** Nothing live and nothing on the screens, with windows open for these roles. */
export function startWithOutputs(...roles: OutputRole[]): void {
  useUnifiedStore.getState().resetAll();
  // The outputs slice has no reset of its own, so it is built anew.
  useUnifiedStore.setState({
    outputs: createOutputsSlice(useUnifiedStore.setState, useUnifiedStore.getState),
  });
  for (const role of roles) outputs().registerLocalOutput(role);
}
