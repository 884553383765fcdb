// Without VueUse: the first screen would have to load all parts of it that other screens use.

/** While a mouse button is down, resolves when it is released. */
export let untilMouseUp: Promise<void> | undefined;

function press(): void {
  untilMouseUp = new Promise((done) => {
    const end = () => {
      untilMouseUp = undefined;
      done();
    };
    for (const way of ['mouseup', 'mouseleave']) addEventListener(way, end, { capture: true, once: true });
  });
}

/** Can be called by every field, as the same listener is only added once. */
export const watchMouse = (): void => addEventListener('mousedown', press, { capture: true });
