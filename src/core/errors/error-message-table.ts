import { deploymentSettings } from '../environment/deployment-settings';
import { ErrorCode } from './error-code';

/** Texts may hold placeholders such as "{data.xpName}". */
export interface ErrorTexts {
  title: string;
  /** Plain text, unless the entry says otherwise. */
  message: string;
  /** For reports of one line; the message serves when absent. */
  shortMessage?: string;
  /** Shown by the error screen of a shared experience. */
  icon?: string;
}

const agentTitle = 'Player Agent error';
const loadingTitle = 'Experience loading error';
const downloadTitle = 'Experience download error';
const listTitle = 'Unable to refresh the experience list';

const loadingFailed =
  'An error occurred while attempting to load this experience. Please contact our Support Team.';
const cacheCorrupted =
  'The cache used by this experience seems to be corrupted. Please delete and re-download the experience.';
const downloadRefused =
  'Player was unable to download this experience. Please restart Player and try again or contact our Support Team.';

/** What people read about an error. Some codes only steer the code and have no texts. */
export const ErrorMessageTable: Readonly<Partial<Record<ErrorCode, ErrorTexts>>> = {
  [ErrorCode.JobStartConflict_11001]: {
    title: agentTitle,
    message: 'A concurrent job with higher priority was run instead',
  },
  [ErrorCode.JobSkipped_11002]: {
    title: agentTitle,
    message: 'Unable to run the job because player was not started',
  },
  [ErrorCode.JobXpNotFound_11003]: {
    title: agentTitle,
    message: "Cannot find experience '{data.xpName}'",
  },
  [ErrorCode.JobCronParsingFailed_11010]: {
    title: agentTitle,
    message: 'Unable to compute next job run dates',
  },
  [ErrorCode.JobRestartFailed_11011]: {
    title: agentTitle,
    message: 'Unable to restart player',
  },
  [ErrorCode.JobExperienceDownloadFailed_11012]: {
    title: 'Experience Download Error',
    message: 'Experience download failed - network issue',
  },
  [ErrorCode.JobFailedPlayerExit_11015]: {
    title: 'Player Agent Error',
    message: 'Player was stopped while the job was running',
  },

  [ErrorCode.XPNotFound_20201]: {
    title: 'Incomplete URL',
    message: "The URL you entered is incomplete. Make sure you've copied the entire URL correctly.",
  },
  [ErrorCode.XPRequestAccessFailed_20203]: {
    title: 'Unknown Error',
    message:
      "Something went wrong but we're not sure what.\nPlease reload the webpage to try again.",
    icon: 'general_error',
  },
  [ErrorCode.XPRequestAccessRetriesFailed_20205]: {
    title: 'Device is offline',
    message:
      "It looks like you're offline. Make sure this device is online and then try to reload the webpage.",
    icon: 'offline',
  },

  [ErrorCode.UpdatePlayerFailed_20301]: {
    title: 'Unable to update Player',
    message:
      'An error occurred while updating Player.\nPlease try again or contact our Support Team.',
    shortMessage: 'Update Player Failed',
  },
  [ErrorCode.GetExperiencesListFailed_20302]: {
    title: listTitle,
    message:
      'It looks like this device is offline, preventing refresh of the experience list.\n' +
      'Check your Internet connection, then try again.',
  },
  // The only message written as HTML.
  [ErrorCode.GetExperiencesListFailedFromVexa_20303]: {
    title: listTitle,
    message:
      'Something is preventing this Player from accessing our servers. ' +
      'Please check this device’s Internet connection. We also suggest you visit the ' +
      `<a href="${deploymentSettings.statusPage}" target="_blank">Korvel Status page</a>.`,
  },

  [ErrorCode.CacheMigrationFailed_20401]: { title: loadingTitle, message: cacheCorrupted },
  [ErrorCode.ExperienceConversionFailed_20402]: {
    title: loadingTitle,
    message:
      'This experience appears to require an older version of Player. Please contact our Support Team.',
    shortMessage: "experience '{data.xpName}' cannot be played.",
  },
  [ErrorCode.ExperienceDeserializationFailed_20403]: {
    title: loadingTitle,
    message: loadingFailed,
  },
  [ErrorCode.ExperienceLoadingFailed_20404]: { title: loadingTitle, message: loadingFailed },
  [ErrorCode.ExperienceDownloadFailed_20405]: {
    title: downloadTitle,
    message:
      'Player was unable to download this experience.\nPlease try again or contact our Support Team.',
  },
  [ErrorCode.ExperienceCacheCorrupted_20406]: { title: loadingTitle, message: cacheCorrupted },
  [ErrorCode.CacheDeletionFailed_20407]: {
    title: 'Experience deletion error',
    message:
      'Player was unable to delete this experience. Please try again or contact our Support Team.',
  },
  [ErrorCode.ExperienceAccessDenied_20408]: { title: downloadTitle, message: downloadRefused },
  [ErrorCode.ExperienceDownloadOffline_20409]: {
    title: downloadTitle,
    message:
      'It looks like this device is offline, preventing experience download.\n' +
      'Please check the Internet connection, then try again.',
    shortMessage: 'Experience download failed - player is offline',
  },
  [ErrorCode.ExperienceDownloadNetworkIssues_20410]: {
    title: downloadTitle,
    message:
      'Player was unable to download this experience.\n' +
      'Please check the Internet connection, then try again.',
    shortMessage: 'Experience download failed - network issue',
  },
  [ErrorCode.ExperienceGetCredentialsFailed_20411]: {
    title: downloadTitle,
    message: downloadRefused,
    shortMessage: 'Experience download failed',
  },
};
