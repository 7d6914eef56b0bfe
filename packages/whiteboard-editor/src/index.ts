export { EditorBanner } from './controls/notices';
export { EditorErrorDialog } from './dialogs/messages';
export * from './scene';
export { WhiteboardEditor } from './WhiteboardEditor';
