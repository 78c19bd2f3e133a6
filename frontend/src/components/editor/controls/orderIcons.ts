/*
 * Pairs the four stacking-order moves with their icons.
 */
import { ArrowDown, ArrowUp, BringToFront, SendToBack } from 'lucide-react';

export const ORDER_ICONS = {
  bringForward: ArrowUp,
  sendBackward: ArrowDown,
  bringToFront: BringToFront,
  sendToBack: SendToBack,
};
