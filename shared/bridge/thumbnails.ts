import { z } from 'zod';
import { isPresetFileId } from '../presets/document';
import { isThumbnailVariant } from '../thumbnails/addresses';
import {
  type CaptureContent,
  type CapturedDesign,
  type CaptureErrorCode,
  type CaptureRequest,
  type ClipBytesPayload,
  type ClipFileEntry,
  isOvenCanvasSide,
  MAX_OVEN_CANVAS_SIDE,
} from '../thumbnails/capture';
import { isRecord } from '../utils/isRecord';
import { type Failure, invoke, push, type Result, recordOf, type Success, send } from './contract';

const MAX_SAVE_IMAGE_BYTES = 32 * 1024 * 1024;

type CodedResult<Data> = Success<Data> | (Failure & { code?: CaptureErrorCode });

const presetId = z.custom<string>(isPresetFileId, 'Missing or invalid presetId');
const design = z.custom<CapturedDesign>(isRecord, 'Missing or invalid presetData');
const content = z
  .custom<CaptureContent>(
    (value) => isRecord(value) && Object.values(value).every((text) => typeof text === 'string'),
    'content must be a Record<string, string> if provided',
  )
  .optional();

const flag = (name: string) =>
  z
    .custom<boolean>((value) => typeof value === 'boolean', `${name} must be a boolean if provided`)
    .optional();

const outputSide = (name: string) =>
  z.custom<number>(
    (value) => typeof value === 'number' && value >= 1 && value <= MAX_OVEN_CANVAS_SIDE,
    `${name} must be a finite number in [1, ${MAX_OVEN_CANVAS_SIDE}]`,
  );

const stillOptions = z.object({
  /** Takes this side picture instead of the main one. */
  variant: z
    .custom<string>(isThumbnailVariant, 'variant must match /^[a-z0-9-]{1,32}$/ if provided')
    .optional(),
  /** Answers a variant that exists without drawing it again. */
  reuseExisting: flag('reuseExisting'),
  /** The main picture follows an edit, so the variants and the clip are discarded. */
  contentChanged: flag('contentChanged'),
});

const bufferRequest = z.object({
  presetData: design.refine(
    ({ canvasSize }) =>
      canvasSize === undefined || [canvasSize?.width, canvasSize?.height].every(isOvenCanvasSide),
    `presetData.canvasSize must be whole numbers in [1, ${MAX_OVEN_CANVAS_SIDE}] if provided`,
  ),
  content,
  width: outputSide('width'),
  height: outputSide('height'),
  format: z
    .custom<'jpeg' | 'png'>(
      (value) => value === 'jpeg' || value === 'png',
      "format must be 'jpeg' or 'png' if provided",
    )
    .optional(),
  quality: z
    .custom<number>(
      (value) => z.int().min(1).max(100).safeParse(value).success,
      'quality must be a whole number in [1, 100] if provided',
    )
    .optional(),
});

const imageToSave = z.object({
  mimeType: z.custom<ImageMimeType>(
    (value) => value === 'image/jpeg' || value === 'image/png',
    "mimeType must be 'image/jpeg' or 'image/png'",
  ),
  bytes: z.custom<Uint8Array>(
    (value) => value instanceof Uint8Array && value.length > 0 && value.length <= MAX_SAVE_IMAGE_BYTES,
    'bytes must be a picture of at most 32 MB',
  ),
  suggestedName: z.string().optional(),
});

export type ImageMimeType = 'image/jpeg' | 'image/png';
export type StillOptions = z.infer<typeof stillOptions>;
export type BufferRequest = z.infer<typeof bufferRequest>;
export type ImageToSave = z.infer<typeof imageToSave>;

export interface StoredPicture {
  thumbnailPath: string;
  url: string;
  thumbnailUpdatedAt: number;
}

/** Pictures and clips that are kept beside the presets. */
export const presetCaptureChannels = {
  captureThumbnail: invoke(
    'preset:thumbnail:capture',
    presetId,
    design,
    content,
    stillOptions.optional(),
  ).returns<Result<StoredPicture>>(),
  captureClip: invoke('preset:clip:capture', presetId, design, content).returns<CodedResult<StoredPicture>>(),
  /** Never starts a recording. */
  getClipUrl: invoke('preset:clip:url', presetId).returns<Result<{ url: string | null }>>(),
  /** True when this preset's clip was being recorded. */
  cancelClip: invoke('preset:clip:cancel', z.string()).returns<boolean>(),
  listClipFiles: invoke('preset:clip:list').returns<ClipFileEntry[]>(),
  deleteClipFile: invoke('preset:clip:deleteFile', z.string()).returns<boolean>(),
};

/** Pictures that their caller keeps. */
export const pictureChannels = {
  /** Draws a document on its own canvas and scales it to the size asked for. */
  captureThumbnailBuffer: invoke('thumbnail:capture-buffer', bufferRequest).returns<
    CodedResult<{ bytes: Uint8Array; mimeType: ImageMimeType }>
  >(),
  saveImage: invoke('thumbnail:save-image', imageToSave).returns<
    Result<{ saved: boolean; filePath?: string }>
  >(),
};

const requestId = z.string().min(1);

/** Between the main process and the oven's page. No other page is heard. */
export const ovenChannels = {
  /** A page that has loaded may not listen yet, so the first request waits for this. */
  reportPageReady: send('oven:page-ready'),
  reportReady: send('oven:render-ready', requestId),
  reportError: send(
    'oven:render-error',
    requestId,
    z.string(),
    z.custom<CaptureErrorCode>((code) => typeof code === 'string').optional(),
  ),
  reportClipComplete: send('oven:clip-complete', requestId, recordOf<ClipBytesPayload>()),
  onRenderRequest: push<CaptureRequest>('oven:render-request'),
  onRenderAbort: push<{ requestId: string }>('oven:render-abort'),
};
