/** The requests that a cloud worker answers. */
export enum AgentActionType {
  /** Always the first one; tells the worker which application it serves. */
  InitializeEnvironment = 0,
  /** Answered only by the worker of a shared experience. */
  GetMemoryLogs = 1,
  Login = 2,
  /** Answers from the stored tokens, and renews the API token in the background. */
  RestoreSession = 3,
  Logout = 4,
  GetAccountInfo = 5,
  GetExperiences = 6,
  /** The credentials for the files of an experience. */
  GetStorageToken = 7,
  InitializeAgentWorker = 8,
  SetJobProgress = 9,
  SendEvent = 10,
  /** Without parameters the last status is sent again. */
  SetFullStatus = 11,
  Snapshot = 12,
  ListJobs = 13,
  /** Answered only by the worker of a shared experience. */
  RequestAccess = 15,
  /** Answered only by the worker of a shared experience. */
  UpdateBrowserStatus = 16,
  GetHCMSManifests = 17,
  GetHCMSSignedUrlForMedias = 18,
  GetHCMSRefreshRate = 19,
  SendDatapoints = 20,
  StopSendingDatapoints = 21,
  FlushDatapoints = 22,
  SendEmail = 23,
  ResumeSendingEmails = 24,
  StopSendingEmails = 25,
  UpdateSettings = 26,
  /** The worker writes the answer into the settings database. */
  GetSettings = 27,
  GetCredentialsZorvanet = 28,
}
