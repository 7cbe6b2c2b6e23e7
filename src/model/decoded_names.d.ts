/** A field that no value has: it keeps the compiler from accepting any string as a decoded name. */
interface DecodedName {
  readonly isDecoded: true;
}
