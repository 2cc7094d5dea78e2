type Listener = (attemptId: string, orderId: string) => void;

const listeners = new Set<Listener>();

/** Tells of each order that is placed here, with the attempt under which it was begun. Returns the function that ends it. */
export function watchPlacedOrders(listener: Listener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const tellOrderPlaced: Listener = (attemptId, orderId) => {
  for (const listener of listeners) listener(attemptId, orderId);
};
