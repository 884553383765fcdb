// By hand: VueUse is one file, and the first screen would carry what all others use of it.

/** Settles when the button of the mouse that is held down now is let go. */
export let held: Promise<void> | undefined;

function press(): void {
  held = new Promise((done) => {
    const end = () => {
      held = undefined;
      done();
    };
    for (const way of ['mouseup', 'mouseleave']) addEventListener(way, end, { capture: true, once: true });
  });
}

/** However many fields ask for it, it listens once. */
export const watchMouse = (): void => addEventListener('mousedown', press, { capture: true });
