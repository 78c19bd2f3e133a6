import { expect, type Locator, type Page } from '@playwright/test';
import type { App } from '../harness/App';
import type { TestDisplay } from '../harness/displays';

export type RoleName = 'Audience screen' | 'Livestream' | 'Stage display';

export function newScreenPrompt(page: Page): Locator {
  return page.getByRole('region', { name: 'New screen found' });
}

/** In the role picker of a screen's tile or of the prompt. */
export async function pickRole(within: Locator, role: RoleName | 'Not in use'): Promise<void> {
  const list = within.page().getByRole('listbox', { name: 'Screen role' });

  await within.getByRole('combobox', { name: 'Select screen role' }).click();
  await list.getByRole('option', { name: new RegExp(`^${role}`) }).click();
  await expect(list).toHaveCount(0);
}

/** Plugs a screen in and answers the prompt as an operator does. Answers its window, once that draws. */
export async function connectScreen(
  app: App,
  display: TestDisplay,
  role: RoleName = 'Audience screen',
): Promise<Page> {
  const prompt = newScreenPrompt(app.page);
  await app.plugIn(display);

  if (role === 'Audience screen') {
    await prompt.getByRole('button', { name: 'Yes, use it for the congregation' }).click();
  } else {
    await prompt.getByRole('button', { name: 'Use it for something else' }).click();
    await pickRole(prompt, role);
    await prompt.getByRole('button', { name: 'Use this screen' }).click();
  }

  const output = await app.output(display);
  await output.locator('.frame-gate').waitFor();
  return output;
}
