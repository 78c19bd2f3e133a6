/** Values that can be joined into groups. A value never joined is a group of its own. */
export class DisjointSets<Value> {
  private readonly parents = new Map<Value, Value>();

  /** The one member that stands for the value's group. */
  find(value: Value): Value {
    const parent = this.parents.get(value);
    if (parent === undefined) return value;

    const root = this.find(parent);
    this.parents.set(value, root);
    return root;
  }

  join(first: Value, second: Value): void {
    const [root, other] = [this.find(first), this.find(second)];
    if (root !== other) this.parents.set(other, root);
  }
}
