import { translations } from './translations';

// Tests read what the app says, in English unless they choose another language.
await translations.use('en');
