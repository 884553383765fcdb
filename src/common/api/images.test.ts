/*
 * Checks the addresses built for a picture's resized copies, and null for no picture.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ImagesService } from './images';

afterEach(() => void vi.useRealTimers());

test('a picture in all its sizes', () => {
  // The frozen clock makes the `?1234` at the end predictable.
  vi.useFakeTimers({ now: 1234 });
  const urls = ImagesService.GetAllSizeURLs('https://images.example/Uploads/Users/ab12.jpg');
  expect(urls?.thumb).toBe('https://images.example/Uploads/Users/ab12/ab12_100w_100h_max.jpg?1234');
  expect(Object.keys(urls!)).toHaveLength(7);
  expect(ImagesService.GetAllSizeURLs(null)).toBeNull();
});
