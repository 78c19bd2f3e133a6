import { expect, type Locator } from '@playwright/test';

/** Drags one item of a sortable list onto another. */
export async function dragOnto(source: Locator, target: Locator): Promise<void> {
  const page = source.page();
  await source.hover();

  const box = await target.boundingBox();
  if (!box) throw new Error(`${target} is not shown`);
  await page.mouse.down();
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2, { steps: 12 });
  // The list counts a drop for the place that it has last drawn free.
  await expect.poll(() => target.boundingBox(), 'the place to drop on').not.toEqual(box);
  await page.mouse.up();

  // The drag library swallows clicks for a moment after a drop.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 60)));
}
