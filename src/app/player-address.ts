import type { UrlParameters } from '../core/environment/url-parameters';

/** The route that plays an experience, with what it keeps of the parameters that led there. */
export function createPlayerAddress(
  experienceId: string,
  { isLocal, splashscreen }: UrlParameters,
  jobId?: string,
): string {
  return [
    `/player?id=${encodeURIComponent(experienceId)}`,
    isLocal ? '&local=true' : '',
    splashscreen ? '' : '&splashscreen=false',
    // The time makes each run of a job a new address.
    jobId ? `&job=${encodeURIComponent(jobId)}&t=${Date.now()}` : '',
  ].join('');
}
