/*
 * Builds the tile source of a map for one of two providers and pairs it with the number of lower
 * zoom levels to preload, in the shape that RendererMap.setTiles takes. The display mode selects
 * the imagery through a table for each provider. Both creators get their credential from
 * chooseCredential, which prefers the author's own and otherwise takes the one of the deployment.
 */
import BingMaps from 'ol/source/BingMaps.js';
import type TileImage from 'ol/source/TileImage.js';
import XYZ from 'ol/source/XYZ.js';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { LoggerService } from '../../../core/logging/logger-service';
import type { MapCollection } from './map-collection';
import { EMapDisplayMode, EMapLanguage } from './map-enumerations';

const mapboxStyles = {
  [EMapDisplayMode.Map]: 'streets-v9',
  [EMapDisplayMode.Satellite]: 'satellite-v9',
  [EMapDisplayMode.SatelliteWithLabels]: 'satellite-streets-v9',
};

const bingImagerySets = {
  [EMapDisplayMode.Map]: 'RoadOnDemand',
  [EMapDisplayMode.Satellite]: 'Aerial',
  [EMapDisplayMode.SatelliteWithLabels]: 'AerialWithLabelsOnDemand',
};

/**
 * A language without an entry here yields undefined on lookup, so a caller needs a culture to fall
 * back on.
 */
export const bingCultures = new Map([
  [EMapLanguage.English, 'en-US'],
  [EMapLanguage.French, 'fr-FR'],
  [EMapLanguage.German, 'de-de'],
  [EMapLanguage.Italian, 'it-it'],
  [EMapLanguage.Spanish, 'es-ES'],
  [EMapLanguage.Dutch, 'nl-BE'],
]);

export interface Tiles {
  source: TileImage;
  /** How many of the lower zoom levels are loaded too. */
  preload: number;
}

export function createMapboxTiles(map: MapCollection): Tiles {
  const { mapboxTiles, MAPBOX_TOKEN_STRANDEL, MAPBOX_TOKEN_WEB } = deploymentSettings.maps;
  const defaultToken = EnvironmentService.isPackagedApplication()
    ? MAPBOX_TOKEN_STRANDEL
    : MAPBOX_TOKEN_WEB;
  const token = chooseCredential('Mapbox', map.mapboxToken, defaultToken);
  const source = new XYZ({
    url: `${mapboxTiles}${getMapboxStylePath(map)}?access_token=${token}`,
    attributions: '© Mapbox, © OpenStreetMap',
    tileSize: 256,
    crossOrigin: 'anonymous',
  });
  return { source, preload: 0 };
}

export function createBingTiles(map: MapCollection, culture: string): Tiles {
  const { bingMetadata, BING_MAPS_TOKEN } = deploymentSettings.maps;
  const source = new BingMaps({
    url: bingMetadata,
    key: chooseCredential('Bing Maps', map.bingMapsKey, BING_MAPS_TOKEN),
    imagerySet: bingImagerySets[map.displayMode],
    culture,
  });
  // With Infinity, tiles of all lower levels are loaded too, so a coarse picture can stand in
  // while sharp tiles arrive.
  return { source, preload: Infinity };
}

/** As it is written into an address. */
function chooseCredential(
  provider: string,
  own: string | null | undefined,
  fallback: string,
): string {
  if (!own) {
    LoggerService.warn('player', `Map renderer, ${provider}: `, 'using default token');
  }
  // An empty string falls through to the default just as null does. Encoding keeps a character
  // such as & from ending the query parameter: a&b becomes a%26b.
  return encodeURIComponent(own || fallback);
}

/** A style of the author's own makes the display mode irrelevant. */
function getMapboxStylePath({ mapboxStyleUrl, displayMode }: MapCollection): string {
  const style = /mapbox:\/\/styles\/([\w-]+\/[\w-]+)/.exec(mapboxStyleUrl ?? '')?.[1];
  // A style reference ending in studio/night yields studio/night for the styles path. Other
  // non-empty text is put into the v4 path as it stands. Only without either does the display mode
  // decide.
  return mapboxStyleUrl && !style
    ? `/v4/${mapboxStyleUrl}/{z}/{x}/{y}.jpg80`
    : `/styles/v1/${style ?? `mapbox/${mapboxStyles[displayMode]}`}/tiles/256/{z}/{x}/{y}`;
}
