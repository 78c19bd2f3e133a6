/** The average of the most recent values. */
export class RollingAverage {
  readonly #capacity: number;
  readonly #values: number[] = [];
  /**
   * Kept equal to the total of `#values`, so that an average needs no walk through them.
   */
  #sum = 0;

  constructor(capacity: number) {
    this.#capacity = capacity;
  }

  add(value: number): void {
    this.#values.push(value);
    this.#sum += value;
    // With a capacity of 3, adding 4 to 1, 2, 3 drops the 1 and leaves a sum of 9.
    if (this.#values.length > this.#capacity) this.#sum -= this.#values.shift() ?? 0;
  }

  getAverage(): number {
    // An empty average is 0 instead of NaN; `getCount` tells it from a real 0.
    return this.#values.length > 0 ? this.#sum / this.#values.length : 0;
  }

  getCount(): number {
    return this.#values.length;
  }
}
