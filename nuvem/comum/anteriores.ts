import { iguais } from './consulta'
import { ErroDaNuvem } from './erros'
import { soOQueDiz } from './valores'

/** O que um campo já valeu, e até quando. A lista vai da que acabou primeiro para a que acabou por último. */
export interface ValorAnterior {
  /** "esocial.categoria" é o campo de dentro de um mapa. */
  campo: string
  /** O último dia em que valeu, "AAAA-MM-DD"; nos que valem por mês, é sempre o último de um mês. */
  ate: string
  /** Nulo: estava em branco. */
  valor: unknown
}

/** Toda correção: o valor de agora sempre foi assim, desde que o de antes dele acabou. */
export const SEMPRE = 'sempre'

/** O dia a partir do qual a mudança vale, "AAAA-MM-DD", ou `SEMPRE`. Vai na gravação, ao lado dos campos, e não se guarda. */
export type ValeDesde = string

/** Uma gravação que também diz desde quando vale. */
export type ComValeDesde<T> = T & { valeDesde?: ValeDesde }

/** O que um campo em branco quer dizer; nulo, quando não se sabe: preenchê-lo não é mudar. */
export type EmBranco = string | number | boolean | null

/** Os campos de que uma coleção guarda o passado, cada um com o que quer dizer em branco. "esocial.categoria" vai dentro de um mapa. */
export interface CamposLembrados {
  /** Mudam num dia qualquer. */
  porDia?: Readonly<Record<string, EmBranco>>
  /** Valem por meses inteiros. */
  porMes?: Readonly<Record<string, EmBranco>>
  /** A gravação que não diz desde quando vale é uma correção. */
  soComData?: true
}

/** O campo do registro em que fica o passado dele. */
export const ANTERIORES = 'anteriores'

export const camposLembrados = ({ porDia = {}, porMes = {} }: CamposLembrados = {}) => [
  ...Object.entries(porDia).map(([campo, emBranco]) => ({ campo, emBranco, porMes: false })),
  ...Object.entries(porMes).map(([campo, emBranco]) => ({ campo, emBranco, porMes: true })),
]

export interface MudancaDeValor {
  campo: string
  era: unknown
  agora: unknown
  /** Sem ele, vale de hoje; por mês, do dia 1º deste. */
  valeDesde?: ValeDesde | null
  porMes?: boolean
  emBranco?: EmBranco
  hoje: string
}

const MAXIMO_DE_ANTERIORES = 100

const vespera = (dia: string): string =>
  new Date(Date.parse(`${dia}T00:00:00Z`) - 86_400_000).toISOString().slice(0, 10)

const ehDia = (texto: string): boolean => {
  const ms = /^[12]\d{3}-\d{2}-\d{2}$/.test(texto) ? Date.parse(`${texto}T00:00:00Z`) : Number.NaN
  return !Number.isNaN(ms) && new Date(ms).toISOString().startsWith(texto)
}

export function conferirValeDesde(valor: unknown): ValeDesde | null {
  if (valor === undefined || valor === null) return null
  if (typeof valor === 'string' && (valor === SEMPRE || ehDia(valor))) return valor
  throw new ErroDaNuvem('invalid-argument', 'Informe a partir de que dia a mudança vale.')
}

const oQueVale = (valor: unknown, emBranco: EmBranco) => soOQueDiz(valor) ?? emBranco

/** Se o campo passou de um valor a outro. Preencher um branco de que nada se sabia não é mudar, é dizer como sempre foi. */
export const passouAOutro = (era: unknown, agora: unknown, emBranco: EmBranco = null): boolean =>
  oQueVale(era, emBranco) !== null && !iguais(oQueVale(era, emBranco), oQueVale(agora, emBranco))

/**
 * O passado de um registro depois de um campo mudar: o valor de antes acaba na véspera, e o que vinha depois dela some.
 * Onde os dois lados ficam iguais não sobra nada, e por isso quem desfaz uma mudança com a data dela não deixa rastro.
 */
export function registrarAnterior(
  anteriores: readonly ValorAnterior[],
  { campo, era, agora, valeDesde, porMes, emBranco = null, hoje }: MudancaDeValor,
): ValorAnterior[] {
  if (iguais(oQueVale(era, emBranco), oQueVale(agora, emBranco))) return [...anteriores]
  const porFim = (a: ValorAnterior, b: ValorAnterior) => (a.ate < b.ate ? -1 : a.ate > b.ate ? 1 : 0)
  let doCampo = anteriores.filter(anterior => anterior.campo === campo).sort(porFim)
  if (valeDesde !== SEMPRE) {
    const desde = valeDesde ?? hoje
    const ate = vespera(porMes ? `${desde.slice(0, 7)}-01` : desde)
    const daVespera = doCampo.find(anterior => anterior.ate >= ate)
    const valor = daVespera ? daVespera.valor : (era ?? null)
    // Quem o esvaziou disse desde quando: esse branco já se conhece, e preenchê-lo com uma data é mudar.
    const seSabia = [era, valor].some(um => oQueVale(um, emBranco) !== null) || (!!valeDesde && doCampo.length > 0)
    if (seSabia) doCampo = [...doCampo.filter(anterior => anterior.ate < ate), { campo, ate, valor }]
  }
  let seguinte = agora
  const ficam = doCampo.toReversed().filter(({ valor }) => {
    const mudou = !iguais(oQueVale(valor, emBranco), oQueVale(seguinte, emBranco))
    seguinte = valor
    return mudou
  })
  return [...anteriores.filter(anterior => anterior.campo !== campo), ...ficam.reverse()]
    .sort(porFim)
    .slice(-MAXIMO_DE_ANTERIORES)
}
