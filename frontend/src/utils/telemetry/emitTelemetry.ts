export interface TelemetryEvent {
  /** An area and an action joined by dots, such as "slide.added". */
  kind: string;
  v: number;
  props: object;
}

let receive: (event: TelemetryEvent) => void = () => {};

/** Offers one usage event. Whether it is sent is decided elsewhere, by what the operator agreed to. Never throws. */
export function emitTelemetry(event: TelemetryEvent): void {
  try {
    receive(event);
  } catch {
    // No event is worth a failure of what it tells of.
  }
}

/** Hands over every later event. Until then they are dropped. */
export function receiveTelemetry(next: (event: TelemetryEvent) => void): void {
  receive = next;
}
