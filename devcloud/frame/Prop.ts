/** Something in the world around the program that a person can play, on the demo's page or from a test. */
export interface Prop {
  name: string;
  /** One sentence on what it stands for. */
  about: string;
  /** A field whose text every action gets. */
  text?: { label: string; lines?: number };
  /** What can be done now, by the words on the buttons. */
  actions(): Record<string, (text: string) => unknown>;
  /** How it stands now, in a few words. */
  status?(): string;
}
