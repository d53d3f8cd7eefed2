import type { WizardOptions } from './options';

type Position = Pick<WizardOptions, 'slides' | 'currentSlide' | 'finishText' | 'onFirstPreviousClicked'>;

/** The labels of the two buttons, and whether the first can be pressed. On the finish view Next keeps its `former` label. */
export function buttonsAt({ slides, currentSlide = 0, finishText = 'Finish', onFirstPreviousClicked: exit }: Position, former = 'Next') {
  const slide = slides[currentSlide];
  const isFirst = currentSlide === 0;
  const canGoBack = !!slide && !slide.disablePrevious && (!isFirst || !!exit);
  const onSlide = canGoBack && currentSlide === slides.length - 1 ? finishText : 'Next';
  return { previous: isFirst && exit ? 'Exit' : 'Previous', canGoBack, next: slide ? onSlide : former };
}
