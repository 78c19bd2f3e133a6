import { cssFontFamily } from '@/utils/drawing/fonts/fontLoader';
import { type NodeContent, primaryTextOf } from '@/utils/drawing/text/roleText';

const EXCERPT_LENGTH = 50;

/** Stands in for a design without nodes. It is drawn on the canvas, so it does not follow the theme. */
export function NoContent({ content }: { content?: NodeContent | null }) {
  return (
    <div
      style={{
        display: 'grid',
        placeItems: 'center',
        width: '100%',
        height: '100%',
        padding: 8,
        background: '#1a1a1a',
        color: '#666',
        fontSize: 14,
        fontFamily: cssFontFamily(undefined),
        textAlign: 'center',
      }}
    >
      {primaryTextOf(content).slice(0, EXCERPT_LENGTH) || 'No content'}
    </div>
  );
}
