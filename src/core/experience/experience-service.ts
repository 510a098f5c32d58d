import { InternalProperty } from '../declaration/property';
import { EnvironmentService } from '../environment/environment-service';
import { LoggerService } from '../logging/logger-service';
import { Watchable } from '../observation/watchable';
import { DatabaseService } from '../storage/database-service';
import { turnVector } from '../utils/turn-vector';

/** What the service reads of the running experience. */
export interface RunningExperience {
  readonly experienceId?: string;
  lastModificationDate?: Date;
  configuration?: { container?: { width?: unknown; height?: unknown } } | null;
  currentScene?: object | null;
  /** Degrees by which the screen was turned for the visitors on another side. */
  readonly orientation?: number;
  /** Lets the on-screen keyboard follow the scale. */
  updateVirtualKeyboardScale(): void;
}

/** The position of a pointer as triggers report it, in whole numbers. */
export interface ManipulationCoordinates {
  screenX: number;
  screenY: number;
  /** In the nearest layer, group, scroll collection or map. */
  parentX: number;
  parentY: number;
  playerX: number;
  playerY: number;
  assetX: number;
  assetY: number;
}

const parentSelector = 'korvel-layer, korvel-group, korvel-scroll, korvel-map';

/** Which experience is playing, and how it is fitted to the page. */
export class ExperienceService extends Watchable {
  private static instance: ExperienceService | undefined;

  experience: RunningExperience | null = null;
  /** Page pixels per experience unit. */
  scale = 1;
  /** Design size divided by page size. */
  widthRatio = 1;
  heightRatio = 1;
  /** Margins around the scaled experience, in page pixels. */
  offsetX = 0;
  offsetY = 0;

  @InternalProperty() experienceId?: string | null;
  @InternalProperty() experienceName?: string | null;
  /** The base address of the experience's files. */
  @InternalProperty() experienceUrl?: string | null;
  @InternalProperty() currentSceneName?: string | null;
  @InternalProperty() creatorId?: string | null;

  static getInstance(): ExperienceService {
    this.instance ??= new ExperienceService();
    return this.instance;
  }

  /** Nobody waits for the write. */
  static updateXpLastOpeningDate(experienceId: string): void {
    const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
    experiences.update(experienceId, { lastOpeningDate: new Date() }).catch((failure: unknown) => {
      LoggerService.warn('player', `Fail to note the opening of '${experienceId}'.`, failure);
    });
  }

  /** Forgets the experience, but not where its files are. */
  reset(): void {
    this.creatorId = null;
    this.experienceId = null;
    this.experienceName = null;
    this.currentSceneName = null;
    this.experience = null;
  }

  updateExperienceScale(experience: RunningExperience): void {
    this.experience = experience;
    this.fitToPage(experience.configuration);
    experience.updateVirtualKeyboardScale();
  }

  /** Fits the design size into the page without cropping. */
  fitToPage(configuration: RunningExperience['configuration']): void {
    const width = Number(configuration?.container?.width);
    const height = Number(configuration?.container?.height);
    const { clientWidth, clientHeight } = document.body;
    this.widthRatio = width / clientWidth;
    this.heightRatio = height / clientHeight;
    if (this.isWidthDecisive()) {
      this.scale = clientWidth / width;
      this.offsetX = 0;
      this.offsetY = (clientHeight - this.scale * height) * 0.5;
    } else {
      this.scale = clientHeight / height;
      this.offsetX = (clientWidth - this.scale * width) * 0.5;
      this.offsetY = 0;
    }
  }

  centerExperience(): void {
    const frame = document.querySelector<HTMLElement>('.experienceContainer');
    if (frame) {
      frame.style.transformOrigin = 'top left';
      frame.style.transform = this.isWidthDecisive()
        ? `translateY(${this.offsetY}px)`
        : `translateX(${this.offsetX}px)`;
    }
  }

  /** Degrees by which the whole experience is turned on the page. */
  get orientation(): number {
    return this.experience?.orientation ?? 0;
  }

  convertScreenPositionToExperiencePosition(x: number, y: number): { x: number; y: number } {
    const { clientWidth: width, clientHeight: height } = document.body;
    const at = this.turnWithin({ left: 0, top: 0, width, height }, x, y);
    return { x: (at.x - this.offsetX) / this.scale, y: (at.y - this.offsetY) / this.scale };
  }

  convertExperiencePositionToScreenPosition(x: number, y: number): { x: number; y: number } {
    const { clientWidth: width, clientHeight: height } = document.body;
    const [left, top] = [x * this.scale + this.offsetX, y * this.scale + this.offsetY];
    return this.turnWithin({ left: 0, top: 0, width, height }, left, top, this.orientation);
  }

  getManipulationCoordinates(
    element: Element | null | undefined,
    clientX: number,
    clientY: number,
    screenX: number,
    screenY: number,
  ): ManipulationCoordinates {
    const inPlayer = this.convertScreenPositionToExperiencePosition(clientX, clientY);
    const inAsset = this.positionIn(element, clientX, clientY);
    const inParent = this.positionIn(element?.closest(parentSelector), clientX, clientY);
    return {
      screenX: Math.round(screenX),
      screenY: Math.round(screenY),
      parentX: Math.round(inParent.x),
      parentY: Math.round(inParent.y),
      playerX: Math.round(inPlayer.x),
      playerY: Math.round(inPlayer.y),
      assetX: Math.round(inAsset.x),
      assetY: Math.round(inAsset.y),
    };
  }

  private isWidthDecisive(): boolean {
    return this.widthRatio >= this.heightRatio;
  }

  private positionIn(
    element: Element | null | undefined,
    clientX: number,
    clientY: number,
  ): { x: number; y: number } {
    const box = element?.getBoundingClientRect();
    if (!box) {
      return { x: NaN, y: NaN };
    }
    const { x, y } = this.turnWithin(box, clientX, clientY);
    return { x: (x - box.left) / this.scale, y: (y - box.top) / this.scale };
  }

  /** Where the point of the page would lie in the box if the experience were not turned. */
  private turnWithin(
    { left, top, width, height }: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>,
    x: number,
    y: number,
    degrees = -this.orientation,
  ): { x: number; y: number } {
    if (this.orientation === 0) {
      return { x, y };
    }
    const middle = { x: left + width / 2, y: top + height / 2 };
    const turned = turnVector(x - middle.x, y - middle.y, degrees);
    return { x: middle.x + turned.x, y: middle.y + turned.y };
  }
}
