import type { Page } from '@playwright/test';
import type { App } from './harness/App';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { expectSoundScreen } from './support/settings';

const chat = (page: Page) => page.getByRole('dialog', { name: 'Wrenna' });
const log = (page: Page) => page.getByRole('log', { name: 'Chat messages' });

async function look(app: App, name: string) {
  for (const theme of ['dark', 'light']) {
    await app.page.evaluate((theme) => document.documentElement.setAttribute('data-theme', theme), theme);
    await app.screenshot(`assistant-${name}-${theme}`);
  }
}

async function openChat(page: Page) {
  await page.locator('[data-tour="topbar.help"]').click();
  await page.getByRole('button', { name: /^(Ask|Back to) Wrenna/ }).click();
}

async function ask(page: Page, text: string) {
  await chat(page).getByRole('textbox', { name: 'Message' }).fill(text);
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

  const told = cloud.requests.filter(({ path }) => /chat\/(context|message)$/.test(path)).slice(-2);
  expect(told.map(({ path }) => path.split('/').at(-1))).toEqual(['context', 'message']);
  const [context, message] = told.map(({ body }) => JSON.parse(body));
  expect(message.context_seq).toBe(context.snapshot_seq);
  expect(context.visible_anchors).toContain('topbar.help');

  await app.goOffline();
  await ask(page, 'Where do songs go?');
  await expect(log(page)).toContainText("You're offline. Your message has been saved.");
  await app.comeOnline();
  await expect(log(page)).toContainText('You asked: “Where do songs go?”');

  cloud.services.assistant.askForPerson();
  await ask(page, 'Hello?');
  await page.frameLocator('iframe').getByRole('button', { name: "I'm a person" }).click();
  await ask(page, 'Hello again');
  await expect(log(page)).toContainText('You asked: “Hello again”');

  await ask(page, 'Please invite joy@grace.example');
  await look(app, 'proposal');
  await log(page).getByRole('button', { name: 'Send invitation' }).click();
  await expect(log(page)).toContainText('joy@grace.example is on the way to your church.');

  cloud.services.assistant.answer({ type: 'session_ended', reason: 'admin' });
  await ask(page, 'Bye');
  await log(page).getByRole('button', { name: 'Good', exact: true }).waitFor();
  await chat(page).getByRole('button', { name: 'Email me a copy' }).click();
  await expect(chat(page)).toContainText("We've sent a copy to ruth@grace.example.");
  await look(app, 'ended');
});
