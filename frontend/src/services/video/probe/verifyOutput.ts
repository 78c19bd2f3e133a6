import type { VideoInfo } from '@shared/media/manifest';
import {
  evaluateVerification,
  type NormalizeFailReason,
  type OutputExpectation,
} from '@shared/media/video/normalizeVerification';
import { countVideoFrames, readVideoInfo, withVideoTrack } from './inspectVideo';
import { isTransparencyKept } from './transparencyKept';

export interface OutputCheckRequest extends OutputExpectation {
  outputRelPath: string;
  /** Given for a transparent master, whose clear pixels are compared with this file's. */
  alphaSourceRelPath?: string;
}

export type OutputCheck =
  { ok: true; info: VideoInfo; outputFrames: number } | { ok: false; reason: NormalizeFailReason };

/** Measures a finished encode against what was asked of it. Never rejects. */
export function verifyOutput(request: OutputCheckRequest): Promise<OutputCheck> {
  const { outputRelPath, alphaSourceRelPath } = request;

  const check = withVideoTrack(outputRelPath, async (output): Promise<OutputCheck> => {
    const outputFrames = await countVideoFrames(output);
    const info = await readVideoInfo(output);

    // The file's real size is for the main process to check.
    const outputBytes = Math.sign(outputFrames);
    const verdict = evaluateVerification({
      ...request,
      outputBytes,
      outputFrames,
      outputDurationMs: info.durationMs,
    });
    if (!verdict.ok) return verdict;

    if (alphaSourceRelPath) {
      const isKept = withVideoTrack(alphaSourceRelPath, (source) => isTransparencyKept(source, output));
      if (!(await isKept.catch(() => false))) return { ok: false, reason: 'alpha-lost' };
    }

    return { ok: true, info, outputFrames };
  });

  return check.catch(() => ({ ok: false, reason: 'empty-output' }));
}
