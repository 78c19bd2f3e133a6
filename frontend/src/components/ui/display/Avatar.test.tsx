/*
 * Checks through the rendered `img` when a picture is shown: not for an http address, nor after a
 * load error, but again once the picture changes.
 */
import { fireEvent, render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Avatar } from '..';

const picture = () => document.querySelector('img');
const avatarAt = (url: string, sha256 = 'first') => <Avatar size={44} avatar={{ url, sha256 }} />;

test('a picture is never fetched unencrypted, and one that fails does not bar the next', () => {
  const { rerender } = render(avatarAt('http://example.org/me.png'));
  expect(picture()).toBeNull();

  rerender(avatarAt('https://example.org/me.png'));
  fireEvent.error(picture() ?? expect.unreachable('The picture is not shown'));
  expect(picture()).toBeNull();

  // The address is the same; the new hash alone must bring the picture back.
  rerender(avatarAt('https://example.org/me.png', 'second'));
  expect(picture()).not.toBeNull();
});
