/** Every failure that a user, the remote-management agent or the crash reports hear of. */
export enum ErrorCode {
  // Remote-management jobs.
  JobStartConflict_11001 = 11001,
  JobSkipped_11002 = 11002,
  JobXpNotFound_11003 = 11003,
  JobCronParsingFailed_11010 = 11010,
  JobRestartFailed_11011 = 11011,
  JobExperienceDownloadFailed_11012 = 11012,
  JobFailedPlayerExit_11015 = 11015,

  // Access to a shared experience.
  XPNotFound_20201 = 20201,
  XPAuthorizationRequired_20202 = 20202,
  XPRequestAccessFailed_20203 = 20203,
  XPIncorrectUrl_20204 = 20204,
  XPRequestAccessRetriesFailed_20205 = 20205,

  // Player update and experience list.
  UpdatePlayerFailed_20301 = 20301,
  GetExperiencesListFailed_20302 = 20302,
  GetExperiencesListFailedFromVexa_20303 = 20303,

  // Experience cache, conversion, loading and download.
  CacheMigrationFailed_20401 = 20401,
  ExperienceConversionFailed_20402 = 20402,
  ExperienceDeserializationFailed_20403 = 20403,
  ExperienceLoadingFailed_20404 = 20404,
  ExperienceDownloadFailed_20405 = 20405,
  ExperienceCacheCorrupted_20406 = 20406,
  CacheDeletionFailed_20407 = 20407,
  ExperienceAccessDenied_20408 = 20408,
  ExperienceDownloadOffline_20409 = 20409,
  ExperienceDownloadNetworkIssues_20410 = 20410,
  ExperienceGetCredentialsFailed_20411 = 20411,

  // Fetching.
  FetchNotCacheableResponseError_20501 = 20501,
  FetchDownloadFileImpossible_20502 = 20502,
  FetchDownloadFileError_20503 = 20503,
}
