/*
 * Lets clients read and change profiles over HTTP. One POST address picks a handler by the form
 * field `action`, and a few GET scripts lead to the same kind of handler. `answer` wraps the raw
 * request in a `ProfileRequest`, which looks up names, checks passwords and stores pictures, and
 * turns the handler's result or refusal into the reply. Handlers that change something visible
 * then call `announce`. Profiles hold only the addresses of pictures, so a handler that drops an
 * address must also remove the file.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { Refusal } from '../protocol/refusal';
import { refusalInAllLanguages } from '../protocol/refusal_text';
import { entranceNamed } from '../state/entrances';
import { FACTS, type Fact, type PostKind, type Profile } from '../state/profiles';
import type { ServiceState } from '../state/service_state';
import { formOf } from './forms';
import {
  describeComment,
  describePhotos,
  describePost,
  describeProfile,
} from './profile_descriptions';
import { OWN_COVER_TIER, ProfileRequest } from './profile_request';
import { StoredPictures } from './stored_pictures';

const FOLDER = 'profiles';
/**
 * Shared by all members. Beyond it, each new picture costs the sender with the most pictures their
 * oldest one.
 */
const MAX_PICTURES = 500;
const ENTRANCE_TIER = 6;
const ANNOUNCE_DELAY_MS = 500;

/** The form field for changing each fact. */
const FORM_FIELDS: Record<Fact, string> = {
  gender: 'prof_06',
  birth: 'prof_07',
  country: 'prof_08',
  residence: 'prof_09',
  marital: 'prof_10',
  job: 'prof_11',
  about: 'prof_12',
  status: 'state',
  background: 'back',
  entranceEffect: 'entry_fx',
};

type Change = 'profile' | PostKind;
/**
 * A number is sent as bare text, as the like scripts need it. An object becomes JSON with a
 * `status`.
 */
type Handler = (request: ProfileRequest) => object | number | Promise<object>;

/** The API for profiles, with their photos, moments, stories, likes and comments. */
export function serveProfiles(http: FastifyInstance, state: ServiceState): void {
  const pictures = new StoredPictures(http, FOLDER, MAX_PICTURES);
  const { profiles } = state;

  // Keys join type and name id, such as 'story 102', so a story change and a profile change of one
  // name are announced separately.
  const pendingChanges = new Set<string>();

  /**
   * Notifies the room in which the profile's owner is. Changes are collected for a moment, so that a hundred
   * likes in a row cause only one message.
   */
  const announce = ({ nameId }: Profile, type: Change) => {
    const change = `${type} ${nameId}`;
    // The delay runs from the first change and isn't prolonged by later ones, so steady changes
    // still get out every half second.
    if (pendingChanges.has(change)) return;
    pendingChanges.add(change);
    const push = () => {
      // Cleared before the look is read, so a later change starts a new delay. Member and room are
      // looked up only now, because the owner may have moved or left since the change.
      pendingChanges.delete(change);
      const member = state.findMember(nameId);
      member?.room?.push('PROFILE_UPDATED', {
        nameId,
        profile: member.describeLook(),
        type,
        storiesChanged: type === 'story',
        momentsChanged: type === 'moment',
      });
    };
    // A pending notification must not keep the process alive when the service stops.
    setTimeout(push, ANNOUNCE_DELAY_MS).unref();
  };

  const view = (request: ProfileRequest) => {
    const { name, viewer, profile } = request;
    // Owners looking at their own profile send their nickname as `view` and aren't counted. The
    // viewer is added first, so the description already includes this view.
    if (viewer && request.text('view') !== name.nickname) profile.views.add(viewer);
    return {
      profitems: [describeProfile(state, name, viewer)],
      profimages: describePhotos(profile),
    };
  };

  const list = (kind: PostKind) => (request: ProfileRequest) => ({
    [kind === 'story' ? 'stories' : 'moments']: request.profile
      .posts(kind)
      .map((post) => describePost(post, request.viewer)),
  });

  const toggleLike = (kind: PostKind) => (request: ProfileRequest) => {
    const { profile, post } = request.post(kind);
    const { viewer } = request;
    // `delete` tells whether the like was there, so a second call by the same viewer takes the
    // first one back.
    if (!post.likes.delete(viewer)) post.likes.add(viewer);
    announce(profile, kind);
    return { liked: post.likes.has(viewer), like_count: post.likes.size };
  };

  const comments = (kind: PostKind) => (request: ProfileRequest) => ({
    comments: request.post(kind).post.comments.map(describeComment),
  });

  const comment = (kind: PostKind) => (request: ProfileRequest) => {
    // The author comes from `by_name_id`, since the post may belong to somebody else.
    const { nickname } = request.authenticateAuthor('by_name_id');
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
      // Checked before the picture is stored, so a refused request leaves no file behind. With a
      // picture, the text may be missing.
      if (!text && !hasPicture) throw new Refusal('TEXT_MISSING');
      profiles.publish(profile, kind, text, hasPicture ? await request.storePicture() : '');
      announce(profile, kind);
      return {};
    };

  const withdraw = (kind: PostKind) => (request: ProfileRequest) => {
    const profile = request.ownProfile();
    // The field name follows from the kind: `moment_id` or `story_id`. Removing an address that
    // isn't stored does nothing.
    pictures.remove(profiles.withdraw(profile, kind, request.number(`${kind}_id`)));
    announce(profile, kind);
    return {};
  };

  const replacePicture = (profile: Profile, kind: 'avatar' | 'cover', address: string) => {
    const { [kind]: previous, facts } = profile;
    profile[kind] = address;
    // The old picture may still serve as the background, and its file must then stay. Callers set
    // the facts first: when a new cover has already become the background, the old cover no longer
    // matches and its file goes.
    if (facts.background !== previous) pictures.remove(previous);
  };

  const edit = (request: ProfileRequest) => {
    const name = request.authenticateAuthor();
    const profile = profiles.of(name.nameId);
    // Works on a copy, so that a refusal further down leaves the profile as it was, without half
    // of the changes.
    const facts = { ...profile.facts };
    for (const fact of FACTS) {
      const key = FORM_FIELDS[fact];
      // Fields that weren't sent keep their value, while a field sent empty clears the fact.
      if (request.has(key)) facts[fact] = request.text(key);
    }
    // Only changed facts are checked: earlier choices stay, even if they
    // need a higher tier than the name has now.
    const hasChanged = (fact: Fact) => facts[fact] !== profile.facts[fact];
    if (hasChanged('background')) facts.background = request.readBackground(name.tier);
    if (hasChanged('entranceEffect') && facts.entranceEffect) {
      if (name.tier < ENTRANCE_TIER) throw new Refusal('TIER_TOO_LOW');
      if (!entranceNamed(facts.entranceEffect)) throw new Refusal('ENTRANCE_UNKNOWN');
    }
    profile.facts = facts;
    for (const kind of ['avatar', 'cover'] as const) {
      // An edit can only clear a picture. Other content in these fields is ignored, since new
      // pictures come through `upload`.
      if (request.has(kind) && request.text(kind) === '') replacePicture(profile, kind, '');
    }
    const member = state.findMember(name.nameId);
    if (member) member.statusText = facts.status;
    announce(profile, 'profile');
    return { profitems: [describeProfile(state, name, request.viewer)] };
  };

  const upload = (kind: 'avatar' | 'cover') => async (request: ProfileRequest) => {
    const name = request.authenticateAuthor();
    if (kind === 'cover' && name.tier < OWN_COVER_TIER) throw new Refusal('TIER_TOO_LOW');
    const profile = profiles.of(name.nameId);
    const address = await request.storePicture();
    // Clients also show a new cover as the background.
    if (kind === 'cover') profile.facts.background = address;
    replacePicture(profile, kind, address);
    announce(profile, 'profile');
    return { file: { url: address } };
  };

  const addPhoto = async (request: ProfileRequest) => {
    const profile = request.ownProfile();
    profiles.addPhoto(profile, await request.storePicture());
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
    // Sets a state instead of toggling it, so a repeated request leaves the count as it is.
    if (isLiked) profile.likes.add(viewer);
    else profile.likes.delete(viewer);
    announce(profile, 'profile');
    return profile.likes.size;
  };

  const actions: Readonly<Record<string, Handler>> = {
    get: view,
    story_list: list('story'),
    moment_list: list('moment'),
    // Doesn't notify the room, since each view would cause a message to everybody.
    // Members see the new count after the next change.
    story_view: (request) => {
      const { post } = request.post('story');
      post.views.add(request.viewer);
      return { views: post.views.size };
    },
    moment_comment_list: comments('moment'),
    story_comment_list: comments('story'),
    moment_like_toggle: toggleLike('moment'),
    story_like_toggle: toggleLike('story'),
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

  const answer = async (raw: FastifyRequest, handler: Handler) => {
    try {
      // Created inside the `try`, so that a refusal while reading the request also becomes a
      // reply.
      const reply = await handler(new ProfileRequest(raw, state, pictures));
      return typeof reply === 'number' ? String(reply) : { status: 'ok', ...reply };
    } catch (error) {
      // Refusals are ordinary replies with HTTP status 200, and clients have to look at `status`.
      // Other errors go on to Fastify.
      if (!(error instanceof Refusal)) throw error;
      return {
        status: 'error',
        code: error.code,
        message: refusalInAllLanguages(error.code),
      };
    }
  };

  http.post('/users/profile_api.php', (request) => {
    const action = formOf(request).get('action') ?? '';
    // Inherited names such as 'constructor' must not count as actions.
    const handler = Object.hasOwn(actions, action) ? actions[action] : undefined;
    return answer(request, handler ?? unknownAction);
  });
  const legacyScripts = {
    getProfMobs: view,
    getProfImg: ({ profile }: ProfileRequest) => ({ profimages: describePhotos(profile) }),
    getProfDel: removePhoto,
    SetProfLike: like(true),
    SetProfUnLike: like(false),
  };
  for (const [script, handler] of Object.entries(legacyScripts)) {
    http.get(`/users/${script}.php`, (request) => answer(request, handler));
  }
}

function unknownAction(): never {
  throw new Refusal('UNKNOWN_ACTION');
}
