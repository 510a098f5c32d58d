import { pointAtStandIn } from './stand-in-addresses';

/** Filled in by `npm start` only. Nothing at run time may name a host: passwords would go there. */
declare const KORVEL_CLOUD_PORT: number | undefined;

/**
 * Where this player finds the services of its maker. A deployment changes this file and nothing else.
 * The addresses of services have no path and no slash at their end.
 */
export const deploymentSettings = {
  /** Accounts, experiences, settings, diagnostics, versions. */
  playerApi: {
    dev: 'https://api.dev.korvel.example',
    int: 'https://api.int.korvel.example',
    prod: 'https://api.korvel.example',
  },
  /** Where the player API exchanges the stored tokens for a new API token. */
  sessionRenewalPath: '/license/refresh',
  /** Also serves the web build: a page from one of these hosts uses that host's environment. */
  webApplication: {
    dev: 'https://play.dev.korvel.example',
    int: 'https://play.int.korvel.example',
    prod: 'https://play.korvel.example',
  },
  /** Also gives out the tokens for headless content. */
  licenses: {
    dev: 'https://licenses.dev.korvel.example',
    int: 'https://licenses.int.korvel.example',
    prod: 'https://licenses.korvel.example',
  },
  relay: {
    dev: 'https://relay.dev.korvel.example',
    int: 'https://relay.int.korvel.example',
    prod: 'https://relay.korvel.example',
  },
  // The following have one address for "dev" and "int".
  accountPortal: {
    test: 'https://account.test.korvel.example',
    production: 'https://account.korvel.example',
  },
  analytics: {
    test: 'https://analytics.test.korvel.example',
    production: 'https://analytics.korvel.example',
  },
  monitoring: {
    test: 'https://monitoring.test.korvel.example',
    production: 'https://monitoring.korvel.example',
  },
  socialProxy: {
    test: 'https://social.test.korvel.example',
    production: 'https://social.korvel.example',
  },
  headlessContentApi: {
    test: 'https://content-api.test.korvel.example',
    production: 'https://content-api.korvel.example',
  },
  headlessContentFiles: {
    test: 'https://content.test.korvel.example',
    production: 'https://content.korvel.example',
  },
  /** What a player installs when it is told to update and not to what: a package, and a release's folder. */
  playerUpdates: {
    brightSign: 'https://downloads.korvel.example/player/brightsign/autorun.zip',
    windows: 'https://downloads.korvel.example/player/windows/',
  },
  /** The experiences that recorded test scenarios are replayed on. */
  scenarioStorage: 'https://scenarios.korvel.example',
  /** Replays recorded scenarios on every player that starts, and asks no credentials. Empty: no link. */
  testService: '',
  /** Where the login screen sends whoever has forgotten their password. */
  passwordResetPage: 'https://account.korvel.example/password-reset',
  /** Tells people whether the services above are up. */
  statusPage: 'https://status.korvel.example',
  /** What the in-app browser shows when it is opened without an address. */
  homePage: 'https://www.korvel.example',
  /** Explains to authors what they can enter. */
  help: 'https://help.korvel.example',
  /** What is new in each version of the player. */
  releaseNotes: 'https://help.korvel.example/release-notes',
  /** An account whose address ends in one of these is offered the examples. */
  staffAccountEndings: ['@korvel.example', '@staff.korvel.example', '.korvel-demo', '.korvel-test'],
  /** One folder of pictures for each icon package. */
  weatherIcons: 'https://weather-icons.korvel.example',
  /** Takes the crash reports: "https://<key>@<host>/<project>". Without it the player sends none. */
  crashReports: '',
  /** The name of the host from which developers serve a player to debug it. */
  localPlayerHost: 'local-player.korvel.example',
  // Services of others.
  /** The credentials are for maps that bring none: packaged players and the web build have a token each. */
  maps: {
    mapboxTiles: 'https://api.mapbox.com',
    mapboxSignUp: 'https://www.mapbox.com/signup',
    bingMetadata: 'https://dev.virtualearth.net/REST/v1/Imagery/Metadata/',
    bingSignUp: 'https://www.bingmapsportal.com',
    MAPBOX_TOKEN_STRANDEL: '',
    MAPBOX_TOKEN_WEB: '',
    BING_MAPS_TOKEN: '',
  },
  urlShortener: 'https://tinyurl.com',
  videoService: 'https://www.youtube.com',
  avatars: 'https://www.gravatar.com',
};

if (typeof KORVEL_CLOUD_PORT === 'number') {
  pointAtStandIn(deploymentSettings, KORVEL_CLOUD_PORT);
}
