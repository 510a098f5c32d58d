/*
 * Checks the memory limit for downloads against a replaced heap report: 500 MiB without one,
 * otherwise a quarter of the free heap, kept between 50 and 1024 MiB.
 */
import { onTestFinished } from 'vitest';
import { PlatformsUtils } from './platforms-utils';

it.each([
  { memory: undefined, limit: 500 },
  { memory: { jsHeapSizeLimit: 1000, totalJSHeapSize: 200 }, limit: 200 },
  { memory: { jsHeapSizeLimit: 1000, totalJSHeapSize: 990 }, limit: 50 },
  { memory: { jsHeapSizeLimit: 9000, totalJSHeapSize: 0 }, limit: 1024 },
])('lets downloads hold $limit MiB when the heap is $memory', ({ memory, limit }) => {
  const mebibyte = 1024 * 1024;
  const value = memory && {
    jsHeapSizeLimit: memory.jsHeapSizeLimit * mebibyte,
    totalJSHeapSize: memory.totalJSHeapSize * mebibyte,
  };
  // Configurable, because the property could not be deleted after the test otherwise.
  Object.defineProperty(performance, 'memory', { value, configurable: true });
  onTestFinished(() => {
    Reflect.deleteProperty(performance, 'memory');
  });
  expect(PlatformsUtils.getAvailableMemoryLimit(0.25)).toBe(limit * mebibyte);
});
