import type { PushChannel } from '@shared/bridge/contract';

/** Tells the page of every open window. */
export type TellPages = <Payload>(channel: PushChannel<Payload>, payload: NoInfer<Payload>) => void;
