import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { EnvironmentService } from '../../core/environment/environment-service';

export function toSocialProxyAddress(path: string): string {
  return PlayerAPIService.getSocialProxyEndpoint(path, EnvironmentService.environment);
}

/** A failure status fails too: a gateway's error page is no answer. */
export async function askSocialProxy(address: string, options: RequestInit): Promise<Response> {
  const response = await fetch(address, options);
  if (!response.ok) {
    throw new Error(`${address} answered with the status ${response.status}.`);
  }
  return response;
}
