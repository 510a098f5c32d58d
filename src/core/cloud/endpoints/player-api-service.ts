import { deploymentSettings } from '../../environment/deployment-settings';
import type { PlayerEnvironment } from '../../environment/player-environment';

type AddressByEnvironment = Readonly<Record<`${PlayerEnvironment}`, string>>;

/** The addresses of the cloud, the same for the page and its cloud worker. */
export class PlayerAPIService {
  static readonly API_URLS: AddressByEnvironment = deploymentSettings.playerApi;
  static readonly XP_WEB_URLS: AddressByEnvironment = deploymentSettings.webApplication;
  static readonly LICENSE_URLS: AddressByEnvironment = deploymentSettings.licenses;
  static readonly ZORVANET_URLS: AddressByEnvironment = deploymentSettings.relay;
  static readonly VEXA_URLS = createSharedTable(deploymentSettings.accountPortal);
  static readonly ANALYTICS_URLS = createSharedTable(
    deploymentSettings.analytics,
    '/analytics/records/player',
  );
  static readonly MONITORING_URLS = createSharedTable(deploymentSettings.monitoring, '/v2');
  static readonly SOCIAL_PROXY_URLS = createSharedTable(deploymentSettings.socialProxy);
  static readonly HCMS_API_URLS = createSharedTable(deploymentSettings.headlessContentApi);
  static readonly HCMS_URLS = createSharedTable(deploymentSettings.headlessContentFiles);
  static readonly QUILLON_URL = `${deploymentSettings.scenarioStorage}/vrk`;

  static getPlayerAPIUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.API_URLS[environment];
  }

  static getXpWebUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.XP_WEB_URLS[environment];
  }

  static getVexaUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.VEXA_URLS[environment];
  }

  static getLicenseUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.LICENSE_URLS[environment];
  }

  static getAnalyticsUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.ANALYTICS_URLS[environment];
  }

  static getMonitoringUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.MONITORING_URLS[environment];
  }

  static getHCMSApiUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.HCMS_API_URLS[environment];
  }

  static getHCMSUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.HCMS_URLS[environment];
  }

  static getZorvanetUrl(environment: PlayerEnvironment): string {
    return PlayerAPIService.ZORVANET_URLS[environment];
  }

  static getPlayerAPIEndpoint(path: string, environment: PlayerEnvironment): string {
    return joinPath(PlayerAPIService.API_URLS[environment], path);
  }

  static getXpWebEndpoint(path: string, environment: PlayerEnvironment): string {
    return joinPath(PlayerAPIService.XP_WEB_URLS[environment], path);
  }

  static getSocialProxyEndpoint(path: string, environment: PlayerEnvironment): string {
    return joinPath(PlayerAPIService.SOCIAL_PROXY_URLS[environment], path);
  }
}

/** For services whose "dev" and "int" environments are one. */
function createSharedTable(
  { test, production }: { test: string; production: string },
  path = '',
): AddressByEnvironment {
  return { dev: test + path, int: test + path, prod: production + path };
}

function joinPath(base: string, path: string): string {
  return path.startsWith('/') ? base + path : `${base}/${path}`;
}
