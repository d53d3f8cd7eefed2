import { device } from './device';

export type PictureSource = 'library' | 'camera';
export interface PictureOptions {
  /** The device lets the person crop the picture before it hands it over. */
  allowEditing?: boolean;
}

/** The device's camera and photo library. A browser has neither: there a file input does the asking. */
export const camera = {
  isAvailable: () => device.isNative,

  /** Asks where the picture shall come from. Nothing when the person cancels. */
  async chooseSource(): Promise<PictureSource | undefined> {
    const { Capacitor } = await import('@capacitor/core');
    if (!Capacitor.isPluginAvailable('ActionSheet')) return 'camera';
    const { ActionSheet, ActionSheetButtonStyle } = await import('@capacitor/action-sheet');
    const { index } = await ActionSheet.showActions({
      title: 'Please Select',
      cancelable: true,
      options: [{ title: 'Pick from Photo Library' }, { title: 'Take a Photo' }, { title: 'Cancel', style: ActionSheetButtonStyle.Cancel }],
    });
    return (['library', 'camera'] as const)[index];
  },

  /** Nothing when the person cancels; rejects when the device cannot or may not deliver. */
  async getPicture(source: PictureSource, { allowEditing }: PictureOptions = {}): Promise<Blob | undefined> {
    const { Camera, CameraErrorCode: Code, EncodingType } = await import('@capacitor/camera');
    const settings = { ...small, editable: allowEditing ? 'in-app' : 'no' } as const;
    const cancels: unknown[] = [Code.TakePhotoCancelled, Code.ChooseMediaCancelled, Code.EditPhotoCancelled];
    try {
      const picture =
        source === 'camera'
          ? await Camera.takePhoto({ ...settings, encodingType: EncodingType.JPEG })
          : (await Camera.chooseFromGallery(settings)).results[0];
      return picture?.webPath ? await contentAt(picture.webPath) : undefined;
    } catch (problem) {
      if (!cancels.includes((problem as { code?: string }).code)) throw problem;
    }
  },
};

/** The picture travels inside a record, so it is asked for small. */
const small = { quality: 70, targetWidth: 800, targetHeight: 800, correctOrientation: true };

async function contentAt(address: string) {
  const content = await (await fetch(address)).blob();
  return content.type.startsWith('image/') ? content : new Blob([content], { type: 'image/jpeg' });
}
