interface AlphaFlags {
  alpha?: boolean;
  /** An earlier spelling, still read and never written. */
  canBeTransparent?: boolean;
}

export function readVideoAlpha(video: AlphaFlags | null | undefined): boolean {
  return video?.alpha === true || video?.canBeTransparent === true;
}

/** The flag is stored as `alpha: true` or not at all. */
export function withVideoAlpha<Info extends object>(
  info: Info & AlphaFlags,
  alpha: boolean,
): Info & AlphaFlags {
  const next = { ...info };
  delete next.alpha;
  delete next.canBeTransparent;

  return alpha ? { ...next, alpha: true } : next;
}
