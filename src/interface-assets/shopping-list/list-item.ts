/*
 * Defines a line of a shopping list, with its product, quantity and total. The total is stored
 * rather than computed on reading, so quantities should be changed through the method that also
 * updates it.
 */
import { Asset } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import { ObservableRecord } from '../../runtime/interface-assets/observable-record';

export type Product = Pick<
  ListItem,
  'productId' | 'productName' | 'productImage' | 'productDescription' | 'productPrice'
>;

function text(displayName: string) {
  return { displayName, type: String, defaultValue: '' };
}

/** One line of a shopping list. Its prices are texts with a decimal point. */
@Asset({ name: 'ListItem', behaviors: [] })
export class ListItem extends ObservableRecord {
  static readonly className: string = 'ListItem';

  @Property(text('Item ID')) productId!: string;
  @Property(text('Item Name')) productName!: string;
  @Property(text('Item Image')) productImage!: string;
  @Property(text('Item Description')) productDescription!: string;
  @Property(text('Item Unit Price')) productPrice!: string;
  @Property({ displayName: 'Quantity', type: Number, defaultValue: 0 }) quantity!: number;
  @Property(text('Item Total Price')) totalPrice!: string;

  /**
   * Replaces the empty default of both prices, which would parse to NaN, with a text that gives 0.
   */
  constructor() {
    super();
    this.productPrice = '0';
    this.totalPrice = '0';
  }

  /**
   * The product is copied first, because setting the quantity reads the price.
   */
  static of(product: Product, quantity: number): ListItem {
    const item = Object.assign(new ListItem(), product);
    item.setQuantity(quantity);
    return item;
  }

  setQuantity(quantity: number): void {
    this.quantity = quantity;
    this.totalPrice = String(roundToCents(quantity * Number.parseFloat(this.productPrice)));
  }
}

/**
 * Removes the remainders of floating point: 3 times 0.1 gives 0.30000000000000004, and this makes
 * it 0.3.
 */
export function roundToCents(amount: number): number {
  return Math.round(amount * 100) / 100;
}
