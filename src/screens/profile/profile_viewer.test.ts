/*
 * Checks what ProfileViewer shows when replies fail, arrive late or contradict what the user has
 * just done. Each test starts with a connected room and a viewer that follows member 6, then
 * changes server.answers to decide what later requests receive. Most tests wait for postsLoaded
 * first, since an answer changed earlier could still reach the initial load. The clock is advanced
 * by hand, so delayed reloads happen at known moments.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { commentsOf } from '../../account/profile/profile_api';
import type { PostKind } from '../../account/profile/profile_records';
import type { JsonObject } from '../../text/lenient_json';
import { ProfileViewer } from './profile_viewer';
import { TestProfiles } from './testing';

/**
 * The assertions below show how these keys are read: S06 is the name, S13 the text about the
 * member, S17 the id, S23 the number of likes and S24 whether the user is among them.
 */
const SARA = { S06: 'Sara', S13: 'Me', S17: '6', S23: '4', S24: '0' };
const STORY = { id: '1', image_url: 'a.png', like_count: 2 };

let server: TestProfiles;
let viewer: ProfileViewer;
let close: () => void;

beforeEach(async () => {
  server = new TestProfiles();
  await server.room.connect();
  // The answers have to be in place before follow, which sends the first requests by itself.
  server.answers = {
    get: { profitems: [SARA] },
    story_list: { stories: [STORY, { id: '2' }] },
    moment_list: { moments: [{ id: '3', text: 'Hi' }] },
  };
  viewer = new ProfileViewer(6);
  close = viewer.follow();
});

// The viewer stops before its server ends. Returning the result of end lets Vitest wait for it if
// it is a promise.
afterEach(() => {
  close();
  return server.end();
});

const wait = (ms = 0) => server.room.device.clock.advance(ms);
/**
 * By default, each call gets its own list of comments. A test that checks the list afterwards has
 * to pass the one it holds.
 */
const comment = (
  kind: PostKind,
  postId: string,
  text: string,
  comments = commentsOf(kind, postId),
) => viewer.comment({ kind, postId, comments, text, answered: null });
/**
 * The moment list above has one entry, so a length of 1 means that the initial load has delivered
 * it.
 */
const postsLoaded = () => expect.poll(() => viewer.posts.moment.value.length).toBe(1);

// Before any reply, name and status come from the room. Job and the new status are only in the
// getProfMobs.php answer, so seeing them proves that it was used. Story 2 has neither picture nor
// text and is left out.
test('shows what the room knows about the member at first, then the most complete reply', async () => {
  expect(viewer.profile).toMatchObject({ name: 'Sara', status: 'Here' });
  server.answers['getProfMobs.php'] = { profitems: [{ ...SARA, S12: 'Poet', S14: 'Out' }] };
  await postsLoaded();
  await viewer.load();
  expect(viewer.profile).toMatchObject({ about: 'Me', job: 'Poet', status: 'Out' });
  expect(viewer.posts.story.value.map(({ id }) => id)).toEqual(['1']);
});

test('keeps the loaded profile and stories if a reload fails', async () => {
  await postsLoaded();
  // This replaces the whole set of answers, so the lists of posts have no answer either, not just
  // the profile.
  server.answers = { get: { status: 'error' } };
  await viewer.load();
  await viewer.loadPosts();
  expect(viewer.profile.about).toBe('Me');
  expect(viewer.posts.story.value).toHaveLength(1);
});

test.each<'' | JsonObject>([
  '',
  {},
  { status: 'error' },
  { status: 'error', message: 'No stories' },
])(
  'if the server sends %j instead of a list, keeps the list loaded before, or shows an empty one',
  async (none) => {
    server.answers.get = { profitems: [SARA], profimages: [{ P01: 'sea.jpg' }] };
    await postsLoaded();
    await viewer.load();
    // A list that isn't loaded gives null, to tell it from a loaded, empty one. The function reads
    // the variable viewer on each call, so it also works for the second viewer below.
    const lists = () =>
      [viewer.photos, viewer.posts.story, viewer.posts.moment].map(({ isLoaded, value }) =>
        isLoaded ? value.length : null,
      );
    expect(lists()).toEqual([1, 1, 1]);
    server.answers = { get: { profitems: [SARA] }, story_list: none, moment_list: none };
    await viewer.load();
    expect(lists()).toEqual([1, 1, 1]);
    // afterEach calls the same function again, so closing twice must do no harm.
    close();
    viewer = new ProfileViewer(6);
    server.answers.moment_list = null;
    await viewer.load();
    // A new viewer has no earlier lists to keep. Photos and stories count as loaded and empty,
    // whereas moments got no reply at all and stay unloaded.
    expect(lists()).toEqual([0, 0, null]);
  },
);

test('combines several changes into one reload of all affected data', async () => {
  await postsLoaded();
  const requestCounts = () => [
    server.requestsFor('get').length,
    server.requestsFor('story_list').length,
  ];
  const [gets, lists] = requestCounts() as [number, number];
  const update = (data: object) =>
    server.room.receive('PROFILE_UPDATED', { nameId: 6, profile: { state: 'x' }, ...data });
  await update({ type: 'story' });
  await update({ type: 'profile' });
  await update({ type: 'moment' });
  await update({ nameId: 5, type: 'profile' });
  // The reload is due 350 ms after the updates. At 349 ms nothing may have been requested, and one
  // more millisecond brings a single request of each kind, although several updates came in.
  await wait(349);
  expect(requestCounts()).toEqual([gets, lists]);
  await wait(1);
  await expect.poll(requestCounts).toEqual([gets + 1, lists + 1]);
  // The first reload may have returned the old data.
  server.answers.get = { profitems: [{ ...SARA, S13: 'News' }] };
  await wait(8_000);
  expect(viewer.profile.about).toBe('News');
});

test('reloads a profile when the server reports a change for the id that the profile contains', async () => {
  await postsLoaded();
  server.answers.get = { profitems: [{ ...SARA, S17: '9077' }] };
  // The viewer was opened with id 6 and learns of 9077 only from this reply, so the load must come
  // before the update.
  await viewer.load();
  server.answers.get = { profitems: [{ ...SARA, S17: '9077', S13: 'News' }] };
  await server.room.receive('PROFILE_UPDATED', { nameId: 9077, type: 'profile' });
  await wait(350);
  await expect.poll(() => viewer.profile.about).toBe('News');
});

test('a like is shown immediately, and reverted if the server rejects it', async () => {
  await postsLoaded();
  const serveLike = (S24: string, S23: string) => {
    server.answers.get = { profitems: [{ ...SARA, S23, S24 }] };
  };
  server.answers['SetProfLike.php'] = 9;
  const liking = viewer.toggleProfileLike();
  // The second tap comes while the first request is running and is ignored. Otherwise the like
  // would be taken back at once, and a second request would be counted below.
  void viewer.toggleProfileLike();
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 5 });
  await liking;
  // The server's 9 replaces the estimate of 4 + 1 = 5.
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 9 });
  expect(server.requestsFor('SetProfLike.php')).toHaveLength(1);
  serveLike('1', '9');
  server.answers['SetProfUnLike.php'] = { status: 'error' };
  await viewer.toggleProfileLike();
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 9 });
  // Without a reply, the reloaded data decides. It still contains the like, so the like stays.
  server.answers['SetProfUnLike.php'] = null;
  await viewer.toggleProfileLike();
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 9 });
  // This reply has no usable number either, but now the reloaded data says that the like is gone
  // and gives 8 as the count.
  server.answers['SetProfUnLike.php'] = { note: 'no number' };
  serveLike('0', '8');
  await viewer.toggleProfileLike();
  expect(viewer.profile).toMatchObject({ isLiked: false, likes: 8 });
});

test("keeps showing the user's likes if the server never says what the user likes", async () => {
  // Without S24, the server's data neither confirms nor denies the like. The moment in the list
  // below lacks that information as well, so the user's own taps remain the best knowledge, even
  // after 15 seconds and another load.
  const { S24: _, ...withoutLike } = SARA;
  server.answers = {
    get: { profitems: [withoutLike] },
    moment_list: { status: 'found', moments: [{ id: '3', text: 'Hi' }] },
    'SetProfLike.php': 5,
    moment_like_toggle: { status: 'ok', liked: true },
  };
  await viewer.load();
  await viewer.toggleProfileLike();
  await viewer.togglePostLike('moment', viewer.posts.moment.value[0]!);
  await wait(15_000);
  await viewer.load();
  expect([viewer.profile.isLiked, viewer.posts.moment.value[0]?.isLiked]).toEqual([true, true]);
});

test('distinguishes stories without ids, but sends no requests about them', async () => {
  await postsLoaded();
  // Two of the URLs are equal, so an id made from the URL alone would give only two different ids.
  const stories = ['a.png', 'b.png', 'b.png'].map((url) => ({ url }));
  server.answers.story_list = { stories };
  await viewer.loadPosts();
  const ids = viewer.posts.story.value.map(({ id }) => id);
  expect(new Set(ids).size).toBe(3);
  await viewer.reportView(ids[0]!);
  expect(server.requestsFor('story_view')).toEqual([]);
});

test('if the reply to a like is lost, checks in the reloaded data whether it succeeded', async () => {
  await postsLoaded();
  // The second argument holds the answers that apply once the reply is lost: the server has stored
  // the like, and a reload reveals it.
  server.loseReply('SetProfLike.php', { get: { profitems: [{ ...SARA, S23: '5', S24: '1' }] } });
  await viewer.toggleProfileLike();
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 5 });
  // No reply, an empty one and an object without any fields are all treated as a lost reply. Each
  // time, the handler first changes the list, as if the server had carried out the like.
  for (const answer of [null, '', {}] as const) {
    server.answers.moment_like_toggle = () => {
      server.answers.moment_list = { moments: [{ id: '3', like_count: 4, liked: '1' }] };
      return answer;
    };
    await viewer.togglePostLike('moment', viewer.posts.moment.value[0]!);
    expect(viewer.posts.moment.value[0]).toMatchObject({ isLiked: true, likes: 4 });
    // Puts the server's list back to three likes, so that the next round doesn't find the like of
    // this one.
    server.answers.moment_list = { moments: [{ id: '3', like_count: 3 }] };
    await viewer.loadPosts();
  }
});

test("if the reply to a like was lost, the next tap doesn't undo the like", async () => {
  await postsLoaded();
  let isLiked = false;
  // Each request flips the stored value, as the server's toggle does.
  const answer = () => {
    isLiked = !isLiked;
    return { liked: isLiked };
  };
  // Without a list, a reload can't show whether the first tap succeeded, so the screen goes back
  // to not liked although the server has stored the like.
  server.answers.moment_list = null;
  server.answers.moment_like_toggle = () => {
    answer();
    return null;
  };
  await viewer.togglePostLike('moment', viewer.posts.moment.value[0]!);
  expect(viewer.posts.moment.value[0]).toMatchObject({ isLiked: false });
  server.answers.moment_like_toggle = answer;
  // The user wants a like, but one more flip alone takes the server from true to false. The viewer
  // has to notice that from the reply and end with true on both sides.
  await viewer.togglePostLike('moment', viewer.posts.moment.value[0]!);
  expect([viewer.posts.moment.value[0]?.isLiked, isLiked]).toEqual([true, true]);
});

test("if the reply to a comment was lost, recognizes the comment by its author and doesn't add it twice", async () => {
  await postsLoaded();
  const commentsBy = (...names: string[]) => ({
    comments: names.map((by_name, id) => ({ id, text: 'Lovely', by_name })),
  });
  // The user, Nour, has already written the same text once. That older comment must not pass for
  // the new one.
  server.answers.moment_comment_list = commentsBy('Nour');
  const comments = commentsOf('moment', '3');
  await comments.load();

  // Somebody else writes the same comment.
  server.loseReply('moment_comment_add', { moment_comment_list: commentsBy('Nour', 'Sara') });
  // The only new entry is Sara's, so nothing proves that the user's comment arrived.
  expect(await comment('moment', '3', 'Lovely', comments)).toMatchObject({ status: 'unanswered' });
  // Now the list has a second comment by Nour. The repeated attempt finds it and reports success
  // without sending anything, so the count of requests stays at 1.
  server.answers.moment_comment_list = commentsBy('Nour', 'Sara', 'Nour');
  expect(await comment('moment', '3', 'Lovely', comments)).toMatchObject({ status: 'done' });
  expect(server.requestsFor('moment_comment_add')).toHaveLength(1);
});

test("a list of comments that arrives late doesn't remove newer comments", async () => {
  await postsLoaded();
  // Only a placeholder. The handler below puts the resolve function here when the request arrives,
  // which is why the test waits for that request before it goes on.
  let answerLate = (_comments: JsonObject) => {};
  server.answers.moment_comment_list = () =>
    new Promise<JsonObject>((resolve) => {
      answerLate = resolve;
    });
  const comments = commentsOf('moment', '3');
  const opening = comments.load();
  await expect.poll(() => server.requestsFor('moment_comment_list').length).toBe(1);
  server.answers.moment_comment_list = { comments: [{ id: 1, text: 'Lovely', by_name: 'Nour' }] };
  await comments.load();
  answerLate({ comments: [] });
  await opening;
  expect(comments.value).toHaveLength(1);
});

test("shows what the room knows about the member if the server omits a field or doesn't reply", async () => {
  // The room's status also serves as the text about the member until the server sends one. After
  // the load, the missing S06 leaves the name from the room in place.
  expect(viewer.profile.about).toBe('Here');
  server.answers.get = { profitems: [{ S13: 'Me', S17: '6' }] };
  await viewer.load();
  expect(viewer.profile).toMatchObject({ name: 'Sara', about: 'Me' });
});

test('a story stays unchanged if the server rejects a like', async () => {
  await postsLoaded();
  const [story] = viewer.posts.story.value;
  // The error status outweighs the other fields, so neither the like nor the 50 may show up.
  server.answers.story_like_toggle = { status: 'error', liked: true, like_count: 50 };
  await viewer.togglePostLike('story', story!);
  expect(viewer.posts.story.value[0]).toEqual(story);
  // The next tap doesn't have to wait for a reload.
  expect(server.requestsFor('story_list')).toHaveLength(1);
  // This reply confirms the like without giving a count, so the viewer adds one to the 2 from the
  // list.
  server.answers.story_like_toggle = { liked: '1' };
  await viewer.togglePostLike('story', story!);
  expect(viewer.posts.story.value[0]).toMatchObject({ isLiked: true, likes: 3 });
});

test('tapping twice quickly likes a moment only once', async () => {
  await postsLoaded();
  const [moment] = viewer.posts.moment.value;
  server.answers.moment_like_toggle = { liked: true, like_count: 1 };
  const likes = [
    viewer.togglePostLike('moment', moment!),
    viewer.togglePostLike('moment', moment!),
  ];
  await Promise.all(likes);
  expect(server.requestsFor('moment_like_toggle')).toHaveLength(1);
  // The first request is finished, so a tap counts again, even though the test still passes the
  // old moment object.
  await viewer.togglePostLike('moment', moment!);
  expect(server.requestsFor('moment_like_toggle')).toHaveLength(2);
});

test("uses the server's comment count, even if an outdated list arrives afterwards", async () => {
  await postsLoaded();
  // A count in the reply is taken as it is. The moment's reply below has none, so its count goes
  // from 0 to 1 by calculation.
  server.answers.story_comment_add = { status: 'ok', comment_count: 7 };
  await comment('story', '1', 'Hi');
  expect(viewer.posts.story.value[0]).toMatchObject({ commentCount: 7 });
  server.answers.moment_comment_add = { status: 'ok' };
  const comments = commentsOf('moment', '3');
  server.answers.moment_comment_list = { comments: [] };
  await comment('moment', '3', 'Hi', comments);
  expect(viewer.posts.moment.value[0]).toMatchObject({ commentCount: 1 });
  // Neither list contains the comment yet.
  await Promise.all([viewer.loadPosts(), comments.load()]);
  expect(viewer.posts.moment.value[0]).toMatchObject({ commentCount: 1 });
  expect(comments.value).toMatchObject([{ text: 'Hi', byName: 'Nour' }]);
});

test("a late reply to an earlier request doesn't replace newer profile data", async () => {
  await postsLoaded();
  let answerLate = (_: JsonObject) => {};
  server.answers.get = new Promise<JsonObject>((resolve) => {
    answerLate = resolve;
  });
  const late = viewer.load();
  // The initial load sent the first of these requests. Waiting for the second ensures that the
  // late load has taken the pending promise before the answer is replaced.
  await expect.poll(() => server.requestsFor('get').length).toBe(2);
  server.answers.get = { profitems: [{ ...SARA, S12: 'Poet' }] };
  await viewer.load();
  // The late reply has no job, so applying it would remove 'Poet'.
  answerLate({ profitems: [SARA] });
  await late;
  expect(viewer.profile.job).toBe('Poet');
});

test("after a like is removed, shows the server's like count without sending many requests", async () => {
  await postsLoaded();
  server.answers['SetProfLike.php'] = 5;
  server.answers['SetProfUnLike.php'] = 4;
  await viewer.toggleProfileLike();
  await viewer.toggleProfileLike();
  expect(viewer.profile).toMatchObject({ isLiked: false, likes: 4 });
  // At first, the server's data doesn't include the last tap. Then somebody else likes the profile, too.
  for (const [S24, S23, likes] of [
    ['1', '5', 4],
    ['0', '5', 5],
  ] as const) {
    server.answers.get = { profitems: [{ ...SARA, S23, S24 }] };
    await viewer.load();
    expect(viewer.profile).toMatchObject({ isLiked: false, likes });
  }
  const requestCount = server.requestsFor('get').length;
  // A minute without taps shows that the viewer doesn't keep asking once the server agrees.
  await wait(60_000);
  expect(viewer.profile).toMatchObject({ isLiked: false, likes: 5 });
  expect(server.requestsFor('get').length - requestCount).toBeLessThan(3);
});

test('a like that the server never confirms disappears after a while, without causing many requests', async () => {
  await postsLoaded();
  server.answers['SetProfLike.php'] = 5;
  await viewer.toggleProfileLike();
  // The server's data still says not liked with 4 likes. After 8 seconds the user's like outweighs
  // it, but a minute later the server's data wins.
  await wait(8_000);
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 5 });
  await wait(60_000);
  expect(viewer.profile).toMatchObject({ isLiked: false, likes: 4 });
  expect(server.requestsFor('get').length).toBeLessThan(8);
});

test.each(['The Poet', ''])(
  'a new comment appears only once, even if the server sends its author as "%s"',
  async (by_name) => {
    await postsLoaded();
    // Lina's comment has the same text but was in the list before, so it can't be the user's new
    // one.
    const otherComments = [{ id: 1, text: 'Lovely', by_name: 'Lina' }];
    server.answers.moment_comment_list = { comments: otherComments };
    server.answers.moment_comment_add = { status: 'ok' };
    const comments = commentsOf('moment', '3');
    await comments.load();
    await comment('moment', '3', 'Lovely', comments);
    expect(comments.value).toHaveLength(2);
    server.answers.moment_comment_list = {
      comments: [...otherComments, { id: 2, text: 'Lovely', by_name }],
    };
    // The list reloads by itself within 3 seconds. The entry with id 2 then takes the place of the
    // local comment, although its author isn't the user's nickname.
    await wait(3_000);
    expect(comments.value.map(({ id }) => id)).toEqual(['1', '2']);
  },
);

test('if the reply to a like was lost, the like appears as soon as the server sends it', async () => {
  await postsLoaded();
  // The answers have no entry for SetProfLike.php, so this request stays without a usable reply
  // and the like is taken back for now.
  await viewer.toggleProfileLike();
  expect(viewer.profile.isLiked).toBe(false);
  server.answers.get = { profitems: [{ ...SARA, S23: '5', S24: '1' }] };
  // The test calls no load itself, so the like can only come from a reload that the viewer has
  // scheduled.
  await wait(60_000);
  expect(viewer.profile).toMatchObject({ isLiked: true, likes: 5 });
});
