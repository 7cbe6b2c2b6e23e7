/** The phone's own check of a fingerprint or a face. */
export interface Biometrics {
  isAvailable(): Promise<boolean>;
  /** Checks the user for the first time, and gives what later checks need; null when it fails. */
  enroll(): Promise<string | null>;
  check(enrollment: string): Promise<boolean>;
}
