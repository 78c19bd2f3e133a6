/*
 * Tests the messages between pages and the host inside this process: requests with an answer,
 * one-way sends and pushes back to a page. Handlers are registered on the host's side, and the
 * page side is reached through the probe bridge. The tests cover values, order, errors, the
 * identity of senders and what happens when a document or window goes away.
 */
import { pathToFileURL } from 'node:url';
import { expect } from '@playwright/test';
import { test } from './probeTest';

test('carries bytes, absent arguments and rich values unchanged, both ways', async ({ host }) => {
  const { page } = await host.open();
  let received: unknown[] = [];
  // The assignment is also the return value, so one handler both records the arguments and echoes
  // them.
  host.shell.messaging.handle('echo', (_, ...args) => (received = args));

  // The list begins and ends with undefined to show that neither end is dropped, and the text
  // 'undefined' must not turn into the value. toStrictEqual also tells an absent key from one set
  // to undefined.
  const values = [
    undefined,
    null,
    { absent: undefined, list: ['undefined'], text: '\0é😀' },
    new Uint8Array([0, 255, 7]),
    new Float32Array([0.5]),
    new Date(5),
    Number.NaN,
    undefined,
  ];
  const echoed = await page.evaluate((args) => probe.messaging.invoke('echo', ...args), values);

  expect(received).toStrictEqual(values);
  expect(echoed).toStrictEqual(values);
});

test('keeps the order of sends, requests and pushes', async ({ host }) => {
  const { window, page } = await host.open();
  const relay = (_: unknown, value: unknown) => window.webContents.send('back', value);
  host.shell.messaging.on('order-send', relay);
  host.shell.messaging.handle('order-invoke', relay);

  const order = await page.evaluate(async () => {
    const seen: unknown[] = [];
    probe.messaging.on('back', (_, value) => seen.push(value));
    for (let index = 0; index < 200; index++) {
      // Multiples of 3 go as requests with 200,000 bytes, the others as small sends. A small
      // message must not overtake a large one started before it.
      if (index % 3) probe.messaging.send('order-send', index);
      else void probe.messaging.invoke('order-invoke', index, new Uint8Array(200_000));
    }
    // Only this last request is awaited. Its push carries 200, so the page should have seen the
    // 201 values from 0 to 200 by the time it is answered.
    await probe.messaging.invoke('order-invoke', 200);
    return seen;
  });

  expect(order).toEqual([...Array(201).keys()]);
});

test('rejects a request whose handler throws or is missing, and refuses a second handler', async ({
  host,
}) => {
  const { page } = await host.open();
  host.shell.messaging.handle('fails', () => Promise.reject(new Error('No such song')));

  await expect(page.evaluate(() => probe.messaging.invoke('fails'))).rejects.toThrow('No such song');
  await expect(page.evaluate(() => probe.messaging.invoke('nobody'))).rejects.toThrow('No handler');
  // The second registration throws at once, in the caller, not when a request arrives.
  expect(() => host.shell.messaging.handle('fails', () => {})).toThrow();
});

test('names the sender as the host knows it, and hears no frame and no unbridged window', async ({
  host,
}) => {
  const [first, second] = [await host.open(), await host.open()];
  // The empty preferences replace the default ones that name the bridge script, so this page has
  // no probe.
  const unbridged = await host.open({ webPreferences: {} });
  host.shell.messaging.handle('who', ({ sender, senderFrame }) => [
    sender.id,
    senderFrame?.url.split('?')[0],
  ]);

  for (const { window, page } of [first, second]) {
    const sender = await page.evaluate(() => probe.messaging.invoke('who'));
    expect(sender).toEqual([window.webContents.id, pathToFileURL(host.pagePath).href]);
  }
  expect(await unbridged.page.evaluate(() => typeof probe)).toBe('undefined');

  const heard: unknown[] = [];
  host.shell.messaging.on('forged', (_, from) => heard.push(from));
  await first.page.evaluate(async () => {
    const frame = document.body.appendChild(
      Object.assign(document.createElement('iframe'), { src: 'probe.html' }),
    );
    await new Promise((resolve) => frame.addEventListener('load', resolve));
    const send = Reflect.get(frame.contentWindow ?? {}, '__orvaneSend');
    // The message is sent from the frame's own timer, and a second timer with the same delay
    // finishes after it. Only then does the page send its own, so a list holding just 'page' means
    // the frame's message was ignored, not late.
    frame.contentWindow?.setTimeout(send, 0, '{"channel":"forged","args":["array",["frame"]]}');
    await new Promise((resolve) => frame.contentWindow?.setTimeout(resolve, 0));
    probe.messaging.send('forged', 'page');
  });
  await expect.poll(() => heard).toEqual(['page']);
});

test('never hands the answer to an old document to the one that replaced it', async ({ host }) => {
  const { page } = await host.open();
  const answers: ((value: string) => void)[] = [];
  // Keeps each request open and collects its resolver: index 0 belongs to the document before the
  // reload, index 1 to the one after it.
  host.shell.messaging.handle('slow', () => new Promise((resolve) => answers.push(resolve)));

  await page.evaluate(() => void probe.messaging.invoke('slow'));
  await page.reload();
  const answer = page.evaluate(() => probe.messaging.invoke('slow'));
  await expect.poll(() => answers.length).toBe(2);
  // The old answer goes first, so it would win if it reached the new document.
  answers[0]?.('old');
  answers[1]?.('new');

  expect(await answer).toBe('new');
});

test('hears nothing more from a page whose window has closed', async ({ host }) => {
  const { window, page } = await host.open();
  let heard = 0;
  host.shell.messaging.on('still-here', () => heard++);
  await page.evaluate(() => void setInterval(() => probe.messaging.send('still-here'), 1));
  await expect.poll(() => heard).toBeGreaterThan(0);

  window.destroy();
  // No await stands between destroying the window and reading the count, so no message can be
  // handled in between.
  const heardBefore = heard;
  await expect.poll(() => page.isClosed()).toBe(true);
  expect(heard).toBe(heardBefore);
});
