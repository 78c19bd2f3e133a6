/*
 * Brings back the week of one day, and shows the button as loading until bringBackWeek settles.
 * The title goes only into the accessible label, which tells apart buttons that all read "Bring
 * back".
 */
import { Undo2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui';
import { bringBackWeek } from '@/services/sundayPosts/weeks/changeWeek';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';

/** For a week that was skipped. */
export function BringBackButton({ day, title }: { day: CalendarDay; title: string }) {
  const [isBusy, setBusy] = useState(false);

  async function bringBack() {
    setBusy(true);
    await bringBackWeek(day);
    setBusy(false);
  }

  return (
    <Button
      size="sm"
      variant="secondary"
      icon={Undo2}
      loading={isBusy}
      aria-label={`Bring back posts from ${title}`}
      data-tour="sundayposts.week-bring-back"
      onClick={() => void bringBack()}
    >
      Bring back
    </Button>
  );
}
