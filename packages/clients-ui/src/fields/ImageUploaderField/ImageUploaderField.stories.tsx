/*
 * Shows the uploader in its two phases: choosing an image, and an uploaded one at rest, loading or
 * failed.
 */
import { ImageUploaderField, type ImageUploaderFieldProps } from './ImageUploaderField';

/**
 * Encoded because a bare `#` of the colours would end the data and begin a fragment.
 */
const preview = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><rect width="16" height="9" fill="#8ba6bd"/><path d="M0 9l5-5 4 4 3-2 4 3z" fill="#40566b"/></svg>',
)}`;

/**
 * The props come last, so a story can replace a default; even `preview={undefined}` takes the
 * picture away.
 */
const Example = (props: ImageUploaderFieldProps) => (
  <div style={{ alignSelf: 'start', width: 240 }}>
    <ImageUploaderField
      preview={preview}
      labelChange="Choose a background"
      labelReset="Remove the background"
      description="PNG or JPEG, at least 1280 × 720"
      accept="image/png, image/jpeg"
      {...props}
    />
  </div>
);

export const Choosing = () => (
  <>
    <Example />
    <Example label="Background" preview={undefined} />
  </>
);

export const Uploaded = () => (
  <>
    <Example isUploaded />
    <Example isUploaded isLoading />
    <Example isUploaded isFailed description="The image could not be read" />
  </>
);
