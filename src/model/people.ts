/** Larger ids are those that the server gives to guests, anew with each connection. */
const LAST_REGISTERED_NAME_ID = 1_899_999_999;

/** Whether the id is that of a registered name, which is the same one tomorrow. */
export function isRegistered(nameId: number): boolean {
  return nameId > 0 && nameId <= LAST_REGISTERED_NAME_ID;
}
