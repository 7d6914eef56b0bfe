export { type AppParameters, createApp } from './lib/createApp';
