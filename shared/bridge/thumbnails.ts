import { z } from 'zod';
import { canvasSizeOf } from '../presets/canvas';
import { isPresetFileId } from '../presets/document';
import { isThumbnailVariant } from '../thumbnails/addresses';
import {
  type CaptureContent,
  type CapturedDesign,
  type CaptureErrorCode,
  type CaptureRequest,
  type ClipBytesPayload,
  type ClipFileEntry,
  hasShapeOf,
  isOvenCanvasSide,
  MAX_OVEN_CANVAS_SIDE,
} from '../thumbnails/capture';
import { isRecord } from '../utils/isRecord';
import { type Failure, invoke, push, type Result, type Success, send } from './contract';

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

/** For a channel that answers a bad id as it does an unknown one. */
const anyId = z.string().catch('');

const payloadOf = <Output, Input>(schema: z.ZodType<Output, Input>) =>
  z.custom<Input>(isRecord, 'Missing payload').pipe(schema);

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

const bufferRequest = z
  .object({
    presetData: design.refine(
      ({ canvasSize }) =>
        canvasSize === undefined || [canvasSize?.width, canvasSize?.height].every(isOvenCanvasSide),
      {
        error: `presetData.canvasSize must be whole numbers in [1, ${MAX_OVEN_CANVAS_SIDE}] if provided`,
        abort: true,
      },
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
  })
  .refine(
    (request) => hasShapeOf(canvasSizeOf(request.presetData), request),
    'width and height must match the canvas shape',
  )
  .refine(({ format, quality }) => format !== 'png' || quality === undefined, 'quality applies to jpeg only');

const imageToSave = z.object({
  mimeType: z.custom<ImageMimeType>(
    (value) => value === 'image/jpeg' || value === 'image/png',
    "mimeType must be 'image/jpeg' or 'image/png'",
  ),
  bytes: z.custom<Uint8Array>(
    (value) => value instanceof Uint8Array && value.length > 0 && value.length <= MAX_SAVE_IMAGE_BYTES,
    'bytes must be a picture of at most 32 MB',
  ),
  suggestedName: z.string().optional().catch(undefined),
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
  getClipUrl: invoke('preset:clip:url', anyId).returns<{ url: string | null; error?: string }>(),
  /** True when this preset's clip was being recorded, or waiting to be. */
  cancelClip: invoke('preset:clip:cancel', anyId).returns<boolean>(),
  listClipFiles: invoke('preset:clip:list').returns<ClipFileEntry[]>(),
  deleteClipFile: invoke('preset:clip:deleteFile', anyId).returns<boolean>(),
};

/** Pictures that their caller keeps. */
export const pictureChannels = {
  /** Draws a document on its own canvas and scales it to the size asked for. */
  captureThumbnailBuffer: invoke('thumbnail:capture-buffer', payloadOf(bufferRequest)).returns<
    CodedResult<{ bytes: Uint8Array; mimeType: ImageMimeType }>
  >(),
  saveImage: invoke('thumbnail:save-image', payloadOf(imageToSave)).returns<
    Result<{ saved: boolean; filePath?: string }>
  >(),
};

/** Between the main process and the oven's page. No other page is heard. */
export const ovenChannels = {
  /** A page that has loaded may not listen yet, so the first request waits for this. */
  reportPageReady: send('oven:page-ready'),
  reportReady: send('oven:render-ready', anyId),
  reportError: send(
    'oven:render-error',
    anyId,
    z.string().catch(''),
    z.custom<CaptureErrorCode>((code) => typeof code === 'string').optional(),
  ),
  /** The clip is checked later, so that a bad one fails its own request at once. */
  reportClipComplete: send('oven:clip-complete', anyId, z.custom<ClipBytesPayload>()),
  onRenderRequest: push<CaptureRequest>('oven:render-request'),
  onRenderAbort: push<{ requestId: string }>('oven:render-abort'),
};
