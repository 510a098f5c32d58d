import type { Page, Route } from 'playwright-core';
import type { ServedCloud } from '../../dev/cloud/node/served-cloud';
import { startRestService } from '../../dev/rest-service/rest-service';
import { deploymentSettings } from '../../src/core/environment/deployment-settings';
import { serveVideoService } from '../support/video-service';
import { contentBase, places } from './data';
import { createEverything } from './experience';
import { siteAddress } from './scenes';

/** What the sensors report in a browser. */
export const noSerialPorts = /USB Serial Service is not availble|Nexmosphere is not supported/;

const tile =
  '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><path d="M0 0h256v256H0z" fill="#cde" stroke="#468"/></svg>';

/** Publishes the experience, and answers all that it asks of the world, until `goAway`. */
export async function serveEverything(page: Page, cloud: ServedCloud) {
  const context = page.context();
  const rest = await startRestService();
  const videoService = await serveVideoService(page);
  rest.list('places').push(...places);
  cloud.contentBases.publish(contentBase.id, contentBase.content);
  cloud.socialProxy.post('#moon rises');

  let isThere = true;
  const answer = (route: Route, contentType: string, body: string) =>
    isThere
      ? route.fulfill({ contentType, body, headers: { 'access-control-allow-origin': '*' } })
      : route.abort();
  await context.route(`${deploymentSettings.maps.mapboxTiles}/**`, (route) =>
    answer(route, 'image/svg+xml', tile),
  );
  await context.route(`${siteAddress}/*`, (route) => {
    const { pathname } = new URL(route.request().url());
    return answer(route, 'text/html', `<a href="second">Second</a> Page ${pathname}`);
  });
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
    goAway() {
      isThere = videoService.isReachable = false;
      cloud.fail('refuse');
      rest.close();
    },
  };
}
