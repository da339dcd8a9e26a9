/*
 * Turns a chosen set of Lucide icons into plain SVG strings, so they can go into slide HTML that
 * no React renders. Each icon's module is imported whole because the drawing data sits beside the
 * component in it. `POR_GRUPO` sorts the modules into groups; when the file loads, that table is
 * flattened once into `iconesDoEstudio`, and an index by id is built from the list. Checks and
 * drawing then go through the index, so an icon exists here only if it is both imported and placed
 * in a group.
 */
import * as activity from 'lucide-react/icons/activity'
import * as alarmClock from 'lucide-react/icons/alarm-clock'
import * as ambulance from 'lucide-react/icons/ambulance'
import * as arrowRight from 'lucide-react/icons/arrow-right'
import * as arrowUpRight from 'lucide-react/icons/arrow-up-right'
import * as award from 'lucide-react/icons/award'
import * as badgeCheck from 'lucide-react/icons/badge-check'
import * as ban from 'lucide-react/icons/ban'
import * as banknote from 'lucide-react/icons/banknote'
import * as bellRing from 'lucide-react/icons/bell-ring'
import * as bookOpen from 'lucide-react/icons/book-open'
import * as briefcase from 'lucide-react/icons/briefcase'
import * as brush from 'lucide-react/icons/brush'
import * as building from 'lucide-react/icons/building'
import * as buildingComplex from 'lucide-react/icons/building-complex'
import * as calculator from 'lucide-react/icons/calculator'
import * as calendar from 'lucide-react/icons/calendar'
import * as calendarCheck from 'lucide-react/icons/calendar-check'
import * as calendarClock from 'lucide-react/icons/calendar-clock'
import * as calendarDays from 'lucide-react/icons/calendar-days'
import * as camera from 'lucide-react/icons/camera'
import * as car from 'lucide-react/icons/car'
import * as cctv from 'lucide-react/icons/cctv'
import * as chartColumn from 'lucide-react/icons/chart-column'
import * as chartLine from 'lucide-react/icons/chart-line'
import * as chartPie from 'lucide-react/icons/chart-pie'
import * as check from 'lucide-react/icons/check'
import * as circleCheck from 'lucide-react/icons/circle-check'
import * as circleExclamationPoint from 'lucide-react/icons/circle-exclamation-point'
import * as circleLetterP from 'lucide-react/icons/circle-letter-p'
import * as circleX from 'lucide-react/icons/circle-x'
import * as clipboardCheck from 'lucide-react/icons/clipboard-check'
import * as clipboardList from 'lucide-react/icons/clipboard-list'
import * as clock from 'lucide-react/icons/clock'
import * as cloud from 'lucide-react/icons/cloud'
import * as coins from 'lucide-react/icons/coins'
import * as cpu from 'lucide-react/icons/cpu'
import * as cross from 'lucide-react/icons/cross'
import * as database from 'lucide-react/icons/database'
import * as dog from 'lucide-react/icons/dog'
import * as doorClosed from 'lucide-react/icons/door-closed'
import * as doorOpen from 'lucide-react/icons/door-open'
import * as droplets from 'lucide-react/icons/droplets'
import * as eye from 'lucide-react/icons/eye'
import * as factory from 'lucide-react/icons/factory'
import * as fileCheck from 'lucide-react/icons/file-check'
import * as filePenLine from 'lucide-react/icons/file-pen-line'
import * as fileSearch from 'lucide-react/icons/file-search'
import * as fileText from 'lucide-react/icons/file-text'
import * as fireExtinguisher from 'lucide-react/icons/fire-extinguisher'
import * as flag from 'lucide-react/icons/flag'
import * as flame from 'lucide-react/icons/flame'
import * as footprints from 'lucide-react/icons/footprints'
import * as gauge from 'lucide-react/icons/gauge'
import * as gavel from 'lucide-react/icons/gavel'
import * as globe from 'lucide-react/icons/globe'
import * as graduationCap from 'lucide-react/icons/graduation-cap'
import * as hammer from 'lucide-react/icons/hammer'
import * as handCoins from 'lucide-react/icons/hand-coins'
import * as handshake from 'lucide-react/icons/handshake'
import * as hardHat from 'lucide-react/icons/hard-hat'
import * as headset from 'lucide-react/icons/headset'
import * as heartHandshake from 'lucide-react/icons/heart-handshake'
import * as heartPulse from 'lucide-react/icons/heart-pulse'
import * as hospital from 'lucide-react/icons/hospital'
import * as hotel from 'lucide-react/icons/hotel'
import * as house from 'lucide-react/icons/house'
import * as idCard from 'lucide-react/icons/id-card'
import * as info from 'lucide-react/icons/info'
import * as keyRound from 'lucide-react/icons/key-round'
import * as landmark from 'lucide-react/icons/landmark'
import * as laptop from 'lucide-react/icons/laptop'
import * as layoutDashboard from 'lucide-react/icons/layout-dashboard'
import * as leaf from 'lucide-react/icons/leaf'
import * as lifeBuoy from 'lucide-react/icons/life-buoy'
import * as lightbulb from 'lucide-react/icons/lightbulb'
import * as link from 'lucide-react/icons/link'
import * as listChecks from 'lucide-react/icons/list-checks'
import * as lock from 'lucide-react/icons/lock'
import * as mail from 'lucide-react/icons/mail'
import * as map from 'lucide-react/icons/map'
import * as mapPin from 'lucide-react/icons/map-pin'
import * as megaphone from 'lucide-react/icons/megaphone'
import * as messageCircle from 'lucide-react/icons/message-circle'
import * as minus from 'lucide-react/icons/minus'
import * as monitor from 'lucide-react/icons/monitor'
import * as moon from 'lucide-react/icons/moon'
import * as navigation from 'lucide-react/icons/navigation'
import * as nfc from 'lucide-react/icons/nfc'
import * as percent from 'lucide-react/icons/percent'
import * as phone from 'lucide-react/icons/phone'
import * as phoneCall from 'lucide-react/icons/phone-call'
import * as piggyBank from 'lucide-react/icons/piggy-bank'
import * as plus from 'lucide-react/icons/plus'
import * as qrCode from 'lucide-react/icons/qr-code'
import * as radio from 'lucide-react/icons/radio'
import * as receipt from 'lucide-react/icons/receipt'
import * as recycle from 'lucide-react/icons/recycle'
import * as refreshCw from 'lucide-react/icons/refresh-cw'
import * as repeat from 'lucide-react/icons/repeat'
import * as rotateCcwClock from 'lucide-react/icons/rotate-ccw-clock'
import * as route from 'lucide-react/icons/route'
import * as satelliteDish from 'lucide-react/icons/satellite-dish'
import * as scale from 'lucide-react/icons/scale'
import * as scanFace from 'lucide-react/icons/scan-face'
import * as school from 'lucide-react/icons/school'
import * as scrollText from 'lucide-react/icons/scroll-text'
import * as shield from 'lucide-react/icons/shield'
import * as shieldCheck from 'lucide-react/icons/shield-check'
import * as shirt from 'lucide-react/icons/shirt'
import * as siren from 'lucide-react/icons/siren'
import * as smartphone from 'lucide-react/icons/smartphone'
import * as sparkles from 'lucide-react/icons/sparkles'
import * as sprayCan from 'lucide-react/icons/spray-can'
import * as star from 'lucide-react/icons/star'
import * as stethoscope from 'lucide-react/icons/stethoscope'
import * as store from 'lucide-react/icons/store'
import * as sun from 'lucide-react/icons/sun'
import * as sunrise from 'lucide-react/icons/sunrise'
import * as tablet from 'lucide-react/icons/tablet'
import * as tag from 'lucide-react/icons/tag'
import * as target from 'lucide-react/icons/target'
import * as thumbsUp from 'lucide-react/icons/thumbs-up'
import * as timer from 'lucide-react/icons/timer'
import * as trash from 'lucide-react/icons/trash'
import * as trees from 'lucide-react/icons/trees'
import * as trendingDown from 'lucide-react/icons/trending-down'
import * as trendingUp from 'lucide-react/icons/trending-up'
import * as triangleExclamationPoint from 'lucide-react/icons/triangle-exclamation-point'
import * as trophy from 'lucide-react/icons/trophy'
import * as truck from 'lucide-react/icons/truck'
import * as user from 'lucide-react/icons/user'
import * as userCheck from 'lucide-react/icons/user-check'
import * as userPlus from 'lucide-react/icons/user-plus'
import * as users from 'lucide-react/icons/users'
import * as wallet from 'lucide-react/icons/wallet'
import * as warehouse from 'lucide-react/icons/warehouse'
import * as wifi from 'lucide-react/icons/wifi'
import * as wrench from 'lucide-react/icons/wrench'
import * as x from 'lucide-react/icons/x'
import * as zap from 'lucide-react/icons/zap'

/**
 * An icon ready to use: its id, the group it belongs to, and its inner SVG markup without the
 * `<svg>` around it, which `svgDoIcone` adds with the stroke width asked for.
 */
export interface IconeDoEstudio {
  /** O nome do desenho no conjunto de ícones. */
  id: string
  /**
   * The key of the icon's group in `POR_GRUPO`, exactly as written there, accents included, so it
   * can be matched against `gruposDeIcones`.
   */
  grupo: string
  /** O desenho, numa caixa de 24 por 24. */
  miolo: string
}

/** O que o módulo de cada ícone exporta além do componente, e os tipos do pacote não dizem. */
interface ModuloDoIcone {
  /**
   * Each node is a pair: the SVG element's name and its attributes, such as "circle" with `cx`,
   * `cy` and `r`. The attributes also carry a `key` for React, which `desenhoDe` takes out.
   */
  __iconData: { name: string; node: [forma: string, atributos: Record<string, string>][] }
}

/**
 * The order of the groups and of the icons within each is the order of the exported lists, so
 * moving an entry here moves it there. Keep each icon in a single group: placed in two, it would
 * show up twice in the list with the same id, and the index would keep only the last. The values
 * are typed as plain objects because the package's types don't mention the data read from them.
 */
const POR_GRUPO: Readonly<Record<string, readonly object[]>> = {
  Segurança: [
    shield,
    shieldCheck,
    lock,
    keyRound,
    eye,
    cctv,
    siren,
    bellRing,
    radio,
    scanFace,
    footprints,
    route,
    mapPin,
    doorOpen,
    doorClosed,
    dog,
  ],
  Emergência: [flame, fireExtinguisher, heartPulse, cross, stethoscope, ambulance, lifeBuoy, triangleExclamationPoint],
  'Limpeza e conservação': [brush, sprayCan, sparkles, droplets, trash, recycle, leaf, wrench, hammer, lightbulb],
  Pessoas: [
    user,
    users,
    userCheck,
    userPlus,
    idCard,
    hardHat,
    shirt,
    badgeCheck,
    award,
    graduationCap,
    handshake,
    heartHandshake,
    headset,
    thumbsUp,
  ],
  Lugares: [
    building,
    buildingComplex,
    house,
    store,
    factory,
    warehouse,
    hospital,
    school,
    hotel,
    landmark,
    trees,
    car,
    truck,
    circleLetterP,
  ],
  Tempo: [
    clock,
    timer,
    rotateCcwClock,
    alarmClock,
    calendar,
    calendarCheck,
    calendarClock,
    calendarDays,
    sunrise,
    sun,
    moon,
    refreshCw,
    repeat,
  ],
  Resultado: [
    chartColumn,
    chartLine,
    chartPie,
    trendingUp,
    trendingDown,
    target,
    gauge,
    activity,
    trophy,
    star,
    percent,
  ],
  Dinheiro: [wallet, coins, banknote, receipt, handCoins, piggyBank, calculator, briefcase, tag],
  Documentos: [
    fileText,
    fileCheck,
    filePenLine,
    fileSearch,
    clipboardCheck,
    clipboardList,
    listChecks,
    bookOpen,
    scale,
    gavel,
    scrollText,
  ],
  Tecnologia: [
    layoutDashboard,
    smartphone,
    tablet,
    laptop,
    monitor,
    wifi,
    camera,
    qrCode,
    nfc,
    cloud,
    database,
    cpu,
    zap,
    satelliteDish,
    navigation,
    map,
  ],
  Contato: [phone, phoneCall, mail, messageCircle, globe, megaphone, link],
  Sinais: [
    check,
    circleCheck,
    x,
    circleX,
    plus,
    minus,
    arrowRight,
    arrowUpRight,
    info,
    circleExclamationPoint,
    ban,
    flag,
  ],
}

/**
 * Writes the nodes one after another, in the package's order, which is also the painting order.
 * The `key` is pulled out because it only means something to React and isn't an SVG attribute. A
 * node of "circle" with cx 12, cy 12 and r 10 becomes `<circle cx="12" cy="12" r="10"/>`.
 */
const desenhoDe = ({ node }: ModuloDoIcone['__iconData']): string =>
  node
    .map(([forma, { key: _, ...atributos }]) => {
      // Values are written as they come, with no escaping. That suits the numbers and path data of
      // the package's drawings; text typed by someone must not come through here.
      const escritos = Object.entries(atributos).map(([nome, valor]) => `${nome}="${valor}"`)
      return `<${forma} ${escritos.join(' ')}/>`
    })
    .join('')

/**
 * Built once, when the module loads, so later lookups only read strings that are already made. An
 * icon added to a group appears here with no other change.
 */
export const iconesDoEstudio: readonly IconeDoEstudio[] = Object.entries(POR_GRUPO).flatMap(([grupo, modulos]) =>
  modulos.map(modulo => {
    // The cast goes unchecked by the compiler, and the property is internal to the package. If an
    // update renamed it, `icone` would be undefined and reading its name would throw while the
    // module loads, stopping everything that imports it; check this line when updating Lucide.
    const { __iconData: icone } = modulo as ModuloDoIcone
    // The id is the name the package gives, not the one of the import. A saved slide that refers
    // to an icon by id therefore depends on the package keeping that name.
    return { id: icone.name, grupo, miolo: desenhoDe(icone) }
  }),
)

/**
 * Comes from the same table as the icons, so no group can be listed without being there, and both
 * follow the same order.
 */
export const gruposDeIcones: readonly string[] = Object.keys(POR_GRUPO)

/**
 * Index for finding an icon without walking the list. `Map` keeps the last entry for a repeated
 * id.
 */
const porId: ReadonlyMap<string, IconeDoEstudio> = new Map(iconesDoEstudio.map(icone => [icone.id, icone]))

/**
 * Accepts any value, so it can check data of unknown origin; whatever isn't a string is refused
 * before the lookup. After a true result TypeScript treats the value as a string.
 */
export const ehIconeDoEstudio = (id: unknown): id is string => typeof id === 'string' && porId.has(id)

/**
 * Gives the complete `<svg>` for an id, ready to be placed in HTML.
 */
export function svgDoIcone(id: string, traco = 2): string {
  const icone = porId.get(id)
  // An unknown id gives an empty string instead of throwing, so a slide that names an icon no
  // longer in the set simply goes without it.
  if (!icone) return ''
  // Keeps the stroke between 1 and 3: 0.5 becomes 1 and 8 becomes 3. NaN and infinities fall back
  // to 2; without that test NaN would pass through `Math.min` and `Math.max` and end up written in
  // the attribute.
  const largura = Number.isFinite(traco) ? Math.min(3, Math.max(1, traco)) : 2
  // `currentColor` makes the icon follow the text colour of where it is placed, which is how
  // `.tk-ico` colours it, on dark slides too. There is no width or height, so the surrounding CSS
  // has to set the size. It is hidden from screen readers, so any meaning it carries must also be
  // in text.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="${largura}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${icone.miolo}</svg>`
}
