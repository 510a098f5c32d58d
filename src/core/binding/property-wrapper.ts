import { SchemaWrapper } from './schema-wrapper';

/** Holds one plain value. In every type it offers that value as it is. */
export class PropertyWrapper extends SchemaWrapper {
  get givesRawData(): boolean {
    return true;
  }

  update(value: unknown): void {
    this.wrappedData = value;
  }

  override replaceData(value: unknown): void {
    this.update(value);
  }

  canConvertTo(): boolean {
    return true;
  }

  convertTo(): unknown {
    return this.wrappedData;
  }

  override toString(): string {
    return this.wrappedData as string;
  }
}
