/** Larger ids belong to guests, who get a new one with each connection. */
const LAST_REGISTERED_NAME_ID = 1_899_999_999;

/** Whether the id belongs to a registered name, and is therefore permanent. */
export function isRegistered(nameId: number): boolean {
  return nameId > 0 && nameId <= LAST_REGISTERED_NAME_ID;
}
