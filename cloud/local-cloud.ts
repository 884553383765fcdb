import { createCloud } from './cloud';

const cloud = createCloud();

interface Connection {
  readonly incoming: { readonly socket: { destroy(): void } };
}

/**
 * The cloud of this server. If a call should get no answer, its connection is cut, but only after an answer has begun:
 * otherwise browsers would repeat the call by themselves.
 */
export const localCloud = {
  fetch(request: Request, { incoming }: Connection): Promise<Response> {
    return cloud.fetch(request).catch(() => {
      const start = (answer: ReadableStreamDefaultController) => {
        answer.enqueue(new Uint8Array(1));
        setTimeout(() => incoming.socket.destroy(), 20);
      };
      return new Response(new ReadableStream({ start }));
    });
  },
};
