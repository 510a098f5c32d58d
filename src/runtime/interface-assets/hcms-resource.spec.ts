/*
 * Checks that one and the same resource gives its plain or its signed address, depending on the
 * kind of application at the moment it is turned into text.
 */
import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../../core/environment/environment-service';
import { getContentHost } from '../../loading/download/hcms-media';
import { HCMSMediasService } from '../../loading/download/hcms-medias-service';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { HCMSResource } from './hcms-resource';

describe('HCMSResource', () => {
  it('is signed only where media are streamed', async () => {
    useDevice();
    answerCloudRequests(() => ({ signedUrl: 'key=1', expireDelay: 60_000 }));
    HCMSMediasService.addHcmsProtocol('B7', { updateDownloadProgress: () => undefined });
    onTestFinished(() => HCMSMediasService.dispose('B7'));
    // Turning a resource into text can't wait for a request, so the signature has to be fetched
    // beforehand.
    await HCMSMediasService.getSignedUrlForMedias('B7');
    const address = `${getContentHost()}/bucket/B7/media/images/M1/a.jpg`;
    const resource = new HCMSResource(address, 'B7');
    expect(String(resource)).toBe(address);

    EnvironmentService.applicationKind = 'embedded-experience';

    expect(String(resource)).toBe(`${address}?key=1`);
    // A missing address stays empty and gets no signature, even where media are streamed.
    expect(String(new HCMSResource(undefined, 'B7'))).toBe('');
  });
});
