import { useEffect, useState } from 'react';

/** True from the render in which `value` changes until it has stayed the same for `durationMs`. */
export function useSettling<Value>(value: Value, durationMs: number): boolean {
  const [settled, setSettled] = useState(value);

  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), durationMs);
    return () => clearTimeout(timer);
  }, [value, durationMs]);

  return value !== settled;
}
