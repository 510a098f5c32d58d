export type BuildKind = 'production' | 'integration' | 'development' | 'local';

/** The kind of a build, as its version tells it. */
export function getBuildKind(version: string): BuildKind {
  if (version.includes('-rc+')) {
    return 'integration';
  }
  if (version === '7.999.999-dev') {
    return 'local';
  }
  return version.includes('-') ? 'development' : 'production';
}
