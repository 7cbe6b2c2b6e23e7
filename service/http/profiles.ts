import type { FastifyInstance, FastifyRequest } from 'fastify';
import { Refusal } from '../protocol/refusal';
import { refusalInBothLanguages } from '../requests/refusal_words';
import { entranceNamed } from '../state/entrances';
import type { ProtectedName } from '../state/names';
import type { Comment, Fact, Post, PostKind, Profile } from '../state/profiles';
import type { ServiceState } from '../state/service_state';
import { fileOf, formOf } from './forms';
import { StoredPictures } from './stored_pictures';

const FOLDER = 'profiles';
const MAX_PICTURES = 500;
const MAX_TEXT = 2000;
/** Gold: from this tier on people choose pictures of their own to lie behind their name. */
const OWN_COVER_TIER = 5;
/** How many of the app's own pictures each tier can choose from for that. */
const PRESETS = [0, 0, 0, 6, 12, 22, 38, 38];
const ENTRANCE_TIER = 6;

const CLASSES = ['R', 'R', 'C', 'VIP_Bronze', 'VIP_Silver', 'VIP_Gold', 'VIP_Daimond', 'VIP_Owner'];

/** What a fact is called where it is changed, and where it is read. */
const FACT_KEYS: Record<Fact, readonly [edited: string, read: string]> = {
  gender: ['prof_06', 'S07'],
  birth: ['prof_07', 'S08'],
  country: ['prof_08', 'S09'],
  residence: ['prof_09', 'S10'],
  marital: ['prof_10', 'S11'],
  job: ['prof_11', 'S12'],
  about: ['prof_12', 'S13'],
  status: ['state', 'S14'],
  background: ['back', 'S15'],
  entranceEffect: ['entry_fx', 'S26'],
};
const FACT_ENTRIES = Object.entries(FACT_KEYS) as [Fact, readonly [string, string]][];

type Change = 'profile' | PostKind;

/** One request for profiles, whichever way it came. */
class ProfileRequest {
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
    if (text.length > MAX_TEXT) throw new Refusal('TEXT_TOO_LONG');
    return text;
  }

  has(name: string): boolean {
    return this.fields.has(name);
  }

  number(name: string): number {
    return Number(this.text(name));
  }

  /** Whoever looks: a device, or else somebody by their nickname. */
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

  /** Who writes, by the password of their name. */
  author(idField = 'id'): ProtectedName {
    const name = this.state.names.get(this.number(idField));
    if (!name || this.fields.get('pass') !== name.password) {
      throw new Refusal('NAME_PASSWORD_INVALID');
    }
    return name;
  }

  ownProfile(): Profile {
    return this.state.profiles.of(this.author().nameId);
  }

  /** Stores the picture that came along, and returns its address. */
  async picture(): Promise<string> {
    const bytes = await fileOf(this.request);
    const path = bytes && this.pictures.add(bytes);
    if (!path) throw new Refusal('NOT_A_PICTURE');
    return this.folder + path;
  }

  /** None, one of the app's own pictures, or one that was uploaded here: no address elsewhere. */
  background(tier: number): string {
    const value = this.text('back');
    const isPreset = /^[1-9]\d?$/.test(value);
    const isUploaded =
      value.startsWith(this.folder) && this.pictures.has(value.slice(this.folder.length));
    if (value && !isPreset && !isUploaded) throw new Refusal('BACKGROUND_UNKNOWN');
    const isTooMuch = isPreset ? Number(value) > PRESETS[tier]! : tier < OWN_COVER_TIER;
    if (value && isTooMuch) throw new Refusal('TIER_TOO_LOW');
    return value;
  }

  private get folder(): string {
    // Not the host that the request names: that is whatever its sender likes.
    return `${this.request.server.listeningOrigin}/users/`;
  }

  post(kind: PostKind): { profile: Profile; post: Post } {
    return this.state.profiles.find(kind, this.number(`${kind}_id`));
  }
}

/** Profiles with their photos, moments and stories, and what others say to them. */
export function serveProfiles(http: FastifyInstance, state: ServiceState): void {
  const pictures = new StoredPictures(http, FOLDER, MAX_PICTURES);
  const { profiles } = state;

  /** Those in the room see the change at once. */
  const announce = ({ nameId }: Profile, type: Change) => {
    const member = state.find(nameId);
    member?.room?.push('PROFILE_UPDATED', {
      nameId,
      profile: member.describeLook(),
      type,
      storiesChanged: type === 'story',
      momentsChanged: type === 'moment',
    });
  };

  const describe = (name: ProtectedName, viewer: string) => {
    const profile = profiles.of(name.nameId);
    return {
      S01: profile.avatar,
      S02: String(profile.views.size),
      S04: durationOf(profile.spent.presence),
      S06: name.nickname,
      S16: CLASSES[name.tier],
      S17: String(name.nameId),
      S18: String(profile.gifts),
      S19: state.accounts.ownerOf(name.nameId)?.names.get(name.nameId) ?? '',
      S23: String(profile.likes.size),
      S24: profile.likes.has(viewer) ? '1' : '0',
      S25: profile.cover,
      talkDuration: durationOf(profile.spent.talk),
      talkPercent: shareOf(profile.spent.talk, profile.spent.presence),
      cameraDuration: durationOf(profile.spent.camera),
      cameraPercent: shareOf(profile.spent.camera, profile.spent.presence),
      ...Object.fromEntries(FACT_ENTRIES.map(([fact, [, read]]) => [read, profile.facts[fact]])),
    };
  };
  const photosOf = ({ photos }: Profile) =>
    photos.map(({ id, picture }) => ({ P01: picture, P02: String(id) }));

  const view = (request: ProfileRequest) => {
    const { name, viewer, profile } = request;
    if (viewer && request.text('view') !== name.nickname) profile.views.add(viewer);
    return { profitems: [describe(name, viewer)], profimages: photosOf(profile) };
  };

  const list = (kind: PostKind) => (request: ProfileRequest) => ({
    [kind === 'story' ? 'stories' : 'moments']: request.profile
      .posts(kind)
      .map((post) => describePost(post, request.viewer)),
  });

  const toggleLike = (kind: PostKind) => (request: ProfileRequest) => {
    const { profile, post } = request.post(kind);
    const { viewer } = request;
    if (!post.likes.delete(viewer)) post.likes.add(viewer);
    announce(profile, kind);
    return { liked: post.likes.has(viewer), like_count: post.likes.size };
  };

  const comments = (kind: PostKind) => (request: ProfileRequest) => ({
    comments: request.post(kind).post.comments.map(describeComment),
  });

  const comment = (kind: PostKind) => (request: ProfileRequest) => {
    const { nickname } = request.author('by_name_id');
    const { profile, post } = request.post(kind);
    const text = request.text('text');
    if (!text) throw new Refusal('TEXT_MISSING');
    profiles.comment(post, nickname, text, request.number('parent_id'));
    announce(profile, kind);
    return { comment_count: post.comments.length };
  };

  const publish =
    (kind: PostKind, textField: string, hasPicture: boolean) => async (request: ProfileRequest) => {
      const profile = request.ownProfile();
      const text = request.text(textField);
      if (!text && !hasPicture) throw new Refusal('TEXT_MISSING');
      profiles.publish(profile, kind, text, hasPicture ? await request.picture() : '');
      announce(profile, kind);
      return {};
    };

  const withdraw = (kind: PostKind) => (request: ProfileRequest) => {
    const profile = request.ownProfile();
    pictures.remove(profiles.withdraw(profile, kind, request.number(`${kind}_id`)));
    announce(profile, kind);
    return {};
  };

  const replacePicture = (profile: Profile, kind: 'avatar' | 'cover', address: string) => {
    const { [kind]: earlier, facts } = profile;
    profile[kind] = address;
    if (facts.background !== earlier) pictures.remove(earlier);
  };

  const edit = (request: ProfileRequest) => {
    const name = request.author();
    const profile = profiles.of(name.nameId);
    const facts = { ...profile.facts };
    for (const [fact, [edited]] of FACT_ENTRIES) {
      if (request.has(edited)) facts[fact] = request.text(edited);
    }
    // What was chosen in a better time stays.
    const hasNew = (fact: Fact) => facts[fact] !== profile.facts[fact];
    if (hasNew('background')) facts.background = request.background(name.tier);
    if (hasNew('entranceEffect') && facts.entranceEffect) {
      if (name.tier < ENTRANCE_TIER) throw new Refusal('TIER_TOO_LOW');
      if (!entranceNamed(facts.entranceEffect)) throw new Refusal('ENTRANCE_UNKNOWN');
    }
    profile.facts = facts;
    for (const kind of ['avatar', 'cover'] as const) {
      if (request.has(kind) && request.text(kind) === '') replacePicture(profile, kind, '');
    }
    const member = state.find(name.nameId);
    if (member) member.statusText = facts.status;
    announce(profile, 'profile');
    return { profitems: [describe(name, request.viewer)] };
  };

  const upload = (kind: 'avatar' | 'cover') => async (request: ProfileRequest) => {
    const name = request.author();
    if (kind === 'cover' && name.tier < OWN_COVER_TIER) throw new Refusal('TIER_TOO_LOW');
    const profile = profiles.of(name.nameId);
    const path = await request.picture();
    // Clients show a new cover as the background too.
    if (kind === 'cover') profile.facts.background = path;
    replacePicture(profile, kind, path);
    announce(profile, 'profile');
    return { file: { url: path } };
  };

  const addPhoto = async (request: ProfileRequest) => {
    const profile = request.ownProfile();
    profiles.addPhoto(profile, await request.picture());
    announce(profile, 'profile');
    return {};
  };

  const removePhoto = (request: ProfileRequest) => {
    const profile = request.ownProfile();
    pictures.remove(profiles.removePhoto(profile, request.number('idd')));
    announce(profile, 'profile');
    return {};
  };

  const like = (isLiked: boolean) => (request: ProfileRequest) => {
    const { profile, viewer } = request;
    if (isLiked) profile.likes.add(viewer);
    else profile.likes.delete(viewer);
    announce(profile, 'profile');
    return profile.likes.size;
  };

  const actions: Readonly<Record<string, (request: ProfileRequest) => object | Promise<object>>> = {
    get: view,
    story_list: list('story'),
    moment_list: list('moment'),
    moment_like_toggle: toggleLike('moment'),
    story_like_toggle: toggleLike('story'),
    // Whoever sees the count learns of it with the next change: each view would else reach everybody.
    story_view: (request) => {
      const { post } = request.post('story');
      post.views.add(request.viewer);
      return { views: post.views.size };
    },
    moment_comment_list: comments('moment'),
    story_comment_list: comments('story'),
    moment_comment_add: comment('moment'),
    story_comment_add: comment('story'),
    profile_edit: edit,
    upload_avatar: upload('avatar'),
    upload_cover: upload('cover'),
    upload_gallery_image: addPhoto,
    moment_add: publish('moment', 'text', false),
    moment_add_with_file: publish('moment', 'text', true),
    story_add_with_file: publish('story', 'caption', true),
    image_delete: removePhoto,
    moment_delete: withdraw('moment'),
    story_delete: withdraw('story'),
  };

  const answer = async (
    raw: FastifyRequest,
    act: (request: ProfileRequest) => object | number | Promise<object>,
  ) => {
    try {
      const reply = await act(new ProfileRequest(raw, state, pictures));
      return typeof reply === 'number' ? String(reply) : { status: 'ok', ...reply };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return {
        status: 'error',
        code: error.code,
        message: refusalInBothLanguages(error.code),
      };
    }
  };

  http.post('/users/profile_api.php', (request) => {
    const action = formOf(request).get('action') ?? '';
    const act = Object.hasOwn(actions, action) ? actions[action] : undefined;
    return answer(request, act ?? unknownAction);
  });
  const older = {
    getProfMobs: view,
    getProfImg: ({ profile }: ProfileRequest) => ({ profimages: photosOf(profile) }),
    getProfDel: removePhoto,
    SetProfLike: like(true),
    SetProfUnLike: like(false),
  };
  for (const [script, act] of Object.entries(older)) {
    http.get(`/users/${script}.php`, (request) => answer(request, act));
  }
}

function unknownAction(): never {
  throw new Refusal('UNKNOWN_ACTION');
}

/** Such as "12:05:09", which needs no translation. */
function durationOf(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60];
  return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
}

const shareOf = (part: number, whole: number) => String(Math.round((100 * part) / (whole || 1)));

const timeOf = (at: number) => new Date(at).toISOString().slice(0, 16).replace('T', ' ');

function describePost(post: Post, viewer: string): object {
  return {
    id: String(post.id),
    text: post.text,
    image_url: post.picture,
    created_at: timeOf(post.at),
    views: post.views.size,
    like_count: post.likes.size,
    comment_count: post.comments.length,
    liked_by_me: post.likes.has(viewer),
    viewed: post.views.has(viewer),
  };
}

function describeComment({ id, text, at, byName, parent }: Comment): object {
  return {
    id: String(id),
    text,
    image_url: '',
    created_at: timeOf(at),
    by_name: byName,
    parent_id: parent ? String(parent.id) : '',
    parent_name: parent?.byName ?? '',
  };
}
