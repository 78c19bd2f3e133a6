/*
 * Previews a crop drag on the node being cropped and commits the last result on release. Each
 * preview works from the crop as it was at the press, so movements do not add up.
 */
import { dragCropHandle, dragCropPicture } from '@/utils/editor/geometry/cropDrag';
import type { Handle } from '@/utils/editor/geometry/handles';
import { commitCrop, cropChanges, currentCrop } from '../cropMode';
import { type Press, trackGesture } from './trackGesture';

/** Drags a crop handle or, without one, the picture behind the box. */
export function startCropDrag(press: Press, handle?: Handle): void {
  const start = currentCrop();
  if (!start) return;

  // Kept outside preview because commitCrop takes the frame and crop themselves, not the node
  // changes made from them.
  let cropped = { frame: start.frame, crop: start.crop };

  trackGesture(press, {
    preview({ movement }) {
      cropped = handle
        ? dragCropHandle(start, handle, movement, start.ratio)
        : dragCropPicture(start, movement);
      return { pending: new Map([[start.node.id, cropChanges(start.node, cropped)]]) };
    },
    commit: () => commitCrop(cropped),
  });
}
