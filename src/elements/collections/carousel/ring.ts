import { ECollectionOrientation } from '../../../behaviors/collections/collection-layout-behavior';
import { clamp } from '../../../core/utils/numbers';
import type { CarouselCollection } from './carousel-collection';

/** The distance at which a length of 1 is seen under 45 degrees. */
const CAROUSEL_DEPTH_RATIO = (1 + Math.SQRT2) / 2;

/** The geometry of a carousel as it stands now. Transforms are in page pixels. */
export class Ring {
  readonly isHorizontal: boolean;
  /** Along the orientation; also the scroll offset of one turn. */
  readonly size: number;

  readonly #width: number;
  readonly #height: number;

  constructor(
    private readonly carousel: CarouselCollection,
    private readonly scale: number,
  ) {
    this.isHorizontal = carousel.collectionOrientation === ECollectionOrientation.Horizontal;
    this.#width = carousel.container?.appliedWidth ?? 0;
    this.#height = carousel.container?.appliedHeight ?? 0;
    this.size = this.isHorizontal ? this.#width : this.#height;
  }

  get perspective(): number {
    return this.size * CAROUSEL_DEPTH_RATIO * this.scale;
  }

  get transform(): string {
    const { viewAngle } = this.carousel;
    return this.isHorizontal
      ? `rotateX(${-viewAngle}deg) rotateY(${this.#angle}deg)`
      : `rotateY(${viewAngle}deg) rotateX(${this.#angle}deg)`;
  }

  /** How far the present turn has come, from 0 up to 1. */
  get progress(): number {
    return fractionOf(this.#turns);
  }

  get closestIndex(): number {
    const count = this.carousel.totalItemsCount;
    return clamp(Math.round(this.progress * count), 0, count - 1);
  }

  /** The scroll offset that brings the item to the front by the shortest way. */
  offsetOf(index: number): number {
    const { totalItemsCount: count, scrollOffset } = this.carousel;
    if (count === 0 || this.size === 0) {
      return scrollOffset;
    }
    const distance = index - this.closestIndex;
    const detour = Math.abs(distance) > count / 2 ? -Math.sign(distance) : 0;
    return (Math.floor(this.#turns) + detour) * this.size + (index * this.size) / count;
  }

  zIndexOf(position: number): number {
    return Math.floor(
      360 - Math.abs(this.#angleOf(position) - fractionOf(-this.#angle / 360) * 360),
    );
  }

  transformOf(position: number): string {
    const { itemWidth, itemHeight, diameter, useFlatView, viewAngle } = this.carousel;
    const x = ((this.#width - itemWidth) / 2) * this.scale;
    const y = ((this.#height - itemHeight) / 2) * this.scale;
    const angle = this.#angleOf(position);
    const facing = this.isHorizontal
      ? `rotateY(${-angle - this.#angle}deg) rotateX(${viewAngle}deg)`
      : `rotateX(${angle - this.#angle}deg) rotateY(${-viewAngle}deg)`;
    return [
      `translate3d(${x}px, ${y}px, 0)`,
      this.isHorizontal ? `rotateY(${angle}deg)` : `rotateX(${-angle}deg)`,
      `translateZ(${((diameter * this.size) / 2) * this.scale}px)`,
      ...(useFlatView ? [facing] : []),
      // Undoes what the perspective adds to the item at the front.
      `scale(${1 - diameter / 2 / CAROUSEL_DEPTH_RATIO})`,
    ].join(' ');
  }

  get #turns(): number {
    return this.size > 0 ? this.carousel.scrollOffset / this.size : 0;
  }

  get #angle(): number {
    return this.#turns * (this.isHorizontal ? -360 : 360);
  }

  #angleOf(position: number): number {
    return (position / this.carousel.visibleItems.length) * 360;
  }
}

function fractionOf(turns: number): number {
  return turns - Math.floor(turns);
}
