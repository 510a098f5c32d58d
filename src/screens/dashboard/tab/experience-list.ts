/*
 * Keeps the experiences of a tab and works out which to show, in which order. A received list is
 * sorted by the chosen Sort, then narrowed by the search text and the checked categories, and the
 * result lands in the experiences signal. Whatever changes an input runs that same path again; a
 * choice by a person also calls onChoice first. What is downloaded is read from the database at
 * the time of use, so two runs can overlap, and a run number lets the latest one win.
 */
import { computed, signal } from '@angular/core';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { LoggerService } from '../../../core/logging/logger-service';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import { DatabaseService } from '../../../core/storage/database-service';

export const categories = ['On this device', 'In the cloud', 'To be downloaded'] as const;
type Category = (typeof categories)[number];

const collator = new Intl.Collator();
/**
 * A date that is missing or can't be parsed counts as 1970, so such an experience comes last under
 * "Newest". NaN would make the comparison meaningless.
 */
const timeOf = ({ lastModificationDate = '' }: ExperienceInfo) =>
  Date.parse(lastModificationDate) || 0;

/** One way to order the list, which remembers its direction while another is chosen. */
class Sort {
  readonly isReversed = signal(false);
  readonly label = computed(() => this.labels[this.isReversed() ? 1 : 0]);

  constructor(
    private readonly labels: [string, string],
    private readonly compare: (first: ExperienceInfo, second: ExperienceInfo) => number,
  ) {}

  apply(experiences: readonly ExperienceInfo[]): ExperienceInfo[] {
    // Sorting changes an array in place, so it works on a copy. Turning the result around also
    // swaps equals: zoo, twin becomes twin, zoo.
    const sorted = [...experiences].sort(this.compare);
    return this.isReversed() ? sorted.reverse() : sorted;
  }
}

/** The experiences of one tab, and those of them that the search and the categories leave, in order. */
export class ExperienceList {
  readonly sorts = [
    new Sort(['A-Z', 'Z-A'], (first, second) => collator.compare(first.name, second.name)),
    new Sort(['Newest', 'Oldest'], (first, second) => timeOf(second) - timeOf(first)),
  ];
  readonly selectedSort = signal(this.sorts[1]);
  readonly checkedCategories = signal<readonly Category[]>(categories);
  readonly isAllChecked = computed(() => this.checkedCategories().length === categories.length);
  /** A download doesn't change it: the card stays under the finger until the next search or list. */
  readonly experiences = signal<readonly ExperienceInfo[]>([]);

  private readonly received = signal<readonly ExperienceInfo[] | undefined>(undefined);
  /**
   * Sorted anew when the list, the chosen order or its direction changes; a search or a category
   * reuses the sorted array.
   */
  private readonly sorted = computed(() => this.selectedSort().apply(this.received() ?? []));
  private onlyLocalIds = new Set<string>();
  private searchText = '';
  /**
   * Number of the run that started last; a run that finds another number after its wait is out of
   * date.
   */
  private latestRun = 0;

  /** @param onChoice called when somebody has changed what is shown, or its order */
  constructor(private readonly onChoice?: () => void) {}

  /** Before any search; unknown until there is a list. */
  get receivedCount(): number | undefined {
    return this.received()?.length;
  }

  takeIn(
    experiences: readonly ExperienceInfo[],
    onlyLocal: readonly ExperienceInfo[],
  ): Promise<void> {
    // The cloud may list one without a name.
    this.received.set(experiences.map((info) => ({ ...info, name: info.name ?? '' })));
    // Set before the filtering starts, which reads these ids for "In the cloud".
    this.onlyLocalIds = new Set(onlyLocal.map(({ id }) => id));
    return this.filterAndSortExperiences();
  }

  /** One that the account still lists stays. */
  async experienceDeleted({ id }: ExperienceInfo): Promise<void> {
    // The deletion tells whether the id was there, so an experience that the account lists leaves
    // the list untouched.
    if (this.onlyLocalIds.delete(id)) {
      this.received.update((list) => list?.filter((experience) => experience.id !== id));
      await this.filterAndSortExperiences();
    }
  }

  search(text: string): Promise<void> {
    this.searchText = text.toLowerCase();
    return this.applyChoice();
  }

  /** Choosing the chosen one turns it around. */
  sortBy(sort: Sort): Promise<void> {
    // The direction belongs to the Sort, so switching to another order leaves it as it was.
    if (sort === this.selectedSort()) {
      sort.isReversed.update((isReversed) => !isReversed);
    }
    this.selectedSort.set(sort);
    return this.applyChoice();
  }

  /**
   * The changed categories take the new state and the others keep theirs, in the order of the
   * constant. With all three checked, unchecking "In the cloud" leaves "On this device" and "To be
   * downloaded".
   */
  check(changed: readonly Category[], isChecked: boolean): Promise<void> {
    this.checkedCategories.update((checked) =>
      categories.filter((category) =>
        changed.includes(category) ? isChecked : checked.includes(category),
      ),
    );
    return this.applyChoice();
  }

  /**
   * Counts by id over the whole received list, whatever the search and categories hide. "To be
   * downloaded" goes by name, so the two numbers can differ.
   */
  async getNbXPNotDownloaded(): Promise<number> {
    const downloadedIds = await readDownloadedIds();
    return (this.received() ?? []).filter(({ id }) => !downloadedIds.has(id)).length;
  }

  private applyChoice(): Promise<void> {
    this.onChoice?.();
    return this.filterAndSortExperiences();
  }

  private async filterAndSortExperiences(): Promise<void> {
    const run = ++this.latestRun;
    const found = this.sorted().filter(({ name }) => name.toLowerCase().includes(this.searchText));
    // With all categories checked there is nothing to read, and the result is set before the call
    // returns.
    const shown = this.isAllChecked() ? found : this.keepChecked(found, await readDownloadedIds());
    if (run === this.latestRun) {
      this.experiences.set(shown);
    }
  }

  private keepChecked(list: ExperienceInfo[], downloadedIds: Set<string>): ExperienceInfo[] {
    // Names count here besides ids: when zoo is downloaded, a twin of the same name is no longer
    // to be downloaded, though it is not on the device itself.
    const downloadedNames = new Set(
      list.filter(({ id }) => downloadedIds.has(id)).map(({ name }) => name),
    );
    const belongsTo: Record<Category, (experience: ExperienceInfo) => boolean> = {
      'On this device': ({ id }) => downloadedIds.has(id),
      'In the cloud': ({ id }) => !this.onlyLocalIds.has(id),
      'To be downloaded': ({ name }) => !downloadedNames.has(name),
    };
    const checked = this.checkedCategories();
    // One matching category is enough, so checking more shows more, and with none checked the list
    // is empty.
    return list.filter((experience) => checked.some((category) => belongsTo[category](experience)));
  }
}

async function readDownloadedIds(): Promise<Set<string>> {
  try {
    const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
    return new Set(await experiences.toCollection().primaryKeys());
  } catch (failure) {
    LoggerService.error('player', 'Fail to read which experiences are downloaded.', failure);
    // After a failed read nothing counts as downloaded, and the list still works.
    return new Set();
  }
}
