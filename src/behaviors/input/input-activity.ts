/** What is read of a page event. The same event object reaches several containers, which mark it. */
export interface InputActivity {
  readonly type: string;
  /** Milliseconds; the clock is that of the page. */
  readonly timeStamp?: number;
  /** The identifiers of the containers that have counted it. */
  alreadyDetectedBy?: (number | undefined)[];
}

const moveTypes: readonly string[] = ['pointermove', 'mousemove', 'touchmove'];

export function isMove(event: InputActivity | null | undefined): boolean {
  return moveTypes.includes(event?.type ?? '');
}
