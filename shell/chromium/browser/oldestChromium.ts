/** The pages are built for this version of Chromium, which every supported shell has at the least. */
export const OLDEST_CHROMIUM = 142;
