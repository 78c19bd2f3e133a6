/*
 * Works as the last pass over a crash event, run through the client's `beforeSend` hook. It takes
 * the event apart, drops the fields that describe a person or machine, and rebuilds the message,
 * exceptions and breadcrumbs from redacted text.
 */
import type { Breadcrumb, ErrorEvent } from '@sentry/core';
import { redactLogText } from '../utils/logRedaction';
import { clipText } from './describeError';

const MAX_MESSAGE_CHARACTERS = 500;
const MAX_BREADCRUMB_CHARACTERS = 300;

/**
 * Redaction comes before the clip, so a token lying across the 500th character is still whole when
 * it is looked for.
 */
const scrub = (text: string) => clipText(redactLogText(text), MAX_MESSAGE_CHARACTERS);
const scrubPath = (path: string | undefined) => path && redactLogText(path);

/** Leaves of a report what tells of the program, and nothing of who uses it or of their computer. */
export function scrubCrashEvent(event: ErrorEvent): ErrorEvent {
  const { user, server_name, request, extra, contexts, ...rest } = event;

  return {
    ...rest,
    contexts: { runtime: contexts?.runtime, trace: contexts?.trace },
    message: event.message && scrub(event.message),
    exception: {
      values: event.exception?.values?.map((exception) => ({
        ...exception,
        value: exception.value && scrub(exception.value),
        stacktrace: {
          frames: exception.stacktrace?.frames?.map((frame) => ({
            ...frame,
            filename: scrubPath(frame.filename),
            abs_path: scrubPath(frame.abs_path),
            module: scrubPath(frame.module),
          })),
        },
      })),
    },
    breadcrumbs: event.breadcrumbs?.flatMap(scrubBreadcrumb),
  };
}

/** A long one is left out whole. */
function scrubBreadcrumb({ timestamp, level, message = '' }: Breadcrumb): Breadcrumb[] {
  // Measured after redaction: 300 characters stay, 301 yield an empty array, which `flatMap`
  // drops.
  const text = redactLogText(message);
  return text.length > MAX_BREADCRUMB_CHARACTERS ? [] : [{ timestamp, level, message: text }];
}
