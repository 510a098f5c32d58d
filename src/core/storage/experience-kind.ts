/** Where an experience of the account comes from. */
export enum EExperienceKind {
  /** The account's own. */
  MINE = 'MINE',
  SHAREDWITHME = 'SHAREDWITHME',
  /** Offered as an example. */
  MARKET = 'MARKET',
}
