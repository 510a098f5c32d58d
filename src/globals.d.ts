/** Filled in by the build. */
declare const KORVEL_VERSION: string;
