/** The kinds of cached content; each has a cache area of its own. */
export enum CachedDataType {
  /** Downloaded files. */
  File = 'file',
  /** Responses of data requests. */
  Request = 'request',
  /** The files of an experience. */
  Experience = 'experience',
  /** Files of headless content. */
  HCMS = 'hcms',
}
