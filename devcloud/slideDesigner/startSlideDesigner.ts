/*
 * Offers the slide design over HTTP: it asks for the caller's account, then turns the sermon notes
 * into slides.
 */
import { designRequestSchema } from '@cloud/slideDesigner';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { designSlides } from './designSlides';

export function startSlideDesigner(cloud: ServiceFrame): void {
  cloud.route('POST /design-slides', (request) => {
    request.account();
    return { json: designSlides(request.read(designRequestSchema).sermonNotes) };
  });
}
