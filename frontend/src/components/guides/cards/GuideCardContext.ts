import { createContext } from 'react';

interface GuideCardHost {
  /** Names the dialog. A card gives it to its heading. */
  titleId: string;
  /** For a card of several steps: which one shows, and how many there are by now. */
  reportSteps(index: number, count: number): void;
}

export const GuideCardContext = createContext<GuideCardHost>({ titleId: '', reportSteps() {} });
