/** A box through which an operation hands a second result back to its caller. */
export class OutputParam<T> {
  constructor(public Value: T) {}
}
