import type { SundayPost } from '../records/sundayPost';

/** Whatever is out, or may be, stays. */
function isOut({ status, publish }: SundayPost): boolean {
  if (status === 'publishing' || status === 'posted') return true;
  const mayBeOut =
    publish?.reason === 'not_sure_posted' || publish?.targets.some((target) => target.status === 'posted');
  return status === 'failed' && mayBeOut === true;
}

/** Of the posts that a service has, which a remake leaves alone and which it makes again. */
export function remakePlan(posts: readonly SundayPost[]): { keep: SundayPost[]; replace: SundayPost[] } {
  return { keep: posts.filter(isOut), replace: posts.filter((post) => !isOut(post)) };
}
