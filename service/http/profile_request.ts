import type { FastifyRequest } from 'fastify';
import { Refusal } from '../protocol/refusal';
import type { ProtectedName } from '../state/names';
import type { Post, PostKind, Profile } from '../state/profiles';
import type { ServiceState } from '../state/service_state';
import { fileOf, formOf } from './forms';
import type { StoredPictures } from './stored_pictures';

const MAX_TEXT_LENGTH = 2000;
/** Gold. From this tier on, users can upload their own picture as the background of their name. */
export const OWN_COVER_TIER = 5;
/** How many of the app's own backgrounds each tier can choose from. */
const PRESET_COUNTS = [0, 0, 0, 6, 12, 22, 38, 38];

/** A request for the profile API, sent as a query or as a form. */
export class ProfileRequest {
  private readonly fields: URLSearchParams;

  constructor(
    private readonly request: FastifyRequest,
    private readonly state: ServiceState,
    private readonly pictures: StoredPictures,
  ) {
    const query = new URLSearchParams(request.query as Record<string, string>);
    this.fields = request.method === 'GET' ? query : formOf(request);
  }

  text(name: string): string {
    const text = this.fields.get(name)?.trim() ?? '';
    if (text.length > MAX_TEXT_LENGTH) throw new Refusal('TEXT_TOO_LONG');
    return text;
  }

  has(name: string): boolean {
    return this.fields.has(name);
  }

  number(name: string): number {
    return Number(this.text(name));
  }

  /** Identifies the viewer by device id or, if that is missing, by nickname. */
  get viewer(): string {
    return this.text('hdd') || this.text('view');
  }

  get name(): ProtectedName {
    const name = this.state.names.get(this.number('id'));
    if (!name) throw new Refusal('NAME_NOT_FOUND');
    return name;
  }

  get profile(): Profile {
    return this.state.profiles.of(this.name.nameId);
  }

  /** Returns the author's name. Throws if the password for it is wrong. */
  authenticateAuthor(idField = 'id'): ProtectedName {
    const { names, passwordThrottle } = this.state;
    const name = names.get(this.number(idField));
    const password = this.fields.get('pass') ?? '';
    const origin = { address: this.request.ip, device: this.text('hdd') };
    if (!name || !passwordThrottle.checkName(name, origin, password)) {
      throw new Refusal('NAME_PASSWORD_INVALID');
    }
    return name;
  }

  ownProfile(): Profile {
    return this.state.profiles.of(this.authenticateAuthor().nameId);
  }

  post(kind: PostKind): { profile: Profile; post: Post } {
    return this.state.profiles.find(kind, this.number(`${kind}_id`));
  }

  /** Stores the uploaded picture, and returns its URL. */
  async storePicture(): Promise<string> {
    const bytes = await fileOf(this.request);
    const path = bytes && this.pictures.add(bytes, String(this.name.nameId));
    if (!path) throw new Refusal('NOT_A_PICTURE');
    return this.folder + path;
  }

  /**
   * The requested background: "" for none, the number of one of the app's own pictures, or the URL
   * of a picture that was uploaded here. Throws for any other URL.
   */
  readBackground(tier: number): string {
    const value = this.text('back');
    const isPreset = /^[1-9]\d?$/.test(value);
    const isUploaded =
      value.startsWith(this.folder) && this.pictures.has(value.slice(this.folder.length));
    if (value && !isPreset && !isUploaded) throw new Refusal('BACKGROUND_UNKNOWN');
    const needsHigherTier = isPreset ? Number(value) > PRESET_COUNTS[tier]! : tier < OWN_COVER_TIER;
    if (value && needsHigherTier) throw new Refusal('TIER_TOO_LOW');
    return value;
  }

  private get folder(): string {
    // Doesn't use the request's Host header, which the client could forge.
    return `${this.request.server.listeningOrigin}/users/`;
  }
}
