/** Something that a fix does for the operator. */
export interface FixAction<Args extends unknown[] = [], Result = unknown> {
  id: string;
  /** Says what the audience would see of it. An action without this sentence changes nothing on the screens. */
  liveWarning?: string;
  run(...args: Args): Promise<Result>;
}

/** What a fix says, asks and does goes through its conversation. Each rejects with `FixStopped` once that is over. */
export interface FixContext {
  say(text: string): void;
  /** Answers the id of the chosen option. */
  ask<Id extends string>(question: string, options: ReadonlyArray<{ id: Id; label: string }>): Promise<Id>;
  act<Args extends unknown[], Result>(action: FixAction<Args, Result>, ...args: Args): Promise<Result>;
  /** Names the stage that the fix has come to. */
  step(label: string): void;
  /** Closes the chat, so that the window which the fix has opened can be used. */
  stepAside(): void;
}

export interface GuidedFix {
  id: string;
  title: string;
  /** The page of the web site for when the fix does not succeed. */
  helpArticle: { slug: string; title: string };
  run(context: FixContext): Promise<'fixed' | 'not-fixed'>;
}
export class FixStopped extends Error {
  override name = 'FixStopped';

  constructor() {
    super('Guided fix stopped');
  }
}
