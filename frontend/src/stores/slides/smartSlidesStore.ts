import type { SmartSlideCard } from '@shared/slides/deck';
import { create } from 'zustand';

interface SmartSlidesState {
  isOpen: boolean;
  rawText: string;
  groupTitle: string;
  /** What was designed and is not saved yet. */
  slides: SmartSlideCard[];
  /** Where the operator is on the way from notes to a deck. */
  phase: 'notes' | 'translations' | 'empty' | 'saveFailed';
  /** What the operator has to wait for. */
  work: 'designing' | 'filling' | 'saving' | null;
  error: string | null;
  /** The translation wanted for each verse, by the id of its slide. */
  translations: Readonly<Record<string, string>>;
}

export const useSmartSlidesStore = create<SmartSlidesState>(() => ({
  isOpen: false,
  rawText: '',
  groupTitle: '',
  slides: [],
  phase: 'notes',
  work: null,
  error: null,
  translations: {},
}));

export function chooseVerseTranslation(cardId: string, code: string): void {
  useSmartSlidesStore.setState(({ translations }) => ({ translations: { ...translations, [cardId]: code } }));
}
