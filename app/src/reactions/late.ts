export { ReactionsLayer } from './overlay/ReactionsLayer';
export { ReactionsSender } from './sender/ReactionsSender';
