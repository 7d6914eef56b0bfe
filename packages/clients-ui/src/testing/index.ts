export { loadFonts } from './loadFonts';
export { mount } from './mount';
export { pressByScreenReader } from './pressByScreenReader';
