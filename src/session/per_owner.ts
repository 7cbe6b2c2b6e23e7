/**
 * What a family of messages remembers for as long as its owner lives: the current connection, or
 * the stay in a room. The memory is made at its first use and dies with the owner.
 */
export function perOwner<Owner extends object, State>(
  create: (owner: Owner) => State,
): (owner: Owner) => State {
  const states = new WeakMap<Owner, State>();
  return (owner) => {
    let found = states.get(owner);
    if (found === undefined) {
      found = create(owner);
      states.set(owner, found);
    }
    return found;
  };
}
