/**
 * What a family of messages remembers for as long as its owner lives: the current connection, or
 * the stay in a room. The memory is made at its first use and dies with the owner.
 */
export function perOwner<Owner extends object, Memory>(
  create: (owner: Owner) => Memory,
): (owner: Owner) => Memory {
  const memories = new WeakMap<Owner, Memory>();
  return (owner) => {
    let found = memories.get(owner);
    if (found === undefined) {
      found = create(owner);
      memories.set(owner, found);
    }
    return found;
  };
}
