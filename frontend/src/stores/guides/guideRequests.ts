import type { TourDefinition, TourId } from '@/utils/guides/tours';

/** What the operator is asked or told in a dialog of its own. */
export type CardRequest =
  | { kind: 'legal'; id: 'guide.legal'; tosVersion: string; appVersion: string | null }
  | { kind: 'consent'; id: 'guide.consent' }
  | { kind: 'mic-disclosure'; id: 'guide.mic-disclosure'; version: string }
  | { kind: 'recording-consent'; id: string; teamId: string; version: string }
  | { kind: 'welcome'; id: 'guide.welcome'; appVersion: string | null; offerScreenStep: boolean }
  | {
      kind: 'whats-new';
      id: string;
      version: string;
      title: string;
      bullets: readonly string[];
      tourId?: TourId;
    };

/** What points at the workspace itself. */
type PointerRequest =
  | { kind: 'tour'; id: string; tour: TourDefinition }
  | { kind: 'hint'; id: string; anchorId: string; title?: string; body?: string };

/** Runs until it settles, or until the signal tells it to end. */
interface WorkflowRequest {
  kind: 'workflow';
  id: string;
  run(signal: AbortSignal): Promise<void>;
}

export type GuideRequest = CardRequest | PointerRequest | WorkflowRequest;
export type GuideRequestOf<Kind extends GuideRequest['kind']> = Extract<GuideRequest, { kind: Kind }>;

/** How many steps of "Getting set up" a guide takes. What points at the workspace is no part of it. */
export function guideStepCount(request: GuideRequest): number {
  if (!isCardGuide(request)) return 0;
  return request.kind === 'welcome' && request.offerScreenStep ? 2 : 1;
}

export function isCardGuide<Request extends GuideRequest>(
  request: Request,
): request is Exclude<Request, PointerRequest | WorkflowRequest> {
  return !['tour', 'hint', 'workflow'].includes(request.kind);
}
