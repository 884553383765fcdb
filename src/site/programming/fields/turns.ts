const painted = () => new Promise<void>((done) => void requestAnimationFrame(() => setTimeout(done)));
let last = Promise.resolve();

/** Comes after the next paint, and after one for each that asked before. */
export const nextTurn = (): Promise<void> => (last = last.then(painted));
