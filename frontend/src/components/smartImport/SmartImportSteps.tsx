/*
 * Walks the user through an import as a small state machine: find songs, review them, import them,
 * show the outcome. One state value holds the current step together with the data that step draws,
 * so the two cannot drift apart. The child steps move it on through callbacks, and both going back
 * from the review and importing more from the result return to detection. While one step gives way
 * to another, the earlier one is still drawn, fading and inert.
 */
import type { ImportedSong, ImportScanResult } from '@shared/import/importedSong';
import { errorName } from '@shared/utils/errorName';
import { useState } from 'react';
import { cn } from '@/components/ui';
import { useLeavingStep } from '@/hooks/smartImport/useLeavingStep';
import { type ImportProgress, type ImportSongsResult, importSongs } from '@/services/smartImport/importSongs';
import { createRendererLogger } from '@/utils/logger';
import { SmartImportDetectStep } from './SmartImportDetectStep';
import { SmartImportProgressStep } from './SmartImportProgressStep';
import { SmartImportResultStep } from './SmartImportResultStep';
import { SmartImportReviewStep } from './SmartImportReviewStep';

const logger = createRendererLogger('SmartImport');

type Step =
  | { name: 'detect' }
  | { name: 'review'; found: ImportScanResult }
  | { name: 'importing'; progress: ImportProgress }
  | { name: 'result'; result: ImportSongsResult | null };

interface SmartImportStepsProps {
  onImportingChange(isImporting: boolean): void;
  onShowSongs(): void;
  onClose(): void;
}

export function SmartImportSteps({ onImportingChange, onShowSongs, onClose }: SmartImportStepsProps) {
  const [step, setStep] = useState<Step>({ name: 'detect' });
  const leaving = useLeavingStep(step);
  const startOver = () => setStep({ name: 'detect' });

  // A rejected import becomes a null result, so the lines after the catch still run: the result
  // step appears, and the parent hears that importing has ended.
  async function runImport(items: ImportedSong[]) {
    const showProgress = (progress: ImportProgress) => setStep({ name: 'importing', progress });
    onImportingChange(true);
    // Leaves the review before the service has reported anything: 12 chosen songs start as 0 of 12
    // with an empty title.
    showProgress({ current: 0, total: items.length, title: '' });

    const result = await importSongs(items, showProgress).catch((error: unknown) => {
      logger.error('Import from other apps stopped before finishing', {
        count: items.length,
        error: errorName(error),
      });
      return null;
    });
    setStep({ name: 'result', result });
    onImportingChange(false);
  }

  // Takes the step as an argument, because during a fade the leaving step must be drawn from its
  // own data, not from the current state.
  function draw(shown: Step) {
    switch (shown.name) {
      case 'detect':
        return (
          <SmartImportDetectStep onFound={(found) => setStep({ name: 'review', found })} onClose={onClose} />
        );
      case 'review':
        return (
          <SmartImportReviewStep
            found={shown.found}
            onImport={runImport}
            onBack={startOver}
            onClose={onClose}
          />
        );
      case 'importing':
        return <SmartImportProgressStep {...shown.progress} />;
      case 'result':
        return (
          <SmartImportResultStep
            result={shown.result}
            onImportMore={startOver}
            onShowSongs={onShowSongs}
            onClose={onClose}
          />
        );
    }
  }

  return (
    <div
      inert={leaving !== null}
      className={cn('flex min-h-0 flex-1 flex-col', leaving && 'animate-fade-out')}
    >
      {draw(leaving ?? step)}
    </div>
  );
}
