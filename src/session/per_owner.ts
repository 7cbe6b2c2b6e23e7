/**
 * Attaches state to an owner, such as the current connection or the stay in a room. The state is created
 * when it is first needed, and garbage-collected together with its owner.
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
