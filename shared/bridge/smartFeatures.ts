import type { DesignReply } from '@cloud/slideDesigner';
import { type SlidePosition, splitRequestSchema } from '@cloud/songSplitter';
import { z } from 'zod';
import { invoke } from './contract';

export type SplitFailureCode = 'offline' | 'signed_out' | 'unavailable' | 'failed';

/** Helpers that work for whoever is signed in. */
export const smartFeaturesChannels = {
  /** Makes slides of a preacher's notes. */
  designSlides: invoke(
    'ai:designSlides',
    z.object({ sermonNotes: z.string(), supportsMutedSlides: z.literal(true).optional() }),
  ).returns<DesignReply>(),
  /** Cuts a song into slides by what its lines are like. A `code` tells why there are none. */
  splitFromFeatures: invoke('ai:split-from-features', splitRequestSchema).returns<{
    slides: SlidePosition[];
    code?: SplitFailureCode;
  }>(),
};
