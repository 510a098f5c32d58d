/**
 * Lists the choices a map offers, as the strings that its properties store.
 */
export enum EMapProvider {
  Mapbox = 'Mapbox',
  Bing = 'Bing',
}

export enum EMapDisplayMode {
  Map = 'Map',
  Satellite = 'Satellite',
  SatelliteWithLabels = 'Hybrid',
}

export enum EMapLanguage {
  English = 'English',
  French = 'French',
  German = 'German',
  Italian = 'Italian',
  Spanish = 'Spanish',
  Dutch = 'Dutch',
}
