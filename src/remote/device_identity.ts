/*
 * Collects facts about the app and the device, derives two keys from them and packs the result for
 * servers. The install id, a random part and reputationKey live in the device's storage, while
 * trustKey is computed on every call of collect. initialize copies one such snapshot into the
 * shared model. payload and hostInfo read only from there, so they stay empty until initialize has
 * finished and don't notice later changes of the facts.
 */
import { model } from '../model/model';
import type { PackageFacts } from '../platform/device';
import { DEFAULT_AREA } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { hexOf, randomHex } from '../text/hex';
import { type JsonObject, objectOf, textOf } from '../text/lenient_json';
import { hardwareIds } from './hardware';

/**
 * These names locate the stored values. Under another name nothing would be found, and an existing
 * device would get a new identity.
 */
const INSTALL_ID_KEY = 'kestro_install_id';
const DEVICE_KEY = 'kestro_device_key';
const REPUTATION_KEY = 'kestro_reputation_key';
const UNKNOWN_PACKAGE: PackageFacts = {
  packageName: '',
  version: '',
  buildNumber: '',
  installerStore: '',
  buildSignature: '',
};

interface DeviceIdentity {
  readonly installId: string;
  /** Changes with the installation, the app's version and the facts that the browser reports. */
  readonly trustKey: string;
  /** Stays the same, even if the browser later reports other facts about the device. */
  readonly reputationKey: string;
  readonly payload: JsonObject;
}

/** The data by which servers recognize this device. Only the servers evaluate it, never the client. */
export const deviceIdentity = {
  async initialize(): Promise<void> {
    const snapshot = await deviceIdentity.collect();
    // No await separates these assignments, so hostInfo can't meet a payload whose keys are still
    // missing.
    model.installId = snapshot.installId;
    model.trustKey = snapshot.trustKey;
    model.reputationKey = snapshot.reputationKey;
    model.trustPayload = JSON.stringify(snapshot.payload);
  },

  async collect(): Promise<DeviceIdentity> {
    const installId = await readOrCreate(INSTALL_ID_KEY, newInstallId);
    const randomPart = await readOrCreate(DEVICE_KEY, () => randomHex(32));
    // Missing facts don't stop the collection: if either call rejects, the identity is built from
    // empty values.
    const app = await platform.device.packageFacts().catch(() => UNKNOWN_PACKAGE);
    const hints = withoutEmptyValues(await platform.device.description().catch(() => ({})));
    const installerStore = app.installerStore.trim();
    const buildSignature = app.buildSignature.trim();
    // The order of the names is their priority: with both model "A" and modelName "B", the result
    // is "B".
    const deviceModel = firstText(hints, [
      'modelName',
      'model',
      'namedevice',
      'machine',
      'prettyName',
      'computerName',
    ]);
    const manufacturer = firstText(hints, [
      'manufacturer',
      'brand',
      'vendorName',
      'systemManufacturer',
    ]);
    const host = firstText(hints, ['host', 'computerName', 'hostname', 'name']);
    // null means that the device didn't say. Only an explicit false sets the flag.
    const isPhysical = typeof hints.isPhysicalDevice === 'boolean' ? hints.isPhysicalDevice : null;
    const flags = isPhysical === false ? ['not_physical'] : [];
    const channel = channelOf(installerStore, flags);

    // These are read as they stand at this moment. A value that is filled in later changes
    // trustKey, but not a reputationKey that is already stored.
    const serials = [
      model.advertisingId,
      hardwareIds.diskId,
      hardwareIds.biosId,
      hardwareIds.processorId,
      hardwareIds.boardId,
      hardwareIds.systemId,
    ];
    const description = [channel, deviceModel, manufacturer, flags.join('|'), ...flatTexts(hints)];

    // The facts for reputationKey leave out installId, the version and the raw installer name.
    // They matter only the first time, since readOrCreate then returns the stored key without
    // hashing. Changing either list changes the keys computed from it.
    return {
      installId,
      trustKey: await fingerprint(randomPart, [
        'android',
        installId,
        ...serials,
        app.packageName,
        app.version,
        buildSignature,
        installerStore,
        ...description,
      ]),
      reputationKey: await readOrCreate(REPUTATION_KEY, () =>
        fingerprint(randomPart, [
          'android',
          ...serials,
          app.packageName,
          buildSignature,
          ...description,
        ]),
      ),
      payload: {
        policy_version: 2,
        platform: 'android',
        platform_version: platform.device.systemVersion,
        install_id: installId,
        package: app.packageName,
        package_family: '',
        version: app.version,
        build: app.buildNumber,
        build_signature: buildSignature,
        installer_store: installerStore,
        store_channel: channel,
        distribution_source: distributionSource(channel, installerStore),
        ad_id: model.advertisingId,
        disk: hardwareIds.diskId,
        bios: hardwareIds.biosId,
        cpu: hardwareIds.processorId,
        board: hardwareIds.boardId,
        os_serial: hardwareIds.systemId,
        model: deviceModel,
        manufacturer,
        host,
        is_physical: isPhysical,
        flags,
        hints,
      },
    };
  },

  /** The data that `initialize` has collected; empty before that. */
  payload(): JsonObject {
    // The empty string isn't valid JSON, so it has to be handled before parsing.
    return model.trustPayload === '' ? {} : objectOf(JSON.parse(model.trustPayload));
  },

  /** A short form of the device's identity, sent with every authentication; "" before `initialize`. */
  hostInfo(): string {
    if (model.trustPayload === '') return '';
    const payload = deviceIdentity.payload();
    const info = {
      pv: payload.policy_version,
      iid: payload.install_id,
      tk: model.trustKey,
      rk: model.reputationKey,
      ad: payload.ad_id,
      ch: payload.store_channel,
      dist: payload.distribution_source,
      src: payload.installer_store,
      pkg: payload.package,
      fam: payload.package_family,
      bs: payload.build_signature,
      mdl: payload.model,
      mfr: payload.manufacturer,
      phy: payload.is_physical,
      p: payload.platform,
      host: payload.host,
      ver: payload.version,
      flg: payload.flags,
    };
    return `KQ2:${base64Url(JSON.stringify(info))}`;
  },
};

/**
 * Returns the stored value, or creates it at the first start. It is kept until the app's data is
 * deleted from the device.
 */
async function readOrCreate(key: string, create: () => string | Promise<string>): Promise<string> {
  const store = await platform.storage.open(DEFAULT_AREA);
  const stored = store.read(key);
  if (typeof stored === 'string' && stored) {
    return stored;
  }
  const created = await create();
  try {
    await store.write(key, created);
  } catch (error) {
    // A failed write is only logged, so the caller still gets a usable value.
    console.debug(`Could not store ${key}: ${error}`);
  }
  return created;
}

function newInstallId(): string {
  const [random] = crypto.getRandomValues(new Uint32Array(1));
  // Rounding down keeps a fractional time from putting a point into the hex text. Time 255 and
  // random number 16 give "kq_ff_10".
  const time = Math.floor(platform.clock.now());
  return `kq_${time.toString(16)}_${random!.toString(16)}`;
}

function withoutEmptyValues(hints: JsonObject): JsonObject {
  // false has to pass this filter, because collect reads isPhysicalDevice from the filtered hints.
  return Object.fromEntries(Object.entries(hints).filter(([, value]) => textOf(value)));
}

function firstText(hints: JsonObject, keys: readonly string[]): string {
  return keys.map((key) => textOf(hints[key])).find(Boolean) ?? '';
}

function flatTexts(hints: JsonObject): string[] {
  // Goes one level deep and keeps values without their names: { a: 'x', b: { c: 'y', d: 'z' } }
  // becomes x, y, z. The order of the properties therefore affects the hashes.
  return Object.values(hints).flatMap((value) =>
    typeof value === 'object' && value !== null ? Object.values(value).map(textOf) : textOf(value),
  );
}

/**
 * The names are parts of installer names in lower case, and the first entry that matches wins.
 * "com.android.vending" contains "vending" and so gives google_play.
 */
const STORES = [
  { names: ['vending', 'google'], channel: 'google_play', source: 'google_play_store' },
  { names: ['huawei', 'appmarket'], channel: 'appgallery', source: 'huawei_appgallery' },
  { names: ['amazon'], channel: 'amazon_appstore', source: 'amazon_appstore' },
  { names: ['samsung'], channel: 'galaxy_store', source: 'samsung_galaxy_store' },
];

function channelOf(installerStore: string, flags: readonly string[]): string {
  const installer = installerStore.toLowerCase();
  const store = STORES.find(({ names }) => names.some((name) => installer.includes(name)));
  if (store) {
    return store.channel;
  }
  // "unknown" needs both an empty installer and the flag. A device that doesn't say whether it is
  // physical gets "sideload_unknown".
  return !installer && flags.includes('not_physical') ? 'unknown' : 'sideload_unknown';
}

function distributionSource(channel: string, installerStore: string): string {
  const store = STORES.find((one) => one.channel === channel);
  // Outside the known stores, the installer's own name is the best source: "org.other" stays
  // "org.other".
  return store?.source ?? (installerStore || (channel === 'unknown' ? 'unknown' : 'sideload'));
}

/**
 * Hashes the facts together with a random part that only this device has. Many browsers report the same
 * facts for every device, so a ban of one device would otherwise apply to all. Insecure pages can't
 * hash, and use the random part alone.
 */
async function fingerprint(randomPart: string, facts: readonly string[]): Promise<string> {
  // Browsers offer crypto.subtle only to secure pages. A reputationKey first created on an
  // insecure page equals trustKey there.
  if (!platform.device.isPageSecure) return randomPart;
  // Empty facts leave no gap: "android", "" and "x" are joined as "android|x", followed by the
  // random part.
  const text = [...facts, randomPart].filter(Boolean).join('|');
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return hexOf(new Uint8Array(hash));
}

function base64Url(text: string): string {
  // btoa throws for characters above U+00FF, so the text is turned into UTF-8 bytes first. The two
  // replacements make the result base64url; any "=" padding stays.
  const bytes = new TextEncoder().encode(text);
  return btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_');
}
