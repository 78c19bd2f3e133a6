import { z } from 'zod';
import type { AdjustValues } from '../media/adjust/adjustValues';
import { isMediaIdHex } from '../media/mediaIdHex';
import type { MediaItem } from '../media/mediaItem';
import type { AdjustedMediaRef } from '../store/presetMediaRefs';
import { type Failure, invoke, recordOf } from './contract';

export const MAX_PRESET_USAGE_IDS = 500;

/** An edited copy that a design shows and this computer has to make. */
export interface OwedDerivedCopy extends Omit<AdjustedMediaRef, 'editedId'> {
  recipe: string;
}

export interface OwedDerivedCopies {
  owed: OwedDerivedCopy[];
  /** More may be owed once the cloud has said which copies it holds. */
  waitingForCloudList: boolean;
}

const hexId = (refusal: string) => z.custom<string>(isMediaIdHex, refusal);

const edit = z.object(
  {
    sourceMediaId: hexId('Invalid original media id'),
    recipe: hexId('Invalid recipe'),
    adjust: recordOf<AdjustValues>(),
    /** Made only to fill a gap on this computer, and so never uploaded. */
    localOnly: z.boolean().optional(),
  },
  'Invalid edited copy request',
);

const photoRequest = edit.extend({
  bytes: z.instanceof(Uint8Array, { error: 'Invalid edited photo bytes' }),
});
const videoRequest = edit.extend({ placeholderMediaId: hexId('Invalid shown media id') });

const mediaIds = z.custom<string[]>(
  (ids) => Array.isArray(ids) && ids.length <= MAX_PRESET_USAGE_IDS && ids.every(isMediaIdHex),
  'Invalid media id list',
);

export type EditRequest = z.infer<typeof edit>;
export type DerivedPhotoRequest = z.infer<typeof photoRequest>;
export type DerivedVideoRequest = z.infer<typeof videoRequest>;

export const derivedMediaChannels = {
  createDerivedPhoto: invoke('media:derived:createPhoto', photoRequest).returns<MediaItem | Failure>(),
  /** The copy plays the placeholder item's video until the normalise queue has rendered the edit. */
  createDerivedVideo: invoke('media:derived:createVideo', videoRequest).returns<MediaItem | Failure>(),
  listOwedDerivedMedia: invoke('media:derived:listOwed').returns<OwedDerivedCopies | Failure>(),
  /** Deletes the copies of earlier runs that no design and no slide uses. */
  cleanupDerivedMedia: invoke('media:derived:cleanup').returns<{ removed: string[] } | Failure>(),
  listPresetsUsingMedia: invoke('media:derived:presetsUsing', mediaIds).returns<string[] | Failure>(),
};
