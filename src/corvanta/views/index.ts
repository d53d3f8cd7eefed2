// Those that only one screen needs have a door of their own: account, pickers, resident-import, side-menu.
export * from './bars/adorn-menus';
export * from './bars/tab-bar';
export * from './bars/title-bar';
export * from './date-time-picker';
export * from './embedded-image/embedded-image';
export * from './embedded-image/embedded-image-gallery';
export * from './empty';
export * from './home-menu/home-menu-items';
export * from './icons';
export * from './items';
export * from './login-switch';
export * from './marks';
export * from './removal-question';
export * from './said';
export * from './save-failure';
export * from './streams';
