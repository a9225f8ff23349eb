/** How the operations of a store read and change its state. */
export interface StoreAccess<State> {
  get(): State;
  set(change: Partial<State>): void;
}
