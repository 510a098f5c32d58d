/*
 * Answers the map's tile requests in the browser context, so that a test sees which tiles were
 * asked for without a network.
 */
import type { Page } from 'playwright-core';
import { deploymentSettings } from '../../src/core/environment/deployment-settings';

/** Each tile is a frame that shows its address. */
export function serveTiles(page: Page) {
  return page.context().route(`${deploymentSettings.maps.mapboxTiles}/**`, (route) => {
    // The three numbers right before the query: "/3/4/2?a=b" gives "3/4/2".
    const tile = /\d+\/\d+\/\d+(?=\?)/.exec(route.request().url())?.[0];
    return route.fulfill({
      contentType: 'image/svg+xml',
      headers: { 'access-control-allow-origin': '*' },
      body: `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><rect width="256" height="256" fill="#cde" stroke="#468"/><text x="9" y="20" fill="#468">${tile}</text></svg>`,
    });
  });
}
