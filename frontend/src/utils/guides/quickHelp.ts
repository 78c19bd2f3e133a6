/** The answers that Help gives without the internet. */
export const QUICK_HELP_ANSWERS = [
  {
    id: 'clear-screen',
    question: 'How do I clear the screen?',
    steps: [
      'Close Help and press F1: it clears every screen. On some laptops, hold Fn as well.',
      'To clear one screen, click its name on the preview and choose Clear all.',
      'To bring the content back, choose Show all there, or click a slide.',
    ],
  },
  {
    id: 'projector-blank',
    question: 'The projector shows nothing',
    steps: [
      'Check that the cable is plugged in at both ends.',
      'Open Settings, then Displays, and press Scan for screens.',
      'Find the projector’s tile. If it says “Not in use”, choose Audience screen; if “Turned off”, switch it on.',
      'Click a slide, or choose Show all on the preview.',
    ],
  },
];
