import type { FpsChoice } from '@shared/media/manifest';
import { create } from 'zustand';

/** The open frame-rate questions, oldest first, each as the function that answers it. */
export const useFpsChoiceRequestStore = create<{ pending: ((choice: FpsChoice) => void)[] }>(() => ({
  pending: [],
}));

/** Asks the operator about one fast video, once the questions before it are answered. */
export function askFpsChoice(): Promise<FpsChoice> {
  return new Promise((resolve) =>
    useFpsChoiceRequestStore.setState(({ pending }) => ({ pending: [...pending, resolve] })),
  );
}

export function answerFpsChoice(choice: FpsChoice): void {
  const [answer, ...pending] = useFpsChoiceRequestStore.getState().pending;

  useFpsChoiceRequestStore.setState({ pending });
  answer?.(choice);
}
