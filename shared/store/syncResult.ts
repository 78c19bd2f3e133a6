/** What one pass over a person's collection on the web has done. */
export interface StoreLibrarySyncResult {
  /** False only when the pass itself broke off. */
  success: boolean;
  downloaded: number;
  /** Designs that have left the store since they were collected. */
  skipped: number;
  /** A code for each failure, after the design's id where there is one. */
  errors: string[];
  /** The pass ended early: nobody is signed in any more, or a show has begun. */
  stopped?: true;
  /** Installed designs that the store has changed, that it has dropped, and that could no longer be shown. */
  refreshed: number;
  flagged: number;
  repaired: number;
}
