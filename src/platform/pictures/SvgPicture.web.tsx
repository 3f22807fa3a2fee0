import type { SvgPictureProps } from './SvgPicture'

/** As an image a browser draws it by itself, and runs nothing that may stand in it. */
export const SvgPicture = ({ xml, size, onError }: SvgPictureProps) => (
  <img
    alt=""
    draggable={false}
    width={size}
    height={size}
    src={`data:image/svg+xml,${encodeURIComponent(xml)}`}
    onError={onError}
  />
)
