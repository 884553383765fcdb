import { ref } from 'vue';

/** The server node that has sent this page. Empty until it is known. */
export const HOST_NODE_ID = ref('');

/** Requests the page again, because only the headers of an answer name the node. */
export async function findHostNode(): Promise<void> {
  const node = await fetch(location.pathname).then(
    ({ headers }) => headers.get('x-node')?.slice(-2),
    () => undefined,
  );
  HOST_NODE_ID.value = String(Number.parseInt(node ?? '', 10) || 0);
}
