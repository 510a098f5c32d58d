import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';

/** What has arrived can't be kept: the disk may be full. No network is to blame for that. */
export class StorageFailure extends PlayerError {
  constructor(cause?: unknown) {
    super(ErrorCode.FetchDownloadFileError_20503, cause, 'Fail to store a file.');
  }
}
