import { KeyboardNavigation } from '@blockly/keyboard-navigation';
import trash from '@tabler/icons/outline/trash.svg?raw';
import 'blockly/blocks';
import * as Blockly from 'blockly/core';
import * as english from 'blockly/msg/en';
import { Order, phpGenerator } from 'blockly/php';
import type { Workspace, WorkspaceOptions } from '.';
import './blockly.css';

Blockly.setLocale(english as unknown as { [key: string]: string }); // Its types know no module of texts.
// Shown where Enter does nothing. The usual text leads to a list of keys that this page does not have.
Blockly.Msg.HELP_PROMPT = 'T leads to the blocks, M moves one, and Delete removes it.';

Blockly.common.defineBlocksWithJsonArray([
  {
    type: 'workflow_controls_if',
    message0: 'if %1',
    args0: [{ type: 'input_value', name: 'IF' }],
    style: 'rule_blocks',
    inputsInline: true,
  },
]);

/** "And" and "or" get a colour of their own: in that of the comparisons, a nested condition is hard to read. */
const operation = Blockly.Blocks.logic_operation;
Blockly.Blocks.logic_operation = {
  ...operation,
  init(this: Blockly.Block) {
    operation.init.call(this);
    this.setStyle('operation_blocks');
  },
};

phpGenerator.forBlock.workflow_controls_if = (block, php) =>
  `if (!${php.valueToCode(block, 'IF', Order.LOGICAL_NOT) || 'false'}) {\n  return false;\n}\n`;

// Quoted, a name stays a text whatever it holds.
phpGenerator.forBlock.workflow_attribute = (block, php) => [`$entity[${php.quote_(block.getFieldValue('NAME'))}]`, Order.MEMBER];

/** Values are round and what joins them is square: the usual points of a nested condition would be wider than the editor. */
class Shapes extends Blockly.zelos.ConstantProvider {
  override shapeFor(connection: Blockly.RenderedConnection) {
    const shape = super.shapeFor(connection);
    return shape === this.HEXAGONAL ? this.SQUARED! : shape;
  }
}

class Renderer extends Blockly.zelos.Renderer {
  protected override makeConstants_() {
    return Object.assign(new Shapes(), { FIELD_BORDER_RECT_RADIUS: 8 });
  }
}

Blockly.blockRendering.register('rounded', Renderer);
KeyboardNavigation.registerKeyboardNavigationStyles();
KeyboardNavigation.registerFlyoutCursor(); // Before the first editor: it looks for the cursor as it starts.

export function openIn(el: HTMLElement, { toolbox, attributes, xml }: WorkspaceOptions): Workspace {
  const stored = parsed(xml);
  defineAttribute(attributes, stored);
  const menus = holderOfMenus(el);
  const workspace = Blockly.inject(el, {
    toolbox: { kind: 'flyoutToolbox', contents: toolbox.map(type => ({ kind: 'block', type })) },
    scrollbars: true,
    trashcan: true,
    maxTrashcanContents: 0,
    sounds: false,
    media: 'data:,', // Left out, its pictures would be asked for on its makers' site.
    renderer: 'rounded',
    theme: themeOf(el),
    grid: { spacing: 24, length: 2, colour: colourOf(el, 'var(--brand-line)') },
    zoom: { startScale: el.clientWidth < 500 ? 0.55 : 0.8 },
  });
  const keyboard = new KeyboardNavigation(workspace);
  drawTrashCan(el);
  Blockly.Events.setRecordUndo(false); // Undo would take away the stored blocks.
  const hasLostBlocks = !!xml?.trim() && !(stored && load(stored, workspace));
  Blockly.Events.setRecordUndo(true);
  // A block outside any "if" decides nothing, and looks so.
  workspace.addChangeListener(Blockly.Events.disableOrphans);
  // What can be undone is work, as if it had been typed.
  workspace.addChangeListener(({ recordUndo }) => recordUndo && el.dispatchEvent(new Event('input', { bubbles: true })));
  el.addEventListener('focusin', ({ target }) => nameFocused(target as Element, workspace));
  const sizes = new ResizeObserver(() => Blockly.svgResize(workspace));
  sizes.observe(el);

  return {
    hasLostBlocks,
    toXml: () => Blockly.Xml.domToText(Blockly.Xml.workspaceToDom(workspace)),
    toCode() {
      const conditions = phpGenerator.workspaceToCode(workspace);
      return conditions && `${conditions}return true;\n`;
    },
    destroy() {
      sizes.disconnect();
      keyboard.dispose();
      workspace.dispose();
      menus.remove();
    },
  };
}

/** The editor names none of its parts: a screen reader would find nothing but "graphic". */
function nameFocused(element: Element, workspace: Blockly.WorkspaceSvg) {
  const node = workspace.lookUpFocusableNode(element.id) ?? workspace.getFlyout()?.getWorkspace().lookUpFocusableNode(element.id);
  if (node instanceof Blockly.BlockSvg) element.ariaLabel = node.toString();
  if (node instanceof Blockly.Field) element.ariaLabel = node.getText();
  if (node instanceof Blockly.RenderedConnection) element.ariaLabel = `Empty place in ${node.getSourceBlock()}`;
}

function parsed(xml?: string | null) {
  const { documentElement: root } = new DOMParser().parseFromString(xml ?? '', 'text/xml');
  return root.localName === 'xml' && !root.querySelector('parsererror') ? root : undefined;
}

/** Answers whether all of it arrived: the editor throws at an unknown block, and drops an unknown field or socket in silence. */
function load(stored: Element, workspace: Blockly.WorkspaceSvg) {
  const sizeOf = (root: Element) => root.querySelectorAll('block, value').length;
  const fieldsOf = (root: Element) =>
    [...root.querySelectorAll('field')].map(field => `${field.getAttribute('name')} ${field.textContent}`);
  try {
    Blockly.Xml.domToWorkspace(stored, workspace);
  } catch (problem) {
    console.warn(problem);
    workspace.clear();
    return false;
  }
  const shown = Blockly.Xml.workspaceToDom(workspace);
  return sizeOf(shown) === sizeOf(stored) && fieldsOf(stored).every(field => fieldsOf(shown).includes(field));
}

/** A stored name stays among the choices, also when the kind no longer has it. */
function defineAttribute(known: readonly string[], stored?: Element) {
  const used = [...(stored?.querySelectorAll('block[type=workflow_attribute] > field') ?? [])].map(field => field.textContent ?? '');
  const choices = [...new Set([...known, ...used])].map((name): [string, string] => [name, name]);
  Blockly.Blocks.workflow_attribute = {
    init(this: Blockly.Block) {
      const name: Blockly.Field = known.length ? new Blockly.FieldDropdown(choices) : new Blockly.FieldTextInput('attribute');
      this.appendDummyInput().appendField(name, 'NAME');
      this.setOutput(true);
      this.setStyle('attribute_blocks');
    },
  };
}

/** The editor's menus and inputs go into the body, where a modal dialog would cover them. It places them from the page's corner. */
function holderOfMenus(el: HTMLElement) {
  const holder = document.createElement('div');
  holder.style.cssText = `position: fixed; left: ${-scrollX}px; top: ${-scrollY}px; width: 100vw; z-index: 100`;
  (el.closest('dialog') ?? document.body).append(holder);
  Blockly.common.setParentContainer(holder);
  return holder;
}

function drawTrashCan(el: HTMLElement) {
  const picture = trash.replace('<svg', '<svg x="12" y="18"');
  el.querySelector('.blocklyTrash')?.insertAdjacentHTML('beforeend', `<circle cx="24" cy="30" r="26"/>${picture}`);
}

function themeOf(el: HTMLElement) {
  const colours = (fill: string, edge: string) => {
    const [colourPrimary, colourTertiary] = [colourOf(el, fill), colourOf(el, edge)];
    return { colourPrimary, colourSecondary: colourPrimary, colourTertiary };
  };
  const tinted = (hue: number) => colours(`oklch(0.93 0.045 ${hue})`, `oklch(0.74 0.1 ${hue})`);
  return Blockly.Theme.defineTheme('site', {
    name: 'site',
    blockStyles: {
      rule_blocks: colours('var(--brand-fill)', 'var(--brand-ink)'),
      operation_blocks: colours('var(--brand-soft)', 'var(--brand-line)'),
      logic_blocks: tinted(230),
      math_blocks: tinted(75),
      attribute_blocks: tinted(160),
    },
    componentStyles: {
      flyoutBackgroundColour: colourOf(el, 'var(--ground)'),
      flyoutOpacity: 1,
      scrollbarColour: colourOf(el, 'var(--line)'),
      selectedGlowColour: colourOf(el, 'var(--ink)'),
    },
    fontStyle: { family: getComputedStyle(el).fontFamily, weight: '700', size: 13 },
  });
}

/** A colour of the style sheets as "#rrggbb", the only form that a theme takes. */
function colourOf(el: HTMLElement, colour: string) {
  const canvas = document.createElement('canvas');
  el.append(canvas);
  canvas.style.color = colour;
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = getComputedStyle(canvas).color;
  pen.fillRect(0, 0, 1, 1);
  canvas.remove();
  const [red, green, blue] = pen.getImageData(0, 0, 1, 1).data;
  return Blockly.utils.colour.rgbToHex(red!, green!, blue!);
}
