/*
 * Supplies plausible device facts from fields that tests can overwrite before the code under test
 * reads them.
 */
import type { DeviceFacts, PackageFacts } from '../device';

/** A fake device whose properties tests can change. */
export class FakeDevice implements DeviceFacts {
  isPageSecure = true;
  /**
   * Null means that nothing is missing, so every feature counts as available.
   */
  requirementFor = (): null => null;
  systemVersion = '14';
  localeName = 'en-US';
  timeZone = 'UTC';
  /**
   * Its properties are readonly, so tests replace the whole object.
   */
  package: PackageFacts = {
    packageName: 'chat.test',
    version: '1.0.0',
    buildNumber: '1',
    installerStore: '',
    buildSignature: '',
  };
  hints: Readonly<Record<string, unknown>> = { model: 'Test phone' };

  async packageFacts(): Promise<PackageFacts> {
    return this.package;
  }

  async description(): Promise<Readonly<Record<string, unknown>>> {
    return this.hints;
  }
}
