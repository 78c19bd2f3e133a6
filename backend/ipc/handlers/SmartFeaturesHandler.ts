import {
  areSmartFeaturesReady,
  askSmartFeatures,
  type SmartFeaturesFailure,
} from '@backend/services/cloud/smartFeatures';
import {
  type DesignReply,
  type DesignRequest,
  designReplySchema,
  MAX_SERMON_NOTES,
} from '@cloud/slideDesigner';
import { splitReplySchema } from '@cloud/songSplitter';
import { type SplitFailureCode, smartFeaturesChannels } from '@shared/bridge/smartFeatures';
import { withoutNulls } from '@shared/utils/withoutNulls';
import { z } from 'zod';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, MAIN_WINDOW_ONLY } from '../handlerEntry';

// The service's models write null for what they leave out.
const splitAnswer = z.preprocess(withoutNulls, splitReplySchema);
const designAnswer = z.preprocess(withoutNulls, designReplySchema);

/** Statuses of a service that is busy or broken, or has been closed to everybody. */
const SERVICE_FAULTS = new Set([403, 408, 425, 429]);

export class SmartFeaturesHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  /** `getDesignModel` answers the model that the publisher prefers now, if any. */
  constructor(private readonly getDesignModel: () => string | undefined) {
    super();
  }

  getName(): string {
    return 'SmartFeaturesHandler';
  }

  getHandlers(): HandlerEntry[] {
    return [
      this.handle(smartFeaturesChannels.designSlides, (_event, request) => this.designSlides(request)),
      this.handle(smartFeaturesChannels.splitFromFeatures, async (_event, { features }) => {
        if (!areSmartFeaturesReady()) return { slides: [], code: 'signed_out' };

        const result = await askSmartFeatures('/split-from-features', { features }, splitAnswer);
        return result.ok ? result.data : { slides: [], code: splitFailureCode(result) };
      }),
    ];
  }

  private async designSlides(request: DesignRequest): Promise<DesignReply> {
    const { length } = request.sermonNotes;
    if (length > MAX_SERMON_NOTES) {
      const [given, limit] = [length, MAX_SERMON_NOTES].map((count) => count.toLocaleString());
      return { success: false, error: `Input too long (${given} chars). Maximum is ${limit}.` };
    }
    if (!areSmartFeaturesReady())
      return { success: false, error: 'Smart features unavailable — check your internet connection.' };

    const requestedModel = this.getDesignModel();
    const result = await askSmartFeatures('/design-slides', { ...request, requestedModel }, designAnswer);
    return result.ok ? result.data : { success: false, error: result.message };
  }
}

/** A wait without an answer does not show whether the network or the service is at fault, so it is not "offline". */
function splitFailureCode({ kind, status = 0 }: SmartFeaturesFailure): SplitFailureCode {
  if (kind === 'network') return 'offline';
  if (kind === 'auth' || status === 401) return 'signed_out';

  const isServiceFault = SERVICE_FAULTS.has(status) || status >= 500;
  return kind === 'timeout' || kind === 'parse' || isServiceFault ? 'unavailable' : 'failed';
}
