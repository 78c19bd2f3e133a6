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

export function answerFpsChoice(choice: FpsChoice): void {
  const [question, ...pending] = useFpsChoiceRequestStore.getState().pending;

  useFpsChoiceRequestStore.setState({ pending });
  question?.answer(choice);
}
