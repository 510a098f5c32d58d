/*
 * Checks which types are requested from the resolver when the imports have already registered some
 * of them.
 */
import { ComponentResolverService } from '../../elements/component-resolver-service';
import '../../runtime/interface-assets/global-variable';
import '../../runtime/interface-assets/hcms-asset';
import { importAssetsAndCollections } from './view-modules';

afterEach(() => {
  vi.restoreAllMocks();
});

it('asks for the protocol of a content base, and for the interface asset inside a data feed', async () => {
  const load = vi.spyOn(ComponentResolverService, 'importComponentForType').mockResolvedValue(true);
  await importAssetsAndCollections({
    interfaceAssets: [{ type: 'GlobalVariable' }, { type: 'HCMSBase' }],
    scenes: [{ items: [{ dataSource: { configuration: { type: 'Timetable' } } }] }],
  });
  // `GlobalVariable` is registered and left out. `HCMSBase` is still requested because its
  // protocol comes late, and `Timetable` is found through `dataSource.configuration`.
  expect(load.mock.calls.flat()).toEqual(['HCMSBase', 'Timetable']);
});
