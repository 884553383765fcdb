const painted = () => new Promise<void>((done) => void requestAnimationFrame(() => setTimeout(done)));
let last = Promise.resolve();

/** Resolves after the next paint. If several callers wait, there is one paint for each of them, in their order. */
export const nextTurn = (): Promise<void> => (last = last.then(painted));
