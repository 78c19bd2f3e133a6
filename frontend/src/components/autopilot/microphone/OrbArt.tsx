/** What the orb looks like: glass while nobody listens, and a white light that follows the voice while somebody does. */
export function OrbArt({ isLive }: { isLive: boolean }) {
  return (
    <span aria-hidden data-live={isLive || undefined} className="mic-orb absolute inset-0">
      <span className="mic-orb__idle">
        <span className="mic-orb__glass" />
        <span className="mic-orb__track" />
        <span className="mic-orb__comets" />
      </span>
      <span className="mic-orb__live">
        <span className="mic-orb__lobes">
          <span />
          <span />
          <span />
          <span />
        </span>
        <span className="mic-orb__comets" />
        <span className="mic-orb__body">
          <span className="mic-orb__light" />
          <span className="mic-orb__light" />
          <span className="mic-orb__light" />
          <span className="mic-orb__gloss" />
        </span>
      </span>
    </span>
  );
}
