import { model } from '../../model/model';
import { deviceIdentity } from '../../remote/device_identity';
import type { ClientIdentity } from '../../remote/transport';
import { integerOrNull, textOf } from '../../text/lenient_json';

/** The information about this device and app that the realtime server receives. */
export function clientIdentity(): ClientIdentity {
  const { installId, trustKey, reputationKey } = model;
  const payload = deviceIdentity.payload();
  const platform = textOf(payload.platform) || 'android';
  return {
    meta: {
      platformLabel: platform,
      platform,
      deviceLabel: `${textOf(payload.manufacturer)} ${textOf(payload.model)}`.trim(),
      deviceType: 'Web app',
      appBuild: integerOrNull(payload.build) ?? 1,
      packageName: textOf(payload.package),
      installer: textOf(payload.installer_store),
      signerHash: textOf(payload.build_signature),
      hostInfo: deviceIdentity.hostInfo(),
      installId,
      trustKey,
      reputationKey,
    },
    cpu: trustKey,
    deviceKey: reputationKey || trustKey,
    hardDisk: installId,
    icon: String(model.chosenAvatarIcon),
  };
}
