/** The device's own fingerprint or face recognition. */
export interface Biometrics {
  isAvailable(): Promise<boolean>;
  /** Recognizes the user for the first time. Resolves with what later checks need, or with null if it fails. */
  enroll(): Promise<string | null>;
  check(enrollment: string): Promise<boolean>;
}
