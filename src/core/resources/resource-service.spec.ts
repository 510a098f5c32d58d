/*
 * Checks the register of an experience's files, the signing of their addresses and the copies that
 * the experience has changed. The register and the credentials are shared by the whole module, so
 * each test must leave them empty for the next one. Changed files go through the real database
 * record of experience 12: saving writes into it, and reading weighs its date against the
 * publication date found in the register.
 */
import type { ElementLike } from '../declaration/brands';
import { EnvironmentService } from '../environment/environment-service';
import { ExperienceService } from '../experience/experience-service';
import { Platform } from '../platform/platform';
import { DatabaseService } from '../storage/database-service';
import { Resource } from './resource';
import { ResourceService } from './resource-service';

const base = 'https://host/12';
/**
 * Percent-encoded: its last part decodes to "Prices -20%.xlsx", whose bare percent sign is no
 * valid escape if decoded once more.
 */
const workbook = `${base}/files/Prices%20-20%25.xlsx`;
const experience = ExperienceService.getInstance();

// Clearing keeps the credentials, so the signing tests remove theirs themselves.
afterEach(() => {
  ResourceService.clear();
});

describe('signing', () => {
  const tokens = { 'CloudFront-Policy': 'p', 'CloudFront-Signature': 's' };
  beforeEach(() => {
    ResourceService.setCredentials(base, tokens);
  });
  afterEach(() => {
    ResourceService.clearCredentials(base);
  });

  it('adds the credentials to the addresses below their prefix, and removes them', () => {
    // The old Policy is replaced where it stands, not doubled, and Signature is appended; both
    // lose their "CloudFront-" prefix.
    const signed = ResourceService.signUrl(new URL(`${base}/a.png?Policy=old`));
    expect(signed).toBe(`${base}/a.png?Policy=p&Signature=s`);
    expect(ResourceService.unsignUrl(signed)).toBe(`${base}/a.png`);
  });

  // The first address begins with the prefix, but a "3" follows where a slash, a question mark, a
  // hash or the end must come. "a b.png" would make the URL constructor throw, so it has to be
  // returned before it is parsed.
  it.each([`${base}3/a.png`, 'https://other/12/a.png', 'a b.png', null])(
    'leaves %s as it is',
    (address) => {
      expect(ResourceService.signUrl(address)).toBe(address);
      expect(ResourceService.unsignUrl(address)).toBe(address);
    },
  );
});

it('finds a resource by the address of any of its files', () => {
  const dependencies = [{ uri: 'data.xlsx' }];
  const resource = { korvelId: 1, uri: 'a.png', dependencies, alternates: [{ uri: 'small.png' }] };
  ResourceService.register(resource);
  expect(ResourceService.searchResourceByUri('a.png')).toBe(resource);
  expect(ResourceService.searchResourceByUri('small.png')).toBeUndefined();
  expect(ResourceService.searchResourceByUri('small.png', true)?.uri).toBe('small.png');
  expect(ResourceService.searchResourceByUri('data.xlsx', true)).toBe(dependencies[0]);
  ResourceService.unregister(resource);
  expect(ResourceService.getResource(1)).toBeUndefined();
});

it('finds the assets that show an address', () => {
  const [first, second, third, fourth] = ['1', '2', '3', '4'].map(
    (name) => ({ name }) as ElementLike,
  );
  // Registered before the assets, because a Resource looks up its record once, in its constructor.
  ResourceService.register({ korvelId: 1, uri: `${base}/a.png` });
  ResourceService.registerAsset(first, new Resource(`${base}/a.png?Policy=old`));
  ResourceService.registerAsset(second, `${base}/a.png?Policy=p`);
  ResourceService.registerAsset(third, new Resource('player://resources/1'));
  ResourceService.registerAsset(fourth, new Resource(`${base}/b.png`));

  // The first matches although its Policy differs, since queries are ignored for a Resource; the
  // second is the same text; the third matches through the file registered under 1.
  expect(ResourceService.findAssetsByResource(`${base}/a.png?Policy=p`)).toEqual([
    first,
    second,
    third,
  ]);
  ResourceService.unregisterAsset(first);
  // The second asset is a plain text, which must be equal or become equal by unsigning. Without
  // credentials nothing is removed from its query, so it no longer matches.
  expect(ResourceService.findAssetsByResource(`${base}/a.png`)).toEqual([third]);
});

describe('a file that the experience has changed', () => {
  const { platform, applicationKind } = EnvironmentService;
  const content = new Blob(['new']);
  // Registering under the same identifier replaces the former entry, so a second call acts as a
  // newer publication. The date sits on a dependency, which only the deep search finds.
  const publish = (lastModificationDate: string) => {
    const dependencies = [{ uri: workbook, lastModificationDate }];
    ResourceService.register({ korvelId: 1, uri: 'a.kvd', dependencies });
  };

  beforeEach(() => {
    // Both the key of the stored record and the text at which addresses are split to compare their
    // paths.
    experience.experienceId = '12';
  });
  afterEach(async () => {
    experience.reset();
    Object.assign(EnvironmentService, { platform, applicationKind });
    await DatabaseService.experiencesDB(EnvironmentService.environment).resources.clear();
  });

  it('replaces the published file until a newer one comes', async () => {
    expect(await ResourceService.getUpdatedResource(workbook)).toBeUndefined();
    publish('2020-01-01T00:00:00Z');
    await ResourceService.saveUpdatedResourceToIndexedDB(workbook, content);
    const updated = await ResourceService.getUpdatedResource(workbook);
    expect(await updated?.fileContent?.text()).toBe('new');
    expect(updated?.lastModificationDate).toBeTypeOf('number');

    // The stored content remains, but its update date is now earlier than the publication, so only
    // the published date is given.
    publish('2999-01-01T00:00:00Z');
    expect(await ResourceService.getUpdatedResource(workbook)).toEqual({
      lastModificationDate: '2999-01-01T00:00:00Z',
    });
  });

  it('replaces it too when the device believes to live before the publication', async () => {
    const database = DatabaseService.experiencesDB(EnvironmentService.environment);
    await database.resources.put({ [workbook]: { lastModificationDate: '2026-01-01' } }, '12');
    // With the clock at 0, the update date becomes the publication time plus one millisecond, just
    // enough to count as newer.
    const now = vi.spyOn(Date, 'now').mockReturnValue(0);
    await ResourceService.saveUpdatedResourceToIndexedDB(workbook, content);
    now.mockRestore();
    const updated = await ResourceService.getUpdatedResource(workbook);
    expect(await updated?.fileContent?.text()).toBe('new');
  });

  it('is not needed where the file itself can be written', async () => {
    publish('2020-01-01T00:00:00Z');
    await ResourceService.saveUpdatedResourceToIndexedDB(workbook, content);
    // Switched after saving: the content is in the database and newer, yet it is passed over.
    Object.assign(EnvironmentService, { platform: Platform.Desktop, applicationKind: 'player' });
    expect(await ResourceService.getUpdatedResource(workbook)).toEqual({
      lastModificationDate: '2020-01-01T00:00:00Z',
    });
  });

  it('is kept when another one is saved at the same time', async () => {
    // Both calls read, extend and write back the one record of experience 12. Without the
    // transaction, both could read it empty and the later write would drop the other file.
    await Promise.all(
      ['a', 'b'].map((address) => ResourceService.saveUpdatedResourceToIndexedDB(address, content)),
    );
    const database = DatabaseService.experiencesDB(EnvironmentService.environment);
    expect(Object.keys((await database.resources.get('12')) ?? {}).sort()).toEqual(['a', 'b']);
  });

  it('is found by the address of its cached copy', async () => {
    const cached = 'file:///cache/12/files/Prices -20%.xlsx';
    // Nothing is stored yet, so the address is merely decoded.
    expect(await ResourceService.getResourceOriginalUrl('a%20b/12')).toBe('a b/12');
    await ResourceService.saveUpdatedResourceToIndexedDB(workbook, content);
    // Both addresses are cut after "12" and decoded, which leaves "/files/Prices -20%.xlsx" on
    // either side.
    expect(await ResourceService.getResourceOriginalUrl(cached)).toBe(workbook);
    expect(await ResourceService.getResourceOriginalUrl('file:///cache/12/b.xlsx')).toBeUndefined();
    expect(await ResourceService.getResourceOriginalUrl('')).toBeUndefined();
  });
});
