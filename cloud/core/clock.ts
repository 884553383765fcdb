import { log } from '@/common/lib/log';
import { wait } from '@/common/lib/wait';

interface Task {
  readonly due: number;
  readonly work: () => void;
}

/**
 * The stand-in's time. Work planned for later is done before the next call is answered, as if at the moment when it was
 * due. Nothing runs by itself, so tests don't have to wait and leave nothing running.
 */
export class Clock {
  /** Divides the time that everything takes. 0 means no time at all. */
  factor = 1;
  #ahead = 0;
  #doing: number | undefined;
  #agenda: Task[] = [];

  /** Like `Date.now()`. While planned work runs, the moment when it was due. */
  now(): number {
    return this.#doing ?? Date.now() + this.#ahead;
  }

  set(now: number): void {
    this.#ahead = now - Date.now();
  }

  /** Converts seconds into milliseconds, divided by `factor`. */
  lasting(seconds: number): number {
    return this.factor ? (seconds * 1000) / this.factor : 0;
  }

  /** Delays an answer. */
  pass(seconds: number): Promise<void> {
    return wait(this.lasting(seconds));
  }

  after(seconds: number, work: () => void): void {
    this.at(this.now() + this.lasting(seconds), work);
  }
  /** Plans work for a moment, whatever `factor` is. */
  at(due: number, work: () => void): void {
    this.#agenda.push({ due, work });
  }

  /** Does all work that is due, in order. This work may plan more, which is done, too. */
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
        // The next caller is not to blame, and gets an answer.
        log.error('Work of the cloud tripped.', failure);
      } finally {
        this.#doing = undefined;
      }
    }
  }
}
