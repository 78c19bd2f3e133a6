import type { FpsChoice } from '@shared/media/manifest';
import { create } from 'zustand';

interface FpsQuestion {
  mediaId: string;
  answer(choice: FpsChoice): void;
}

/** The open frame-rate questions, oldest first. */
export const useFpsChoiceRequestStore = create<{ pending: FpsQuestion[] }>(() => ({ pending: [] }));

/** Asks the operator about one fast video, once the questions before it are answered. That may be long after a show. */
export function askFpsChoice(mediaId: string): Promise<FpsChoice> {
  return new Promise((answer) =>
    useFpsChoiceRequestStore.setState(({ pending }) => ({ pending: [...pending, { mediaId, answer }] })),
  );
}

/** Answers the oldest question, or all that wait. */
export function answerFpsChoice(choice: FpsChoice, { all = false } = {}): void {
  const { pending } = useFpsChoiceRequestStore.getState();
  const answered = all ? pending : pending.slice(0, 1);

  useFpsChoiceRequestStore.setState({ pending: pending.slice(answered.length) });
  for (const { answer } of answered) answer(choice);
}
