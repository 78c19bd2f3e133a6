/*
 * Talks to the assistant in the program's chat and checks its replies, its pointers to controls,
 * its walk-throughs and its repairs of screens and sound. The local cloud supplies the answers,
 * and a test can have it ask for a person, end a session or give a set answer. What was said is
 * read from the chat's log, and what was done from the controls and the output windows. The last
 * test asks again while slides are live, where the assistant has to hold back.
 */
import type { Page } from '@playwright/test';
import type { App } from './harness/App';
import { LAPTOP, PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { openOutputs, outputOf } from './support/live';
import { expectSoundScreen } from './support/settings';
import { expectLive, slideCard } from './support/timeline';

test.use({ setup: { displays: [LAPTOP, PROJECTOR] } });

const chat = (page: Page) => page.getByRole('dialog', { name: 'Wrenna' });
const log = (page: Page) => page.getByRole('log', { name: 'Chat messages' });

/**
 * Both themes are taken of the same state by setting the attribute on the document itself. Light
 * comes last, so the page stays light afterwards.
 */
async function look(app: App, name: string) {
  for (const theme of ['dark', 'light']) {
    await app.page.evaluate((theme) => document.documentElement.setAttribute('data-theme', theme), theme);
    await app.screenshot(`assistant-${name}-${theme}`);
  }
}

/**
 * The button's name depends on whether there is a chat to go back to, and the pattern fits both,
 * so this also reopens a chat that a walk-through has hidden.
 */
async function openChat(page: Page) {
  await page.locator('[data-tour="topbar.help"]').click();
  await page.getByRole('button', { name: /^(Ask|Back to) Wrenna/ }).click();
}

async function ask(page: Page, text: string) {
  await chat(page).getByRole('textbox', { name: 'Message' }).fill(text);
  // Filling the field also puts the focus there, so Enter goes to the message.
  await page.keyboard.press('Enter');
}

test('the assistant answers, also what was asked without a network', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  await openChat(page);
  await expect(log(page).getByRole('button', { name: 'My screens are not working' })).toBeVisible();
  await look(app, 'start');

  await ask(page, 'How do I build a service?');
  await expect(log(page)).toContainText('Delivered ✓');
  await expect(log(page).getByText('Press the space bar for the next one.')).toBeVisible();
  await expect(log(page).getByRole('button', { name: 'Get help' })).toBeVisible();
  await expectSoundScreen(page, 'the chat');
  await look(app, 'reply');

  const reply = log(page).getByText('Press the space bar for the next one.');
  // The double click selects a word, which gives the Copy of the context menu something to take.
  await reply.dblclick();
  await reply.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Copy' }).click();

  // What changes on the screen meanwhile is told beside the message, so either may arrive first.
  const { body = '' } = cloud.requests.find(({ path }) => path.endsWith('chat/message')) ?? {};
  // The message carries only the number of a snapshot of the screen. The snapshot itself is sent
  // apart, and the two are matched by that number.
  const { context_seq } = JSON.parse(body);
  const told = () =>
    cloud.services.assistant.contexts.find(({ snapshot_seq }) => snapshot_seq === context_seq);
  await expect.poll(() => told()?.visible_anchors).toContain('topbar.help');

  await app.goOffline();
  // Each reply quotes its question, so the quote after the return of the network shows that this
  // very message was kept and sent.
  await ask(page, 'Where do songs go?');
  await expect(log(page)).toContainText("You're offline. Your message has been saved.");
  await app.comeOnline();
  await expect(log(page)).toContainText('You asked: “Where do songs go?”');

  // The cloud now wants proof of a person before it answers. The button for that sits in a frame
  // of its own, and the message must go through afterwards without being typed again.
  cloud.services.assistant.askForPerson();
  await ask(page, 'Hello?');
  await page.frameLocator('iframe').getByRole('button', { name: "I'm a person" }).click();
  await expect(log(page)).toContainText('You asked: “Hello?”');

  // The reply is only a proposal with a button, and the invitation is confirmed after that is
  // pressed.
  await ask(page, 'Please invite joy@grace.example');
  await look(app, 'proposal');
  await log(page).getByRole('button', { name: 'Send invitation' }).click();
  await expect(log(page)).toContainText('joy@grace.example is on the way to your church.');

  cloud.services.assistant.endSession('ruth');
  await expect(log(page)).toContainText('Your previous chat ended on another device.');

  // This sets the reply to the next message, so the session ends when "Bye" is sent. The rating
  // and the copy by e-mail are offered after that.
  cloud.services.assistant.answer({ type: 'session_ended', reason: 'admin' });
  await ask(page, 'Bye');
  await log(page).getByRole('button', { name: 'Good', exact: true }).waitFor();
  await chat(page).getByRole('button', { name: 'Email me a copy' }).click();
  await expect(chat(page)).toContainText("We've sent a copy to ruth@grace.example.");
  await look(app, 'ended');
});

/**
 * Labels must match exactly, so that a short one such as "Start" can't also hit a longer button.
 */
const answer = (page: Page, label: string) =>
  log(page).getByRole('button', { name: label, exact: true }).click();

test('a reply points at a control, and leads through a task', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  await openChat(page);
  await ask(page, 'Where is the settings button?');
  const settings = page.locator('[data-tour="topbar.settings"]');
  await expect(settings).toHaveClass(/wrenna-orb-glow/);
  await look(app, 'highlight');
  await expect(log(page)).toContainText('Settings are up here.');

  await ask(page, 'How do I find a song?');
  const steps = page.getByRole('dialog', { name: 'Find a song' });
  await steps.waitFor();
  // The chat makes way for the steps, so it has to be opened again below to read how the
  // walk-through ended.
  await expect(chat(page)).toBeHidden();
  await expectSoundScreen(page, 'the walk-through');
  await look(app, 'walkthrough');
  await page.getByRole('tab', { name: 'Songs' }).click();
  await steps.getByRole('button', { name: 'Done ›' }).click();
  await openChat(page);
  await expect(log(page)).toContainText("You're all set.");

  // These steps lead into the settings dialog, where the walk-through must stay in view. Escape
  // then ends it before its last step.
  await ask(page, 'Help with my displays');
  await page.locator('[data-tour="topbar.settings"]').click();
  await page.getByRole('tab', { name: 'Displays' }).click();
  await page
    .getByRole('dialog', { name: 'Set up your displays' })
    .getByText('Scan for screens')
    .first()
    .waitFor();
  await look(app, 'walkthrough-settings');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: 'Set up your displays' })).toHaveCount(0);
});

test('while slides are live nothing happens to the screens without a question', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const [screen] = await openOutputs(app, ['MAIN']);
  await slideCard(page, /Psalm 121/).click();
  await expectLive(page, /Psalm 121/);

  await openChat(page);
  await ask(page, 'Where is the settings button?');
  // The same question made the button glow in the test before. During a show the answer comes in
  // words only.
  await expect(log(page)).toContainText('Settings are up here.');
  await expect(page.locator('.wrenna-orb-glow')).toHaveCount(0);
  await ask(page, 'Find a song');
  await expect(log(page)).toContainText("I can't walk you through this while you're presenting.");

  await ask(page, 'My screens are dark');
  await answer(page, 'A screen is blank');
  await expect(log(page)).toContainText(
    "You're presenting right now. Your screens will go blank for a moment.",
  );
  await expectSoundScreen(page, 'a question');
  await look(app, 'question');
  // Asking must not touch the output. The window is still open until the operator agrees.
  expect(screen.isClosed()).toBe(false);

  // The wait for the event starts before the press, since the window could otherwise close before
  // anyone listens.
  const closed = screen.waitForEvent('close');
  await answer(page, 'Go ahead');
  await closed;
  // The restart opens a new window, so the output is looked up afresh instead of through the
  // closed page.
  await outputOf(app, 'MAIN');
  await expect(log(page)).toContainText('I restarted 1 screen.');
  await answer(page, 'Yes, all good');
  await expect(log(page)).toContainText('Good. Your screens are sorted out.');
  // Space moves on by one slide, from Psalm 121 to Matthew 11:28, so the restart has kept the
  // place in the service.
  await page.keyboard.press('Space');
  await expectLive(page, /Matthew 11:28/);

  await ask(page, 'AutoPilot has no sound');
  await answer(page, "This computer's mic");
  await answer(page, 'Start');
  await answer(page, 'Yes, it did');
  await expect(log(page)).toContainText('Good. Your sound is set up.');
});
