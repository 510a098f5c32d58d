import { Platform } from '../../../core/platform/platform';
import { CommonSystemInfoService } from '../../../core/platform/system-info-service';

/** Answers for phones and for plain browsers. Without a phone shell, the page is in a plain browser. */
export class MobileSystemInfoService extends CommonSystemInfoService {
  override platform: string = Platform.Web;
}
