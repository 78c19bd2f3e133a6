/** Presentations and shows, with macros or without, are one format. Hymns are often passed on as shows. */
export const POWERPOINT_FILE = /\.pp[ts][xm]$/i;
