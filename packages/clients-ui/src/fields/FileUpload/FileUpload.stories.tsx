/*
 * Shows the drop area set up for a single video, with the allowed extensions spelled out.
 */
import { FileUpload } from './FileUpload';

export const Video = () => (
  <div style={{ width: 480 }}>
    <FileUpload
      accept={{ 'video/*': ['.mp4', '.webm', '.mkv'] }}
      multiple={false}
      browseFilesActionText="Open a file"
      allowedExtensionsText="File extension: mp4, webm, mkv"
    />
  </div>
);
