/*
 * Keeps a list of priced items and changes it through actions, each of which brings the count and
 * the total price up to date before it ends. Items are found by their ID as text, so the number 0
 * and the text "0" mean the same item. The e-mail and the JSON are written on request only, from
 * the items and totals of that moment, and are not renewed when the list changes later.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { ListItem, roundToCents } from './list-item';
import { toEmailBody, toExportedJson } from './list-texts';

/**
 * Parts shared by several property declarations below; each adds its own display name.
 */
const list = { type: Array, itemType: ListItem, readOnly: true };
const total = { type: Number, defaultValue: 0, readOnly: true };
const result = { type: String, defaultValue: '', readOnly: true };
/**
 * Most actions on one item use this parameter as it is; removing spreads it and gives it another
 * name.
 */
const id = { name: 'itemID', displayName: 'Item ID', type: String };

/** A basket: priced items with quantities and totals, which can be written as an e-mail or as JSON. */
@Asset({
  name: 'ShoppingList',
  displayName: 'Shopping List',
  description: 'Add and remove priced items from a list.',
  behaviors: [],
})
export class ShoppingList extends KorvelElement {
  static override readonly className: string = 'ShoppingList';

  @Property({ displayName: 'List Items', ...list, defaultValue: [] }) listItems!: ListItem[];

  /**
   * The default is a function that creates the samples. They are separate from the list items and
   * don't count in the totals.
   */
  @Property({ displayName: 'List Items - Design Mode', ...list, defaultValue: createSamples })
  designModeItems!: ListItem[];

  @Property({ displayName: 'Number of Items', ...total }) totalCount!: number;
  @Property({ displayName: 'Total Price', ...total }) totalPrice!: number;
  @Property({ displayName: 'Email Body', ...result }) emailBodyToSend!: string;
  @Property({ displayName: 'Exported JSON', ...result }) exportedJSON!: string;

  /** Comes with the configuration only. */
  emailTemplate = '';

  @Trigger({ name: 'MailBuilt', displayName: 'Mail created' })
  raiseMailBuilt(): void {}

  /** Stored experiences may wait for it; nothing in the list can fail. */
  @Trigger({ name: 'ErrorReceived', displayName: 'Error Received' })
  raiseErrorReceived(
    @Parameter({ name: 'errorMessage', displayName: 'Message', type: String }) _message: string,
  ): void {}

  @Action({
    displayName: 'Add Item',
    description: 'Adds an item to the shopping list using the following information.',
  })
  addItem(
    @Parameter(id) itemID: Given,
    @Parameter({ name: 'itemName', displayName: 'Item Name', type: String }) name: Given,
    @Parameter({ name: 'itemDescription', displayName: 'Item Description', type: String })
    description: Given,
    @Parameter({ name: 'itemImage', displayName: 'Item Image', type: String }) image: Given,
    @Parameter({ name: 'itemUnitPrice', displayName: 'Item Unit Price', type: Number })
    unitPrice: Given,
    @Parameter({ name: 'quantity', displayName: 'Quantity', type: Number, defaultValue: 1 })
    quantity?: Given,
  ): void {
    // A missing, empty or unreadable quantity adds 1, whereas 0 adds none.
    const added = toNumber(quantity) ?? 1;
    // For a known ID the stored name, price and other details stay, and the given ones are
    // ignored.
    const known = this.#find(itemID);
    if (known) {
      known.setQuantity(known.quantity + added);
    } else {
      // A missing or empty price becomes "0", since the item's total would otherwise be NaN.
      const product = {
        productId: toText(itemID),
        productName: toText(name),
        productDescription: toText(description),
        productImage: toText(image),
        productPrice: toText(unitPrice) || '0',
      };
      // Assigns a new array instead of adding to the old one, so an array read earlier stays as it
      // was.
      this.listItems = [...this.listItems, ListItem.of(product, added)];
    }
    this.#addUp();
  }

  @Action({ displayName: 'Remove Item', description: 'Removes the specified item from the list.' })
  removeItem(@Parameter({ ...id, name: 'itemIDToRemove' }) itemID: Given): void {
    // An unknown ID removes nothing, and the totals come out the same.
    this.listItems = this.listItems.filter(({ productId }) => productId !== toText(itemID));
    this.#addUp();
  }

  @Action({
    displayName: 'Increment quantity',
    description: 'Increments the quantity of the specified item by 1.',
  })
  incrementItemQuantity(@Parameter(id) itemID: Given): void {
    this.#changeQuantity(itemID, (quantity) => quantity + 1);
  }

  @Action({
    displayName: 'Decrement quantity',
    description: 'Decrements the quantity of the specified item by 1.',
  })
  decrementItemQuantity(@Parameter(id) itemID: Given): void {
    // Stops at 0 and keeps the item in the list; taking it out needs the remove action.
    this.#changeQuantity(itemID, (quantity) => (quantity > 0 ? quantity - 1 : quantity));
  }

  @Action({
    displayName: 'Set quantity',
    description: 'Adjusts the quantity of the specified item.',
  })
  setItemQuantity(
    @Parameter(id) itemID: Given,
    @Parameter({ name: 'newQuantity', displayName: 'Quantity', type: String }) newQuantity: Given,
  ): void {
    // A text that is no finite number, such as "many", keeps the present quantity.
    this.#changeQuantity(itemID, (quantity) => toNumber(newQuantity) ?? quantity);
  }

  @Action({ displayName: 'Clear List', description: 'Removes all items from the list.' })
  clearList(): void {
    this.listItems = [];
    this.#addUp();
  }

  @Action({
    displayName: 'Create email body',
    description:
      'Creates a list summary that can be emailed using the Share Via Email interface assets.',
  })
  buildEmailBody(): void {
    // The body is stored before the trigger is raised, so whatever reacts to the trigger can read
    // it.
    this.emailBodyToSend = toEmailBody(this.listItems, this.totalPrice, this.emailTemplate);
    this.raiseMailBuilt();
  }

  @Action({
    displayName: 'Build JSON for Export',
    description: 'Creates a JSON version of this Shopping List.',
  })
  buildJSONForExport(): void {
    this.exportedJSON = toExportedJson(this.listItems, this.totalPrice);
  }

  /**
   * The list is emptied after the base class has disposed of the element, which also sets both
   * totals to 0.
   */
  override dispose(): void {
    super.dispose();
    this.clearList();
  }

  #find(itemID: Given): ListItem | undefined {
    return this.listItems.find(({ productId }) => productId === toText(itemID));
  }

  /**
   * For an unknown ID the change function is not called at all, because the optional call skips
   * its arguments too.
   */
  #changeQuantity(itemID: Given, change: (quantity: number) => number): void {
    const item = this.#find(itemID);
    item?.setQuantity(change(item.quantity));
    this.#addUp();
  }

  /**
   * Must run after each change of the items or their quantities, as the totals are stored values.
   * The price adds the totals of the lines, which are already rounded, and rounds the sum again.
   */
  #addUp(): void {
    const items = this.listItems;
    this.totalCount = items.reduce((sum, { quantity }) => sum + quantity, 0);
    this.totalPrice = roundToCents(items.reduce((sum, item) => sum + Number(item.totalPrice), 0));
  }
}

/** Actions get 0, the empty text and missing values unconverted. */
type Given = string | number | null | undefined;

/**
 * Only null and undefined become the empty text; 0 becomes "0" and remains a usable ID.
 */
function toText(value: Given): string {
  return String(value ?? '');
}

/**
 * Blank texts are sorted out first, because Number would turn them into 0. NaN and infinite values
 * give undefined, so that callers can choose their own fallback with "??".
 */
function toNumber(value: Given): number | undefined {
  const number = toText(value).trim() === '' ? NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** What the authoring tool shows in place of a visitor's items. */
function createSamples(): ListItem[] {
  // The number serves as price factor and as quantity: the fifth sample costs 49.95, and its total
  // is 249.75.
  return [1, 2, 3, 4, 5].map((number) =>
    ListItem.of(
      {
        productId: `Item-${number}`,
        productName: `Item Name ${number}`,
        productDescription: `Item Description ${number}`,
        productImage: 'assets/defaultAssets/DefaultImage.png',
        productPrice: String(roundToCents(number * 9.99)),
      },
      number,
    ),
  );
}
