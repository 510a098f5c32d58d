import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../../core/environment/environment-service';

/** Gives the page another address until the test ends, for instance "?id=12" or "#/player?id=12". */
export function setPageAddress(address: string): void {
  const former = window.location.href;
  window.history.replaceState(null, '', `/${address}`);
  onTestFinished(() => {
    window.history.replaceState(null, '', former);
    // The service would go on answering from the parameters that it read last.
    EnvironmentService.getUrlParams();
  });
}
