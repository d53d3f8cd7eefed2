/** On the bus of the builder tile. All but the first carry the menu, and the last three a link. */
export const events = {
  showList: 'trigger:supermenubuilder:show:list',
  showConfigure: 'trigger:supermenubuilder:show:configure',
  showEditLink: 'trigger:supermenubuilder:show:edit-link',
  saveLink: 'trigger:supermenubuilder:save:link',
  deleteLink: 'trigger:supermenubuilder:delete:link',
};
