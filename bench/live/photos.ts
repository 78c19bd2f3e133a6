import type { App } from '../../e2e/harness/App';
import { TestMedia } from '../../e2e/harness/testMedia';
import { importMedia } from '../../e2e/support/liveService';

/** Adds photos as a camera takes them, of 12 megapixels and with its grain. Answers their paths in the library. */
export async function importPhotos({ page, home }: App, count: number): Promise<string[]> {
  const media = new TestMedia(home.path);
  const paths = [];

  for (let photo = 0; photo < count; photo++) {
    const scene = ['-f', 'lavfi', '-i', `gradients=size=4000x3000:n=8:seed=${photo + 1}`];
    const grain = ['-vf', `noise=alls=12:all_seed=${photo}`, '-frames:v', '1', '-q:v', '4'];
    paths.push(await importMedia(page, await media.ffmpeg(`photo-${photo}.jpg`, [...scene, ...grain])));
  }
  return paths;
}
