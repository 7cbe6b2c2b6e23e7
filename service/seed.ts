import type { RoomInit } from './room';

/**
 * The example place: every start begins with exactly this.
 *
 * To try rights, enter any room with one of the names below, typed as the nickname, and its
 * password. The passwords are examples: the service is for one machine only.
 */

export interface NetworkSeed {
  id: string;
  nameAr: string;
  nameEn: string;
  /** Number of a picture, 0 to 70. */
  icon: number;
}

export interface NameSeed {
  nameId: number;
  nickname: string;
  password: string;
  colorTp?: string;
  fileType?: string;
  /** 1 member, 2 admin, 3 super admin, 4 master, 10 owner: in every room. */
  roomRank?: number;
  serviceRank?: number;
}

export interface Seed {
  networks: NetworkSeed[];
  names: NameSeed[];
  rooms: Omit<RoomInit, 'staff'>[];
  /** The member who answers: the room it lives in, and its names. */
  resident: { roomNumber: string; nickname: string; nicknameEn: string };
}

const colour = (code: string) => ({ style_mob: code, style_room: code, color_1: code });
const welcome = (text: string) => ({ titel_2: text, title_2: text });

export const seed: Seed = {
  networks: [
    { id: '1', nameAr: 'غرف مميزة', nameEn: 'Featured', icon: 1 },
    { id: '2', nameAr: 'الخليج', nameEn: 'Gulf', icon: 2 },
    { id: '3', nameAr: 'بلاد الشام', nameEn: 'Levant', icon: 3 },
    { id: '4', nameAr: 'مصر والسودان', nameEn: 'Nile', icon: 4 },
    { id: '5', nameAr: 'المغرب العربي', nameEn: 'Maghreb', icon: 5 },
  ],

  names: [
    // Owns every room: settings, staff, everything inside a room.
    { nameId: 101, nickname: 'سلطان', password: 'owner', roomRank: 10, fileType: '7' },
    // A master: moderates and changes settings, but cannot touch the owner.
    { nameId: 102, nickname: 'Dalia', password: 'master', roomRank: 4, fileType: '5' },
    // An admin: may stop, kick, control the mic, clear the text and announce. May not ban.
    { nameId: 103, nickname: 'Karim', password: 'admin', roomRank: 2, fileType: '3' },
    // Members: may enter members' rooms and send photos.
    { nameId: 104, nickname: 'نورة', password: 'member', roomRank: 1, fileType: '1' },
    { nameId: 105, nickname: 'Youssef', password: 'member', roomRank: 1, fileType: '1' },
    // Runs the service: bans from all rooms at once, and can stop all writing in a room.
    { nameId: 106, nickname: 'المدير العام', password: 'manager', serviceRank: 10, fileType: '7' },
  ],

  rooms: [
    {
      number: '1001',
      networkId: '2',
      nameAr: 'مجلس الأصدقاء',
      nameEn: 'Friends Majlis',
      featured: true,
      settings: {
        ...colour('#0F766E'),
        ...welcome(
          'أهلاً %NAME%! سلمى هنا دائماً: اكتب لها أو خذ المايك وجرّب صوتك.↕↕↕' +
            'Hello %NAME%! Salma is always here: write to her, or take the mic and try your voice.',
        ),
        disable_user1: 'جلسة مفتوحة للجميع، والمايك بالدور',
        url_setting: 'uploadsRoom/majlis.png',
      },
    },
    {
      number: '1002',
      networkId: '2',
      nameAr: 'ديوانية الخليج',
      nameEn: 'Gulf Diwan',
      settings: {
        ...colour('#1D4ED8'),
        ...welcome('حياك الله %NAME%. أربعة مايكات مفتوحة، اختر مقعدك.'),
        disable_user1: 'أربعة مايكات وسوالف آخر الليل',
        url_setting: 'uploadsRoom/diwan.png',
        talk_setting: '4',
      },
    },
    {
      number: '1003',
      networkId: '2',
      nameAr: 'شعر ونبط',
      nameEn: 'Poetry Night',
      settings: {
        ...colour('#7C3AED'),
        ...welcome('مرحباً %NAME%، شاركنا بيتاً من اختيارك.'),
        disable_user1: 'قصائد فصيحة ونبطية كل مساء',
        url_setting: 'uploadsRoom/poetry.png',
      },
    },
    {
      number: '2001',
      networkId: '3',
      nameAr: 'قهوة الشام',
      nameEn: 'Damascus Café',
      featured: true,
      settings: {
        ...colour('#B45309'),
        ...welcome('أهلا وسهلا %NAME%، القهوة عالنار.'),
        disable_user1: 'قعدة هادية وأغاني زمان',
        url_setting: 'uploadsRoom/cafe.png',
      },
    },
    {
      // Password of the room: jasmine. It makes whoever enters with it a member.
      number: '2002',
      networkId: '3',
      nameAr: 'عائلة الياسمين',
      nameEn: 'Jasmine Family',
      memberPassword: 'jasmine',
      settings: {
        ...colour('#BE185D'),
        ...welcome('نورت البيت يا %NAME%.'),
        disable_user1: 'للأعضاء فقط، بكلمة سر الغرفة',
        url_setting: 'uploadsRoom/jasmine.png',
        room_look_set: '1',
        room_look_msg: 'هذه الغرفة للأعضاء. ادخل بكلمة سر الغرفة.',
      },
    },
    {
      number: '2003',
      networkId: '3',
      nameAr: 'تعلّم الإنجليزية',
      nameEn: 'English Practice',
      settings: {
        ...colour('#0369A1'),
        ...welcome('Welcome %NAME%! Speak slowly, make mistakes, have fun.'),
        disable_user1: 'Friendly conversation for beginners',
        url_setting: 'uploadsRoom/english.png',
      },
    },
    {
      // Has a door: an admin or anybody above must let others in.
      number: '3001',
      networkId: '4',
      nameAr: 'قعدة النيل',
      nameEn: 'Nile Terrace',
      settings: {
        ...colour('#15803D'),
        ...welcome('منوّر يا %NAME%!'),
        disable_user1: 'الدخول بموافقة المشرفين',
        url_setting: 'uploadsRoom/nile.png',
        room_look_set: '2',
      },
    },
    {
      number: '3002',
      networkId: '4',
      nameAr: 'كورة ونقاش',
      nameEn: 'Football Talk',
      featured: true,
      settings: {
        ...colour('#166534'),
        ...welcome('أهلاً %NAME%، من تشجع الليلة؟'),
        disable_user1: 'تحليل المباريات بدون تعصب',
        url_setting: 'uploadsRoom/football.png',
      },
    },
    {
      number: '3003',
      networkId: '4',
      nameAr: 'مطبخ أم حسن',
      nameEn: 'Home Kitchen',
      settings: {
        ...colour('#C2410C'),
        ...welcome('تفضل %NAME%، ماذا نطبخ اليوم؟'),
        disable_user1: 'وصفات سهلة من بيوتنا',
        url_setting: 'uploadsRoom/kitchen.png',
      },
    },
    {
      number: '4001',
      networkId: '5',
      nameAr: 'أتاي وحكايات',
      nameEn: 'Tea and Tales',
      featured: true,
      settings: {
        ...colour('#A16207'),
        ...welcome('مرحبا بيك %NAME%!'),
        disable_user1: 'حكايات من طنجة إلى تونس',
        url_setting: 'uploadsRoom/tea.png',
      },
    },
    {
      number: '4002',
      networkId: '5',
      nameAr: 'راي ومالوف',
      nameEn: 'Raï and Malouf',
      settings: {
        ...colour('#9333EA'),
        ...welcome('أهلا %NAME%، اسمع أو غنِّ معنا.'),
        disable_user1: 'موسيقى وغناء على المايك',
        url_setting: 'uploadsRoom/music.png',
      },
    },
    {
      number: '4003',
      networkId: '5',
      nameAr: 'تقنية وبرمجة',
      nameEn: 'Tech Corner',
      settings: {
        ...colour('#334155'),
        ...welcome('أهلاً %NAME%، اسأل ولا تتردد.'),
        disable_user1: 'أسئلة وأجوبة للمبرمجين والهواة',
        url_setting: 'uploadsRoom/tech.png',
      },
    },
  ],

  resident: { roomNumber: '1001', nickname: 'سلمى', nicknameEn: 'Salma' },
};
