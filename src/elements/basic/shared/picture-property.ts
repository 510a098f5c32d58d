import { Property } from '../../../core/declaration/property';
import { Resource } from '../../../core/resources/resource';

interface PictureOptions {
  displayName: string;
  description?: string;
  defaultValue?: string;
  /** Otherwise only another picture replaces the one that is set. */
  canBeCleared?: boolean;
}

type Picture = Resource | string | null | undefined;

/** Declares a property that holds a resource and reads as the address from which it is loaded. */
export function PictureProperty({ canBeCleared, ...options }: PictureOptions): PropertyDecorator {
  return (target, member) => {
    const field = `_${member as string}`;
    Property({ type: Resource, defaultValue: '', ...options })(target, field);
    Object.defineProperty(target, member, {
      get(this: Record<string, Picture>) {
        const picture = this[field];
        return picture instanceof Resource ? picture.toString() : picture;
      },
      set(this: Record<string, Picture>, picture: Picture) {
        const text = textOf(picture);
        if (text !== textOf(this[field]) && (text || canBeCleared)) {
          this[field] = picture;
        }
      },
      configurable: true,
    });
  };
}

function textOf(picture: Picture): string | null | undefined {
  return picture instanceof Resource ? picture.getValue() : picture;
}
