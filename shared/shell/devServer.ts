/** Where a development run loads its pages from. */
export const DEV_SERVER_ORIGIN = 'http://localhost:5173';
