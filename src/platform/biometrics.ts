/** The device's fingerprint or face recognition. */
export interface Biometrics {
  isAvailable(): Promise<boolean>;
  /** Registers the user. Resolves with the data that later checks need, or with null if this fails. */
  enroll(): Promise<string | null>;
  check(enrollment: string): Promise<boolean>;
}
