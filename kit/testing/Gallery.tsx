/*
 * Puts the kit's components on one page in many of their states. Four sections, for buttons and
 * chips, form controls, containers, and text with display elements, are rendered in turn by
 * Gallery. They are mostly built from small lists run through For, so one entry added to a list
 * adds a whole set of examples. The sample data and the Row helper above them are shared.
 * Components come through the package name, while the lists of glyphs, text styles and colours
 * come straight from the source, so new entries there appear without a change here.
 */
import * as Kit from '@parlonet/quenra'
import { For, type ParentProps } from 'solid-js'
import { glyphs } from '../display/glyphs'
import { textColors, textStyles } from '../styles/scales'

/**
 * The names used often or with parts of their own are pulled out; the others are reached through
 * Kit where they are used.
 */
const { Accordion, Box, Button, ButtonGroup, Chip, Field, Flex, Grid, Icon, Margins, Modal, Table, Tabs } = Kit

/**
 * An inline SVG, so drawing the page needs no image request. The angle brackets are
 * percent-encoded for use in a URL. It serves as the picture of chips, avatars and the modal, and
 * also as an option value where options are people.
 */
const picture = "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' style='background:teal'/%3E"
/**
 * Each entry pairs a number with a label, which is why the filtered selects below take 3 and [1,
 * 2] as values. The last label is long on purpose, to show how a narrow field copes with it. A
 * third element of true, added in Controls, marks an entry as chosen.
 */
const fruit: Kit.OptionEntry<number>[] = [
  [1, 'Banana'],
  [2, 'Cherry'],
  [3, 'A pomegranate with a rather long name'],
]
/**
 * One still page can't have several elements hovered, focused and pressed at once, so these states
 * are passed as class names. The leading undefined stands for the plain state and adds no class;
 * Buttons then shows Save as the label instead of the state's name.
 */
const forced = [undefined, 'is-hovered', 'is-focused', 'is-active']
/**
 * Object.keys returns plain strings, and the cast gives them back the key type that the style and
 * name props need. It holds as long as the record has no keys beyond its declared ones.
 */
const keys = <Key extends string>(record: Record<Key, unknown>) => Object.keys(record) as Key[]
/**
 * A handler has to be present for some states to show: with it a chip is enabled and gets its
 * cross, and an accordion item gets its switch.
 */
const nothing = () => {}

/**
 * Wraps its children in a row that breaks onto new lines, with the same margin setting for each,
 * so that the examples stay apart.
 */
const Row = (props: ParentProps) => (
  <Flex.Container wrap="wrap" alignItems="center">
    <Box>
      <Margins all="x8">{props.children}</Margins>
    </Box>
  </Flex.Container>
)

/**
 * Draws five variants with ten buttons each: four forced states, then disabled, icon with text,
 * small, small with an icon, square, and small square. Buttons that hold just an icon carry an
 * aria-label, as they have no text to be named by. The groups are fixed at 240 pixels so that
 * alignment and stretching have spare room to show in. The first chip has no handler and therefore
 * appears disabled and without a cross.
 */
const Buttons = () => (
  <>
    <For
      each={[{}, { primary: true }, { primary: true, danger: true }, { danger: true }, { ghost: true, danger: true }]}
    >
      {(variant) => (
        <Row>
          <For each={forced}>
            {(state) => (
              <Button {...variant} className={state}>
                {state ?? 'Save'}
              </Button>
            )}
          </For>
          <Button {...variant} disabled>
            Disabled
          </Button>
          <Button {...variant}>
            <Icon name="download" /> Download
          </Button>
          <Button {...variant} small>
            Small
          </Button>
          <Button {...variant} small aria-label="More">
            <Icon name="menu" size={20} />
          </Button>
          <Button {...variant} square aria-label="Delete">
            <Icon name="trash" size="20" />
          </Button>
          <Button {...variant} small square aria-label="Reset">
            <Icon name="undo" />
          </Button>
        </Row>
      )}
    </For>
    <Row>
      <For each={[{ align: 'end' }, { stretch: true }, { vertical: true, stretch: true }, { wrap: true }] as const}>
        {(layout) => (
          <ButtonGroup {...layout} style={{ width: 240 }}>
            <Button>Cancel</Button>
            <Button is="a" href="#gallery" primary>
              Link
            </Button>
          </ButtonGroup>
        )}
      </For>
    </Row>
    <Row>
      <Chip.Wrapper>
        <Chip>Fixed</Chip>
        <Chip onClick={nothing}>Removable</Chip>
        <Chip thumbUrl={picture} onClick={nothing}>
          Ann
        </Chip>
      </Chip.Wrapper>
    </Row>
  </>
)

/**
 * Shows each of the three toggles unchecked and checked, in four forced states and disabled, which
 * makes ten per row before the indeterminate checkbox. The text fields and selects are then
 * repeated for a plain, a wrong and a disabled state. The state is spread last, so it would win
 * over a prop of the same name set before it. Single cases follow, among them option lists with a
 * cursor, with several choices, with avatars and with no entries.
 */
const Controls = () => (
  <>
    <For each={[Kit.CheckBox, Kit.RadioButton, Kit.ToggleSwitch]}>
      {(Toggle) => (
        <Row>
          <For each={[false, true]}>
            {(checked) => (
              <>
                <For each={forced}>{(state) => <Toggle aria-label="On" checked={checked} className={state} />}</For>
                <Toggle aria-label="On" checked={checked} disabled />
              </>
            )}
          </For>
          <Kit.CheckBox aria-label="Some" indeterminate />
        </Row>
      )}
    </For>
    <For each={[{}, { error: 'Wrong' }, { disabled: true }]}>
      {(state) => (
        <>
          <Row>
            <Kit.TextInput placeholder="Name" {...state} />
            <Kit.UrlInput aria-label="Site" value="https://example.org" className="is-focused" {...state} />
            <Kit.EmailInput placeholder="Email" addon={<Icon name="mail" size="20" />} {...state} />
            <Kit.PasswordInput aria-label="Password" value="secret" className="is-hovered" {...state} />
            <Kit.InputBox type="date" aria-label="Day" value="2020-02-20" {...state} />
            <Kit.InputBox type="color" aria-label="Colour" value="#1d74f5" {...state} />
            <Kit.SelectInput aria-label="Fruit" placeholder="Choose" {...state}>
              <Kit.SelectInput.Option value="1">Banana</Kit.SelectInput.Option>
            </Kit.SelectInput>
          </Row>
          <Row>
            <Kit.Select options={fruit} placeholder="Select" {...state} />
            <Kit.SelectFiltered options={fruit} placeholder="Filter" value={3} {...state} />
            <Kit.MultiSelect options={fruit} placeholder="Several" {...state} />
            <Kit.MultiSelectFiltered options={fruit} placeholder="Several" value={[1, 2]} {...state} />
          </Row>
        </>
      )}
    </For>
    <Row>
      <Kit.TextAreaInput rows={3} placeholder="About" />
      <Kit.SelectInput aria-label="Fruit" multiple size={3} value={['2']}>
        <For each={fruit}>{([id, name]) => <Kit.SelectInput.Option value={id}>{name}</Kit.SelectInput.Option>}</For>
      </Kit.SelectInput>
      <Kit.SearchInput placeholder="Search" addon={<Icon name="magnifier" size="20" />} />
      <Kit.TelephoneInput placeholder="Phone" />
      <Kit.AutoComplete placeholder="People" options={[{ value: picture, label: 'Ann' }]} value={[picture]} />
      <Kit.InputBox.Skeleton />
    </Row>
    <Row>
      <Kit.Options aria-label="One" options={[...fruit, [4, 'Chosen', true]]} cursor={1} />
      <Kit.Options aria-label="Many" options={[[4, 'Chosen', true], ...fruit]} multiple renderItem={Kit.CheckOption} />
      <Kit.Options aria-label="People" options={[[picture, 'Ann']]} renderItem={Kit.OptionAvatar} />
      <Kit.Options aria-label="None" options={[]} />
    </Row>
  </>
)

/**
 * The labels find their controls through the fixed ids site and open, so this form may be on the
 * page just once; a second copy would duplicate the ids and leave its labels pointing at the
 * first. The two fields together cover a required label, description, error and hint.
 */
const Form = () => (
  <Kit.FieldGroup>
    <Field>
      <Field.Label htmlFor="site" required>
        Site name
      </Field.Label>
      <Field.Description>What people see first</Field.Description>
      <Field.Row>
        <Kit.TextInput id="site" error="Missing" />
      </Field.Row>
      <Field.Error>Give a name</Field.Error>
    </Field>
    <Field>
      <Field.Row>
        <Kit.ToggleSwitch id="open" />
        <Field.Label htmlFor="open">Open to all</Field.Label>
      </Field.Row>
      <Field.Hint>
        See <a href="#gallery">the rules</a>
      </Field.Hint>
    </Field>
  </Kit.FieldGroup>
)

/**
 * The accordion items cover closed, open with a switch, disabled, and always open. The disabled
 * one is given no handler, yet still shows a switch, turned off. The info callout is left without
 * a title to show the layout that has no heading. The modal is drawn open inside the grid, with a
 * select in it to show a control within the dialog.
 */
const Containers = () => (
  <Grid>
    <Grid.Item xs={4} md={4} lg={6}>
      <Accordion>
        <Accordion.Item title="Closed">Hidden</Accordion.Item>
        <Accordion.Item title="Open" defaultExpanded onToggleEnabled={nothing}>
          <Form />
        </Accordion.Item>
        <Accordion.Item title="Disabled" disabled />
        <Accordion.Item title="Always open" noncollapsible>
          <Kit.Headline.Skeleton />
          <Kit.Subtitle.Skeleton />
          <Kit.Paragraph.Skeleton />
          <Kit.Skeleton variant="rect" width={120} height={32} />
        </Accordion.Item>
      </Accordion>
    </Grid.Item>
    <Grid.Item xs={4} md={4} lg={6}>
      <Margins blockEnd="x8">
        <For each={['info', 'success', 'warning', 'danger'] as const}>
          {(type) => (
            <Kit.Callout type={type} title={type === 'info' ? undefined : type}>
              Something worth knowing
            </Kit.Callout>
          )}
        </For>
      </Margins>
      <Modal open aria-label="Poll">
        <Modal.Header>
          <Modal.Thumb url={picture} />
          <Modal.Title>Poll</Modal.Title>
          <Modal.Close />
        </Modal.Header>
        <Modal.Content>
          <Kit.Select options={fruit} aria-label="Fruit" />
        </Modal.Content>
        <Modal.Footer>
          <ButtonGroup align="end">
            <Button>Cancel</Button>
            <Button primary>Send</Button>
          </ButtonGroup>
        </Modal.Footer>
      </Modal>
    </Grid.Item>
  </Grid>
)

/**
 * The colour samples leave out names with disabled or alternative in them; alternative, for one,
 * defaults to white and would vanish on a white page. The explicit space after the del element is
 * needed because JSX drops whitespace around a line break. Each chevron gets its direction as a
 * computed prop, so the entry up becomes up={true}. The table repeats the same row in head, body
 * and foot, so that their styles can be compared.
 */
const Display = () => (
  <>
    <Kit.Headline>Headline</Kit.Headline>
    <Kit.Subtitle>Subtitle</Kit.Subtitle>
    <Kit.Paragraph>
      <b>Bold</b> <em>italic</em> <q>quoted</q> <code>code</code> <kbd>Ctrl</kbd> <time>noon</time> <del>gone</del>{' '}
      <ins>new</ins> <abbr title="Long">L</abbr> x<sup>2</sup> H<sub>2</sub> <small>small</small>
    </Kit.Paragraph>
    <Row>
      <For each={keys(textStyles)}>{(style) => <Box textStyle={style}>{style}</Box>}</For>
      <For each={textColors.filter((color) => !/disabled|alternative/.test(color))}>
        {(color) => <Box textColor={color}>{color}</Box>}
      </For>
    </Row>
    <Row>
      <For each={keys(glyphs)}>{(name) => <Icon name={name} size="24" />}</For>
      <For each={['up', 'right', 'down', 'left']}>{(way) => <Kit.Chevron size="24" {...{ [way]: true }} />}</For>
      <Kit.Avatar url={picture} title="Ann" />
    </Row>
    <Kit.Divider />
    <Kit.Level aria-label="Tiles">
      <For each={['0', '1', '2'] as const}>
        {(elevation) => (
          <Kit.Level.Item>
            <Kit.Tile elevation={elevation}>Tile {elevation}</Kit.Tile>
          </Kit.Level.Item>
        )}
      </For>
    </Kit.Level>
    <Tabs>
      <Tabs.Item active>Active</Tabs.Item>
      <Tabs.Item>Other</Tabs.Item>
      <Tabs.Item className="focus">Focused</Tabs.Item>
      <Tabs.Item disabled>Disabled</Tabs.Item>
    </Tabs>
    <Table fixed>
      <For each={[Table.Head, Table.Body, Table.Foot]}>
        {(Section) => (
          <Section>
            <Table.Row>
              <Table.Cell>Name</Table.Cell>
              <Table.Cell align="center">Kind</Table.Cell>
              <Table.Cell align="end">Count</Table.Cell>
            </Table.Row>
          </Section>
        )}
      </For>
    </Table>
    <Kit.Pagination count={1000} current={250} />
  </>
)

/** Every component in its states, to be looked at and checked for accessibility. */
export const Gallery = () => (
  <>
    <Buttons />
    <Controls />
    <Containers />
    <Display />
  </>
)
