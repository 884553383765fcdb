import { log } from '@/common/lib/log';

interface Task {
  readonly due: number;
  readonly work: () => void;
}

/**
 * The stand-in's time. What takes time is written down here and done before the next call is answered, at the moment
 * it was due: nothing runs on its own, so a test needs no patience and leaves nothing behind.
 */
export class Clock {
  /** Everything takes that many times less; 0: no time at all. */
  factor = 1;
  #ahead = 0;
  #doing: number | undefined;
  #agenda: Task[] = [];

  /** Milliseconds, as `Date.now()` gives them. While a task runs, the moment it was due. */
  now(): number {
    return this.#doing ?? Date.now() + this.#ahead;
  }

  set(now: number): void {
    this.#ahead = now - Date.now();
  }

  /** How long something of so many seconds takes here, in milliseconds. */
  lasting(seconds: number): number {
    return this.factor ? (seconds * 1000) / this.factor : 0;
  }

  /** For an answer that takes its time. */
  pass(seconds: number): Promise<void> {
    return new Promise((passed) => setTimeout(passed, this.lasting(seconds)));
  }

  after(seconds: number, work: () => void): void {
    this.at(this.now() + this.lasting(seconds), work);
  }
  /** At that moment, however fast things go here. */
  at(due: number, work: () => void): void {
    this.#agenda.push({ due, work });
  }

  /** Does what has become due, in its order; that may bring more. */
  catchUp(): void {
    const now = this.now();
    for (;;) {
      const due = this.#agenda.filter((task) => task.due <= now);
      const next = due.reduce<Task | undefined>(
        (first, task) => (first && first.due <= task.due ? first : task),
        undefined,
      );
      if (!next) return;
      this.#agenda.splice(this.#agenda.indexOf(next), 1);
      this.#doing = next.due;
      try {
        next.work();
      } catch (failure) {
        // Whoever calls next has nothing to do with it.
        log.error('Work of the cloud tripped.', failure);
      } finally {
        this.#doing = undefined;
      }
    }
  }
}
