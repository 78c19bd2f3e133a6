/*
 * Checks that the demo page runs a prop's action for a JSON request and turns away the same
 * request under another content type.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { startTestCloud } from '../testing/startTestCloud';
import { DemoPage } from './DemoPage';

it('plays a prop for its own page, and for no other', async () => {
  const { cloud } = await startTestCloud();
  const say = vi.fn();
  cloud.props.push({ name: 'Preacher', about: '', actions: () => ({ Say: say }), status: () => 'Speaking' });
  const page = new DemoPage(cloud);
  onTestFinished(() => page.close());
  const address = await page.open();

  const act = (type: string) =>
    fetch(`${address}/act`, {
      method: 'POST',
      headers: { 'Content-Type': type },
      body: JSON.stringify({ prop: 'Preacher', action: 'Say', text: 'Amen' }),
    });

  // The body is the same in both requests, so the content type alone decides. A foreign page may
  // send `text/plain` without a preflight.
  expect((await act('text/plain')).status).toBe(404);
  expect(say).not.toHaveBeenCalled();
  expect(await (await act('application/json')).json()).toMatchObject({
    props: expect.arrayContaining([
      expect.objectContaining({ name: 'Preacher', actions: ['Say'], status: 'Speaking' }),
    ]),
  });
  expect(say).toHaveBeenCalledWith('Amen');
});
