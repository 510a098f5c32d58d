/** Filled in by the build. */
declare const KORVEL_VERSION: string;

/** The package's main entry is CommonJS and three times as large. */
declare module 'simple-keyboard/build/index.modern.esm.js' {
  export { SimpleKeyboard } from 'simple-keyboard';
}
