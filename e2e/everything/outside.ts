/*
 * Stands in for the world around the player: a REST service, map tiles, a video service, a small
 * web site and the contents of the cloud. `serveEverything` sets these up before it publishes,
 * because the address of the REST service becomes part of the experience. `goAway` then takes them
 * down, while the page itself stays open.
 */
import type { Page } from 'playwright-core';
import type { ServedCloud } from '../../dev/cloud/node/served-cloud';
import { startRestService } from '../../dev/rest-service/rest-service';
import { deploymentSettings } from '../../src/core/environment/deployment-settings';
import { serveTiles } from '../support/tiles';
import { serveVideoService } from '../support/video-service';
import { contentBase, places } from './data';
import { createEverything } from './experience';
import { siteAddress } from './scenes';

/** What the sensors report in a browser. */
export const noSerialPorts = /USB Serial Service is not availble|Nexmosphere is not supported/;

/** Publishes the experience, and answers all that it asks of the world, until `goAway`. */
export async function serveEverything(page: Page, cloud: ServedCloud) {
  const context = page.context();
  const rest = await startRestService();
  const videoService = await serveVideoService(page);
  rest.list('places').push(...places);
  cloud.contentBases.publish(contentBase.id, contentBase.content);
  cloud.socialProxy.post('#moon rises');

  await serveTiles(page);
  // The link is relative, so from "/home" it leads to "/second", whose page shows its own path.
  await context.route(`${siteAddress}/*`, (route) => {
    const { pathname } = new URL(route.request().url());
    const body = `<a href="second">Second</a> Page ${pathname}`;
    const headers = { 'access-control-allow-origin': '*' };
    return route.fulfill({ contentType: 'text/html', body, headers });
  });
  // The webcam in the scene "Media" would otherwise wait for a permission that nobody grants.
  await context.grantPermissions(['camera']);

  const publish = async (id?: string) => {
    const { stored, files } = await createEverything(rest.address, id);
    return cloud.storage.publish(stored, files).id;
  };
  return {
    id: await publish(),
    /** A copy under another identifier. */
    publish,
    rest,
    async goAway() {
      // Playwright asks the route that was added last first, so these refusals win over the
      // answers given above.
      for (const address of [deploymentSettings.maps.mapboxTiles, siteAddress]) {
        await context.route(`${address}/**`, (route) => route.abort());
      }
      videoService.isReachable = false;
      cloud.fail('refuse');
      rest.close();
    },
  };
}
