import { dayFromToday } from '../shared/days';
import type { Seed } from '../state/service_state';
import { products } from './products';

/**
 * The data of the example service, the same at every start.
 *
 * To try rights, enter any room with one of the names below as the nickname, and its password. To
 * try accounts, sign in with an e-mail address and password from below, or with any address and the
 * code that the service prints. The passwords are examples: the service is for one machine only.
 */

const color = (code: string) => ({ style_mob: code, style_room: code, color_1: code });
const welcome = (text: string) => ({ titel_2: text, title_2: text });
const shownAs = (description: string, picture: string) => ({
  disable_user1: description,
  url_setting: `uploadsRoom/${picture}.png`,
});
const fourSeats = { talk_setting: '4' };
const closed = (message: string) => ({ room_look_set: '1', room_look_msg: message });
const withDoor = (message: string) => ({ room_look_set: '2', room_look_msg: message });

export const seed: Seed = {
  products,

  networks: [
    { id: '1', nameAr: 'غرف مميزة', nameEn: 'Featured', icon: 1 },
    { id: '2', nameAr: 'الخليج', nameEn: 'Gulf', icon: 2 },
    { id: '3', nameAr: 'بلاد الشام', nameEn: 'Levant', icon: 3 },
    { id: '4', nameAr: 'مصر والسودان', nameEn: 'Nile', icon: 4 },
    { id: '5', nameAr: 'المغرب العربي', nameEn: 'Maghreb', icon: 5 },
  ],

  names: [
    // The owner of every room, with all rights in it. Has an entrance effect.
    {
      nameId: 101,
      nickname: 'سلطان',
      password: 'owner',
      roomRank: 10,
      tier: 7,
      entrance: { id: 'crown', url: 'uploadsRoom/entrances/crown.svg', title: 'الملك' },
    },
    // A master: moderates and changes settings, but can't act on the owner.
    { nameId: 102, nickname: 'Dalia', password: 'master', roomRank: 4, tier: 5 },
    // An admin: may mute, kick, control the mic, clear the chat and post announcements, but not ban.
    { nameId: 103, nickname: 'Karim', password: 'admin', roomRank: 2, tier: 3 },
    // Members: may enter members' rooms and send photos.
    { nameId: 104, nickname: 'نورة', password: 'member', roomRank: 1, tier: 5 },
    { nameId: 105, nickname: 'Youssef', password: 'member', roomRank: 1, tier: 1 },
    // Service staff: can ban somebody from all rooms, and stop all messages in a room.
    { nameId: 106, nickname: 'المدير العام', password: 'manager', serviceRank: 10, tier: 7 },
  ],

  /** A getter, so that expiry dates are counted from the day on which the service starts. */
  get accounts(): Seed['accounts'] {
    return [
      // Owns a bit of everything: coins, rooms, and names to which purchases can be bound.
      {
        accountId: 4201,
        username: 'سلطان',
        email: 'sultan@example.com',
        password: 'sultan-1234',
        coins: 1500,
        names: new Map([
          [101, null],
          [104, dayFromToday(12)],
        ]),
        rooms: new Map([
          ['1001', dayFromToday(200)],
          ['1003', dayFromToday(-2)],
        ]),
        services: [
          {
            serviceId: 71,
            kind: 'premium_entrance',
            productId: 'entrance-falcon',
            assetRef: 'الصقر الذهبي',
            lastDay: dayFromToday(60),
            boundNameId: 101,
          },
          {
            serviceId: 72,
            kind: 'chat_box',
            productId: 'chat-box-night',
            assetRef: 'ليل الصحراء',
            lastDay: dayFromToday(-5),
          },
          {
            serviceId: 73,
            kind: 'sound_emoji',
            productId: 'sound-emoji-oud',
            assetRef: 'عود',
            lastDay: null,
          },
        ],
      },
      // Owns only coins.
      {
        accountId: 4202,
        username: 'Lina',
        email: 'lina@example.com',
        password: 'lina-1234',
        coins: 40,
      },
      {
        accountId: 4203,
        username: 'Dalia',
        email: 'dalia@example.com',
        password: 'dalia-1234',
        coins: 5000,
        names: new Map([[102, null]]),
      },
    ];
  },

  rooms: [
    {
      number: '1001',
      networkId: '2',
      nameAr: 'مجلس الأصدقاء',
      nameEn: 'Friends Majlis',
      isFeatured: true,
      settings: {
        ...color('#0F766E'),
        ...welcome(
          'أهلاً %NAME%! سلمى هنا دائماً: اكتب لها، أو اسألها عن المايك لتجرّب صوتك.↕↕↕' +
            'Hello %NAME%! Salma is always here: write to her, or ask her about the mic to try your voice.',
        ),
        ...shownAs('جلسة مفتوحة للجميع، والمايك بالدور', 'majlis'),
      },
    },
    {
      number: '1002',
      networkId: '2',
      nameAr: 'ديوانية الخليج',
      nameEn: 'Gulf Diwan',
      settings: {
        ...color('#1D4ED8'),
        ...welcome('حياك الله %NAME%. أربعة مايكات مفتوحة، اختر مقعدك.'),
        ...shownAs('أربعة مايكات وسوالف آخر الليل', 'diwan'),
        ...fourSeats,
      },
    },
    {
      number: '1003',
      networkId: '2',
      nameAr: 'شعر ونبط',
      nameEn: 'Poetry Night',
      settings: {
        ...color('#7C3AED'),
        ...welcome('مرحباً %NAME%، شاركنا بيتاً من اختيارك.'),
        ...shownAs('قصائد فصيحة ونبطية كل مساء', 'poetry'),
      },
    },
    {
      number: '2001',
      networkId: '3',
      nameAr: 'قهوة الشام',
      nameEn: 'Damascus Café',
      isFeatured: true,
      settings: {
        ...color('#B45309'),
        ...welcome('أهلا وسهلا %NAME%، القهوة عالنار.'),
        ...shownAs('قعدة هادية وأغاني زمان', 'cafe'),
      },
    },
    {
      // Each of the room's passwords gives a rank: member, admin or general master.
      number: '2002',
      networkId: '3',
      nameAr: 'عائلة الياسمين',
      nameEn: 'Jasmine Family',
      passwords: { member: 'jasmine', admin: 'jasmine-admin', master: '246810', code: '2468' },
      settings: {
        ...color('#BE185D'),
        ...welcome('نورت البيت يا %NAME%.'),
        ...shownAs('للأعضاء فقط، بكلمة سر الغرفة', 'jasmine'),
        ...closed('هذه الغرفة للأعضاء. ادخل بكلمة سر الغرفة.'),
      },
    },
    {
      number: '2003',
      networkId: '3',
      nameAr: 'تعلّم الإنجليزية',
      nameEn: 'English Practice',
      settings: {
        ...color('#0369A1'),
        ...welcome('Welcome %NAME%! Speak slowly, make mistakes, have fun.'),
        ...shownAs('Friendly conversation for beginners', 'english'),
      },
    },
    {
      // Has a door: newcomers wait until somebody with the rank of admin or above admits them.
      number: '3001',
      networkId: '4',
      nameAr: 'قعدة النيل',
      nameEn: 'Nile Terrace',
      settings: {
        ...color('#15803D'),
        ...welcome('منوّر يا %NAME%!'),
        ...shownAs('الدخول بموافقة المشرفين', 'nile'),
        ...withDoor('أهلاً بك! سنفتح لك الباب بعد لحظات.'),
      },
    },
    {
      number: '3002',
      networkId: '4',
      nameAr: 'كورة ونقاش',
      nameEn: 'Football Talk',
      isFeatured: true,
      settings: {
        ...color('#166534'),
        ...welcome('أهلاً %NAME%، من تشجع الليلة؟'),
        ...shownAs('تحليل المباريات بدون تعصب', 'football'),
      },
    },
    {
      number: '3003',
      networkId: '4',
      nameAr: 'مطبخ أم حسن',
      nameEn: 'Home Kitchen',
      settings: {
        ...color('#C2410C'),
        ...welcome('تفضل %NAME%، ماذا نطبخ اليوم؟'),
        ...shownAs('وصفات سهلة من بيوتنا', 'kitchen'),
      },
    },
    {
      number: '4001',
      networkId: '5',
      nameAr: 'أتاي وحكايات',
      nameEn: 'Tea and Tales',
      isFeatured: true,
      settings: {
        ...color('#A16207'),
        ...welcome('مرحبا بيك %NAME%!'),
        ...shownAs('حكايات من طنجة إلى تونس', 'tea'),
      },
    },
    {
      number: '4002',
      networkId: '5',
      nameAr: 'راي ومالوف',
      nameEn: 'Raï and Malouf',
      settings: {
        ...color('#9333EA'),
        ...welcome('أهلا %NAME%، اسمع أو غنِّ معنا.'),
        ...shownAs('موسيقى وغناء على المايك', 'music'),
      },
    },
    {
      number: '4003',
      networkId: '5',
      nameAr: 'تقنية وبرمجة',
      nameEn: 'Tech Corner',
      settings: {
        ...color('#334155'),
        ...welcome('أهلاً %NAME%، اسأل ولا تتردد.'),
        ...shownAs('أسئلة وأجوبة للمبرمجين والهواة', 'tech'),
      },
    },
  ],
};

/** The demo bot. */
export const demoBotSeed = { roomNumber: '1001', nickname: 'سلمى', nicknameEn: 'Salma' };
