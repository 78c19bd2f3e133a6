/**
 * Who made a step. The operator at this window: "mouse" by a press on the slide's card, else "keyboard". Another hand:
 * "remote", by a clicker, a Stream Deck or a pedal. The program: "present" for AutoPilot, or a "loop".
 */
export type InteractionMethod = 'keyboard' | 'mouse' | 'remote' | 'present' | 'loop';

export const isOperatorsStep = (method: InteractionMethod) => method === 'keyboard' || method === 'mouse';
