import { iguais, valorNoCampo } from './consulta'
import { ErroDaNuvem } from './erros'
import { type DadosCrus, ehMapa, soOQueDiz } from './valores'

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

/** Um campo que a gravação muda, como estava para quem o mudou. */
export interface CampoVisto {
  campo: string
  valor: unknown
}

export const passadoDe = (dados: DadosCrus | null | undefined): ValorAnterior[] =>
  Array.isArray(dados?.[ANTERIORES]) ? (dados[ANTERIORES] as ValorAnterior[]) : []

/** O que um campo do registro valia no dia, ou no mês. */
export function valorNoDia(dados: DadosCrus, campo: string, dia: string): unknown {
  const anterior = passadoDe(dados).find(um => um.campo === campo && um.ate >= dia)
  return anterior ? anterior.valor : valorNoCampo({ id: '', dados }, campo)
}

/** O último dia de um trecho em que o campo valia uma coisa, e depois da gravação vale outra. */
export interface TrechoMudado {
  campo: string
  ate: string
  era: unknown
  ficou: unknown
}

/** O que a gravação muda nos dias que passaram. O que caiu do fim de uma lista cheia, ninguém o mudou. */
export function trechosMudados(antes: DadosCrus | null, depois: DadosCrus | null): TrechoMudado[] {
  if (!antes || !depois) return []
  const [eram, ficaram] = [passadoDe(antes), passadoDe(depois)]
  const esquecidoAte = ficaram.length < MAXIMO_DE_ANTERIORES ? '' : ficaram[0]!.ate
  // Um trecho que mudou acaba onde acaba um valor que só um dos lados tem.
  const fins = [
    ...eram.filter(um => um.ate > esquecidoAte && !ficaram.includes(um)),
    ...ficaram.filter(um => !eram.includes(um)),
  ]
  return fins.flatMap(({ campo, ate }) => {
    const [era, ficou] = [antes, depois].map(dados => valorNoDia(dados, campo, ate))
    return iguais(era, ficou) ? [] : { campo, ate, era, ficou }
  })
}

/** Uma gravação que também diz desde quando vale. */
export type ComValeDesde<T> = T & {
  valeDesde?: ValeDesde
  /** Um colega pode ter mudado o mesmo entretanto: o que esta diz é do valor que se via, e não do dele. */
  viu?: readonly CampoVisto[]
}

/** O que só o servidor diz, ao lado de `valeDesde`. */
export type ComDatasDoServidor<T> = ComValeDesde<T> & {
  /** O dia de que valia a última mudança, quando é ela que passa a valer de outro, com tudo o que mudou nesse dia. */
  valiaDesde?: ValeDesde
  /** Do que mudou no dia de `valiaDesde`, só estes campos passam ao outro; sem a lista, todos. */
  mudamDeDia?: readonly string[]
  /** O que os campos já valeram no registro de que vieram. */
  jaValeram?: readonly ValorAnterior[]
}

/** O que um campo em branco quer dizer; nulo, quando não se sabe: preenchê-lo não é mudar. */
export type EmBranco = string | number | boolean | null

/** Os campos de que uma coleção guarda o passado, cada um com o que quer dizer em branco. "esocial.categoria" vai dentro de um mapa. */
export interface CamposLembrados {
  /** Mudam num dia qualquer. */
  porDia?: Readonly<Record<string, EmBranco>>
  /** Valem por meses inteiros. */
  porMes?: Readonly<Record<string, EmBranco>>
  /**
   * Os que reúnem coisas que mudam cada uma por si, como as empresas de um acordo: o que se diz de uma não mexe no passado das
   * outras. Numa lista de registros, o campo que os distingue; numa de ids, ou num mapa, `''`.
   */
  porPartes?: Readonly<Record<string, string>>
  /** A gravação que não diz desde quando vale é uma correção. */
  soComData?: true
  /** Antes de o registro existir já valia o que os campos querem dizer em branco: quem o cria com uma data muda-o desde ela. */
  valeSemExistir?: true
}

/** O campo do registro em que fica o passado dele. */
export const ANTERIORES = 'anteriores'

/** O que uma página disser destes não se ouve. */
export const SO_DO_SERVIDOR = [ANTERIORES, 'valiaDesde', 'mudamDeDia', 'jaValeram'] as const

export const camposLembrados = ({ porDia = {}, porMes = {}, porPartes = {} }: CamposLembrados = {}) => [
  ...Object.entries(porDia).map(([campo, emBranco]) => ({ campo, emBranco, porMes: false, parte: porPartes[campo] })),
  ...Object.entries(porMes).map(([campo, emBranco]) => ({ campo, emBranco, porMes: true, parte: porPartes[campo] })),
]

export interface MudancaDeValor {
  campo: string
  era: unknown
  agora: unknown
  /** Sem ele, vale de hoje; por mês, do dia 1º deste. */
  valeDesde?: ValeDesde | null
  porMes?: boolean
  emBranco?: EmBranco
  /** Nos campos que mudam por partes, o que as distingue. */
  parte?: string
  hoje: string
}

const MAXIMO_DE_ANTERIORES = 100

const outroDia = (dia: string, mais: number): string =>
  new Date(Date.parse(`${dia}T00:00:00Z`) + mais * 86_400_000).toISOString().slice(0, 10)
const vespera = (dia: string): string => outroDia(dia, -1)
export const diaSeguinte = (dia: string): string => outroDia(dia, 1)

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

export const porFim = (a: ValorAnterior, b: ValorAnterior) => (a.ate < b.ate ? -1 : a.ate > b.ate ? 1 : 0)

/** Sem os trechos em que valia o mesmo que no seguinte. */
function soOsQueMudam(doCampo: readonly ValorAnterior[], agora: unknown, emBranco: EmBranco): ValorAnterior[] {
  let seguinte = agora
  const ficam = doCampo.toReversed().filter(({ valor }) => {
    const mudou = !iguais(oQueVale(valor, emBranco), oQueVale(seguinte, emBranco))
    seguinte = valor
    return mudou
  })
  return ficam.reverse()
}

function passadoDoCampo(
  doCampo: readonly ValorAnterior[],
  { campo, era, agora, valeDesde, porMes, emBranco = null, hoje }: MudancaDeValor,
): ValorAnterior[] {
  if (valeDesde === SEMPRE) return soOsQueMudam(doCampo, agora, emBranco)
  const desde = valeDesde ?? hoje
  const ate = vespera(porMes ? `${desde.slice(0, 7)}-01` : desde)
  const daVespera = doCampo.find(anterior => anterior.ate >= ate)
  const valor = daVespera ? daVespera.valor : (era ?? null)
  // Quem o esvaziou disse desde quando: esse branco já se conhece, e preenchê-lo com uma data é mudar.
  const seSabia = [era, valor].some(um => oQueVale(um, emBranco) !== null) || (!!valeDesde && doCampo.length > 0)
  const passado = seSabia ? [...doCampo.filter(anterior => anterior.ate < ate), { campo, ate, valor }] : doCampo
  return soOsQueMudam(passado, agora, emBranco)
}

/** Um mapa ou uma lista junta-se ao do colega por partes. */
export const ehSimples = (valor: unknown) => valor === null || typeof valor !== 'object'

/**
 * O passado depois da mudança de quem não viu que um colega já tinha mudado o campo, a valer de um dia mais novo: o que ficaria
 * se as duas tivessem chegado pela ordem dos dias. O campo continua com o valor do colega. Nulo quando não é o caso.
 */
export function mudarOQueSeViu(
  anteriores: readonly ValorAnterior[],
  viu: unknown,
  mudanca: MudancaDeValor,
): ValorAnterior[] | null {
  const { campo, era, agora = null, valeDesde, emBranco = null } = mudanca
  const eraOVisto = (valor: unknown) => iguais(oQueVale(valor, emBranco), oQueVale(viu, emBranco))
  if (!valeDesde || ![era, agora, viu].every(ehSimples) || eraOVisto(era)) return null
  const doCampo = anteriores.filter(anterior => anterior.campo === campo).sort(porFim)
  const visto = doCampo.findLast(({ valor }) => eraOVisto(valor))
  if (!visto || (valeDesde !== SEMPRE && valeDesde > visto.ate)) return null
  const antesDele = doCampo.filter(({ ate }) => ate < visto.ate)
  const passado = [
    ...passadoDoCampo(antesDele, { ...mudanca, era: viu }),
    { campo, ate: visto.ate, valor: agora },
    ...doCampo.filter(({ ate }) => ate > visto.ate),
  ]
  const deOutros = anteriores.filter(anterior => anterior.campo !== campo)
  return [...deOutros, ...soOsQueMudam(passado, era, emBranco)].sort(porFim)
}

function emPartes(valor: unknown, parte: string): Map<string, unknown> {
  // O que veio sem o campo que o distingue só se conhece pelo lugar na lista.
  const nome = (item: unknown, lugar: number) => String(ehMapa(item) ? (item[parte] ?? lugar) : item)
  if (Array.isArray(valor)) return new Map(valor.map((item, lugar) => [nome(item, lugar), item]))
  return new Map(ehMapa(valor) ? Object.entries(valor) : [])
}

/** Cada parte muda como se fosse um campo; o que se guarda é o campo inteiro, como era em cada trecho. */
function passadoPorPartes(
  doCampo: readonly ValorAnterior[],
  { parte = '', ...mudanca }: MudancaDeValor,
): ValorAnterior[] {
  const { campo, era, agora } = mudanca
  const trechos = doCampo.map(({ ate, valor }) => ({ ate, partes: emPartes(valor, parte) }))
  const [eram, sao] = [emPartes(era, parte), emPartes(agora, parte)]
  const nomes = new Set([sao, ...trechos.map(({ partes }) => partes), eram].flatMap(partes => [...partes.keys()]))
  const cadaUma = [...nomes].map(nome => {
    const [antes, depois] = [eram.get(nome) ?? null, sao.get(nome) ?? null]
    const dela = trechos.map(({ ate, partes }) => ({ campo, ate, valor: partes.get(nome) ?? null }))
    const passado = soOsQueMudam(dela, antes, false)
    if (iguais(antes, depois)) return { nome, depois, passado }
    const daParte = { ...mudanca, era: antes, agora: depois, emBranco: false }
    return { nome, depois, passado: passadoDoCampo(passado, daParte) }
  })
  const emLista = [era, agora, ...doCampo.map(({ valor }) => valor)].some(Array.isArray)
  const fins = new Set(cadaUma.flatMap(({ passado }) => passado.map(({ ate }) => ate)))
  return [...fins].sort().map(fim => {
    const partes = cadaUma.flatMap(({ nome, depois, passado }): [string, unknown][] => {
      const anterior = passado.find(({ ate }) => ate >= fim)
      const valor = anterior ? anterior.valor : depois
      return valor === null ? [] : [[nome, valor]]
    })
    return { campo, ate: fim, valor: emLista ? partes.map(([, valor]) => valor) : Object.fromEntries(partes) }
  })
}

/** O passado depois de o que mudou num dia passar a valer de outro, antes ou depois dele; o que mudou mais tarde fica. */
export function mudarODia(
  anteriores: readonly ValorAnterior[],
  de: string,
  para: string,
  porMes: readonly string[] = [],
): ValorAnterior[] {
  const fimEm = (campo: string, dia: string) => vespera(porMes.includes(campo) ? `${dia.slice(0, 7)}-01` : dia)
  const mudaram = anteriores.flatMap(({ campo, ate }) => (ate === fimEm(campo, de) ? campo : []))
  const ficam = anteriores.filter(({ campo, ate }) => {
    const [primeiro, ultimo] = [fimEm(campo, de), fimEm(campo, para)].sort() as [string, string]
    return !mudaram.includes(campo) || ate < primeiro || ate > ultimo
  })
  const mudados = mudaram.map(campo => {
    const [fim, novoFim] = [fimEm(campo, de), fimEm(campo, para)]
    const doCampo = anteriores.filter(anterior => anterior.campo === campo && anterior.ate <= fim).sort(porFim)
    return { ...(doCampo.find(({ ate }) => ate >= novoFim) ?? doCampo.at(-1)!), ate: novoFim }
  })
  return [...ficam, ...mudados].sort(porFim)
}

/**
 * O passado de um registro depois de um campo mudar: o valor de antes acaba na véspera, e o que vinha depois dela some.
 * Onde os dois lados ficam iguais não sobra nada, e por isso quem desfaz uma mudança com a data dela não deixa rastro.
 */
export function registrarAnterior(anteriores: readonly ValorAnterior[], mudanca: MudancaDeValor): ValorAnterior[] {
  const { campo, era, agora, emBranco = null, parte } = mudanca
  if (iguais(oQueVale(era, emBranco), oQueVale(agora, emBranco))) return [...anteriores]
  const doCampo = anteriores.filter(anterior => anterior.campo === campo).sort(porFim)
  // De um campo de que nada se sabia, também não se sabia de nenhuma das partes.
  const porPartes = parte !== undefined && (oQueVale(era, emBranco) !== null || doCampo.length > 0)
  const passado = porPartes ? passadoPorPartes(doCampo, mudanca) : passadoDoCampo(doCampo, mudanca)
  return [...anteriores.filter(anterior => anterior.campo !== campo), ...passado]
    .sort(porFim)
    .slice(-MAXIMO_DE_ANTERIORES)
}
