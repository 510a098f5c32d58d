/** The cloud environments. */
export enum PlayerEnvironment {
  Development = 'dev',
  Integration = 'int',
  Production = 'prod',
}
