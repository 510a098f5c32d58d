import { DestroyRef, inject } from '@angular/core';

interface Press {
  control: Element;
  /** A card has one button for "Download", "Cancel" and "Play", so that the focus passes on. */
  label: string | null;
}

const controls = 'a, button, input, label, summary, [role=tab]';
const onScreenKeyboard = 'korvel-default-virtual-keyboard';

/**
 * People press twice, and the first press may have put something else under the finger: "Delete" where a
 * picture was, "Login" where "Next" was, or what a dialog lay over. The further presses then do nothing, for
 * as long as the component lives that calls this. They are compared with what stood there at the first one:
 * a third would otherwise start again what the second was kept from stopping.
 */
export function ignoreStrayPresses(): void {
  /** Unknown after a press on the screen before. */
  let first: Press | undefined;
  let previous = { detail: 0, timeStamp: 0 };
  let isFurther = false;

  const onPress = (event: MouseEvent) => {
    const target = event.target as Element;
    const press = describePress(target);
    const { type, detail, timeStamp } = event;
    if (type === 'mousedown') {
      // The browser counts the taps of a finger to three, and then from one again.
      isFurther = detail > 1 || (previous.detail === 3 && timeStamp - previous.timeStamp < 300);
      first = isFurther ? first : press;
      previous = { detail, timeStamp };
    }
    const isSame = press.control === first?.control && press.label === first.label;
    // A key presses with a detail of 0.
    if (isFurther && detail > 0 && !isSame && !target.closest(onScreenKeyboard)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };

  const destroyRef = inject(DestroyRef);
  // The press would already move the focus, before the click.
  for (const type of ['mousedown', 'click'] as const) {
    addEventListener(type, onPress, true);
    destroyRef.onDestroy(() => removeEventListener(type, onPress, true));
  }
}

function describePress(target: Element): Press {
  const closest = target.closest(controls) ?? target;
  // A click on a label clicks its field as well.
  const control = (closest instanceof HTMLLabelElement && closest.control) || closest;
  return { control, label: control.getAttribute('aria-label') };
}
