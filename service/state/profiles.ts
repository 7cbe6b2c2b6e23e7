import { Refusal } from '../protocol/refusal';
import type { MemberLook } from '../rooms/member';
import type { Room } from '../rooms/room';

const STORY_MS = 24 * 3_600_000;
const MAX_POSTS = 500;
const MAX_PHOTOS = 60;
const MAX_COMMENTS = 500;

/** The profile fields that users fill in themselves. */
export const FACTS = [
  'gender',
  'birth',
  'country',
  'residence',
  'marital',
  'job',
  'about',
  'status',
  'background',
  'entranceEffect',
] as const;
export type Fact = (typeof FACTS)[number];

export interface Comment {
  id: number;
  text: string;
  at: number;
  byName: string;
  /** The comment to which this one replies. */
  parent: Comment | undefined;
}

/** A moment or a story. Stories expire after a day. */
export interface Post {
  id: number;
  text: string;
  /** "" for a moment without a picture. */
  picture: string;
  at: number;
  /** The viewers who liked it. */
  likes: Set<string>;
  views: Set<string>;
  comments: Comment[];
}

export type PostKind = 'moment' | 'story';

/** The profile of a protected name. */
export class Profile implements MemberLook {
  facts: Record<Fact, string>;
  avatar = '';
  cover = '';
  photos: { id: number; picture: string }[] = [];
  moments: Post[] = [];
  /** How many gifts the owner has received. */
  gifts = 0;
  /** The milliseconds spent in rooms: in total, at the mic, and with the camera on. */
  readonly spent = { presence: 0, talk: 0, camera: 0 };
  private allStories: Post[] = [];
  readonly likes = new Set<string>();
  readonly views = new Set<string>();

  constructor(readonly nameId: number) {
    this.facts = Object.fromEntries(FACTS.map((fact) => [fact, ''])) as Record<Fact, string>;
  }

  /** The stories that haven't expired, newest first. */
  get stories(): Post[] {
    const oldest = Date.now() - STORY_MS;
    return this.allStories.filter(({ at }) => at > oldest);
  }

  set stories(stories: Post[]) {
    this.allStories = stories;
  }

  get storyCount(): number {
    return this.stories.length;
  }

  /** The picture behind the name in the room. */
  get background(): string {
    return this.cover || this.facts.background;
  }

  posts(kind: PostKind): Post[] {
    return kind === 'story' ? this.stories : this.moments;
  }
}

/** The profiles of all protected names, with their stories and moments. */
export class Profiles {
  private readonly profiles = new Map<number, Profile>();
  private lastId = 0;
  private lastTick = Date.now();

  of(nameId: number): Profile {
    let profile = this.profiles.get(nameId);
    if (!profile) {
      profile = new Profile(nameId);
      this.profiles.set(nameId, profile);
    }
    return profile;
  }

  /** Adds the elapsed time to the statistics of all members who are in a room. */
  tick(now: number, rooms: Iterable<Room>): void {
    const elapsedMs = Math.max(0, now - this.lastTick);
    this.lastTick += elapsedMs;
    for (const { members, mic } of rooms) {
      for (const member of members.values()) {
        const spent = this.profiles.get(member.nameId)?.spent;
        if (!spent) continue;
        spent.presence += elapsedMs;
        if (mic.holds(member)) spent.talk += elapsedMs;
        if (member.isCameraOn) spent.camera += elapsedMs;
      }
    }
  }

  /** Finds a post and the profile to which it belongs. */
  find(kind: PostKind, id: number): { profile: Profile; post: Post } {
    for (const profile of this.profiles.values()) {
      const post = profile.posts(kind).find((one) => one.id === id);
      if (post) return { profile, post };
    }
    throw new Refusal('POST_NOT_FOUND');
  }

  publish(profile: Profile, kind: PostKind, text: string, picture: string): void {
    const posts = profile.posts(kind);
    if (posts.length >= MAX_POSTS) throw new Refusal('TOO_MANY_POSTS');
    const post: Post = {
      id: this.nextId(),
      text,
      picture,
      at: Date.now(),
      likes: new Set(),
      views: new Set(),
      comments: [],
    };
    if (kind === 'story') profile.stories = [post, ...posts];
    else profile.moments = [post, ...posts];
  }

  /** Deletes a post. Returns its picture, which can then be deleted, too. */
  withdraw(profile: Profile, kind: PostKind, id: number): string {
    const post = profile.posts(kind).find((one) => one.id === id);
    if (!post) throw new Refusal('POST_NOT_FOUND');
    const remaining = profile.posts(kind).filter((one) => one !== post);
    if (kind === 'story') profile.stories = remaining;
    else profile.moments = remaining;
    return post.picture;
  }

  comment(post: Post, byName: string, text: string, parentId: number): void {
    if (post.comments.length >= MAX_COMMENTS) throw new Refusal('TOO_MANY_COMMENTS');
    const parent = post.comments.find(({ id }) => id === parentId);
    post.comments.push({ id: this.nextId(), text, at: Date.now(), byName, parent });
  }

  addPhoto(profile: Profile, picture: string): void {
    if (profile.photos.length >= MAX_PHOTOS) throw new Refusal('TOO_MANY_PHOTOS');
    profile.photos.push({ id: this.nextId(), picture });
  }

  removePhoto(profile: Profile, id: number): string {
    const photo = profile.photos.find((one) => one.id === id);
    if (!photo) throw new Refusal('PHOTO_NOT_FOUND');
    profile.photos = profile.photos.filter((one) => one !== photo);
    return photo.picture;
  }

  private nextId(): number {
    this.lastId += 1;
    return this.lastId;
  }
}
