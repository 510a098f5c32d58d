/*
 * Counts the tickets taken from a roll and raises a trigger when the count reaches the capacity.
 */
import { Action, Asset, KorvelElement, Parameter, Property, Trigger } from '@korvel/core';

/** Hands out numbered tickets until its roll is used up. */
@Asset({ name: 'TicketMachine' })
export class TicketMachine extends KorvelElement {
  @Property({ displayName: 'Tickets on the roll', type: Number, defaultValue: 100 })
  capacity!: number;

  @Property({ displayName: 'Last ticket', type: Number, defaultValue: 0 })
  lastTicket!: number;

  @Action({ displayName: 'Take tickets', validate: true })
  take(@Parameter({ name: 'count', type: Number, defaultValue: 1 }) count: number): void {
    // With 98 of 100 given, taking 5 ends at 100, not 103. Because of this limit, the test for
    // equality also notices a count that would overshoot.
    this.lastTicket = Math.min(this.lastTicket + count, this.capacity);
    if (this.lastTicket === this.capacity) {
      this.raiseSoldOut();
    }
  }

  @Trigger({ name: 'SoldOut', displayName: 'Is sold out' })
  raiseSoldOut(): void {}
}
