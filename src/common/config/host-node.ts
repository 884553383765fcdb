import { ref } from 'vue';

/** The server node that gave the page; empty until it is known. */
export const HOST_NODE_ID = ref('');

/** The page asks for itself once more: only an answer's headers tell the node. */
export async function findHostNode(): Promise<void> {
  const node = await fetch(location.pathname).then(
    ({ headers }) => headers.get('x-node')?.slice(-2),
    () => undefined,
  );
  HOST_NODE_ID.value = String(Number.parseInt(node ?? '', 10) || 0);
}
