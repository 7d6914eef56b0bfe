export { loadFonts } from './loadFonts';
export { mount } from './mount';
