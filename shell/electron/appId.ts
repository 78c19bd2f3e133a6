/** What the operating system knows the installed program by. */
export const APP_ID = 'app.orvane.desktop';
