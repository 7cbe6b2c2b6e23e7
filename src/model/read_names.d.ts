/** Keeps the app from taking any text for a name that was read. */
interface ReadName {
  readonly isRead: true;
}
