import { EnvironmentService } from '../../core/environment/environment-service';
import { Resource } from '../../core/resources/resource';
import { HCMSMediasService } from '../../loading/download/hcms-medias-service';

/** A medium of a headless-content base. */
export class HCMSResource extends Resource {
  static override readonly className: string = 'HCMSResource';

  constructor(
    address: string | null | undefined,
    readonly hcmsBaseId: string,
  ) {
    super(address ?? '');
  }

  /** Only media that are streamed need a signature; the others have been downloaded. */
  override toString(): string {
    const isDownloaded = EnvironmentService.isCaching() || EnvironmentService.isScrivelPlayMode;
    return isDownloaded ? this.url : HCMSMediasService.signUrl(this.url, this.hcmsBaseId);
  }
}
