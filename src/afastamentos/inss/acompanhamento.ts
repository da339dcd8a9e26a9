/*
 * Defines the follow-up record of an INSS leave, the tables of its allowed choices and the
 * validation that any input passes through before becoming a record. Validation reads the known
 * fields as text, checks their form, normalises them and then checks that they agree with each
 * other; that order matters because the last step compares dates as strings. Apart from that, it
 * works out when a leave really began, by chaining it with absences and earlier periods, and which
 * stage the benefit is in.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { PeriodoZerado } from '@/escalas/tipos'
import { fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'

export const COLECAO_AFASTAMENTOS_INSS = 'afastamentos_inss'

export const QUEM_PEDE = { empresa: 'A empresa', empregado: 'O empregado' } as const

/**
 * The keys are what gets stored, and B91 is compared literally elsewhere to recognise a
 * work-related leave.
 */
export const ESPECIES_DO_BENEFICIO = {
  B31: 'B31 — auxílio por incapacidade temporária (doença comum)',
  B91: 'B91 — auxílio por incapacidade temporária ACIDENTÁRIO (acidente ou doença do trabalho)',
} as const

export const SITUACOES_DO_BENEFICIO = {
  'a-pedir': 'Ainda não pedido',
  'em-analise': 'Pedido — em análise',
  concedido: 'Concedido',
  negado: 'Negado',
  cessado: 'Cessado (alta)',
} as const

export const ANALISES_DO_PEDIDO = {
  atestmed: 'Atestmed (análise do atestado, sem perícia)',
  pericia: 'Perícia médica presencial',
} as const

export const RESULTADOS_DO_EXAME_DE_RETORNO = {
  apto: 'Apto — volta ao trabalho',
  'apto-restricao': 'Apto com restrição (readaptação)',
  inapto: 'Inapto — o médico da empresa não libera',
} as const

/**
 * A validated record has all 18 fields, with null for what was not filled in; stored ones are
 * typed Partial, so readers must also expect missing fields.
 */
export interface AcompanhamentoInss {
  pedidoPor: keyof typeof QUEM_PEDE | null
  pedidoEm: Dia | null
  protocolo: string | null
  analise: keyof typeof ANALISES_DO_PEDIDO | null
  /** "2026-03-10T09:30". */
  periciaEm: string | null
  periciaLocal: string | null
  situacao: keyof typeof SITUACOES_DO_BENEFICIO | null
  numeroBeneficio: string | null
  especie: keyof typeof ESPECIES_DO_BENEFICIO | null
  /** O primeiro dia do benefício, e o dia em que ele cessa. */
  dib: Dia | null
  dcb: Dia | null
  prorrogacaoPedidaEm: Dia | null
  altaEm: Dia | null
  asoEm: Dia | null
  asoResultado: keyof typeof RESULTADOS_DO_EXAME_DE_RETORNO | null
  convocadaEm: Dia | null
  /** Do acidente que entrou logo como escala zerada; a do que tem ausências está na primeira delas. */
  catEmitidaEm: Dia | null
  observacao: string | null
}

/** Coleção `afastamentos_inss`, sob o id do período da escala zerada. */
export interface AfastamentoInss {
  id: string
  funcionarioId: string
  inss: Partial<AcompanhamentoInss>
}

/**
 * A zeroed-schedule period joined with its follow-up and with the values computed by
 * inicioDoPeriodo. All of these are optional, so readers need a fallback for each.
 */
export interface PeriodoDoInss extends PeriodoZerado {
  funcionarioId?: string
  /** O início recuado até o primeiro dos atestados colados no período. O que prorroga outro começa no seu próprio dia. */
  inicioEfetivo?: Dia | null
  /** Desde quando a pessoa não trabalha, contando os afastamentos que este prorroga. */
  foraDesde?: Dia
  /** Os dias da empresa que os afastamentos anteriores da mesma doença já gastaram. */
  consumidoAntes?: number
  inss?: Partial<AcompanhamentoInss> | null
  /** Nos períodos antigos, a espécie e a alta ficavam neles mesmos. */
  especieInss?: string | null
  altaInss?: Dia | null
}

/** Os `periodos` são todos os da pessoa. */
export function inicioDoPeriodo(
  periodo: PeriodoZerado,
  ausencias: readonly Ausencia[],
  periodos: readonly PeriodoZerado[],
): Required<Pick<PeriodoDoInss, 'inicioEfetivo' | 'foraDesde' | 'consumidoAntes'>> {
  // The period passed in replaces any listed one with the same id, so a version with changes
  // counts instead of the listed one and is not counted twice.
  const todos = [periodo, ...periodos.filter(({ id }) => id !== periodo.id)]
  const fatos = fatosDeAfastamento({ periodos: todos, ausencias })
  // When no fact carries this period's id, the period stands by itself: its own start and no
  // company days spent.
  const { inicio: inicioEfetivo, consumidoAntes } = fatos.find(({ chave }) => chave === periodo.id) ?? {
    inicio: periodo.inicio,
    consumidoAntes: 0,
  }
  // Adjacent means ending exactly the day before; a gap of a single day breaks the chain.
  const anteriorA = (dia: Dia) => fatos.find(({ fim }) => fim === somarDias(dia, -1))
  let foraDesde = inicioEfetivo
  // Walks back through touching leaves. From a start of 2025-04-01, a fact that runs from
  // 2025-03-01 to 2025-03-31 moves foraDesde to 2025-03-01, and the walk stops if nothing ends on
  // 2025-02-28. It terminates as long as no fact starts after its own end, since each step then
  // moves to an earlier day.
  for (let fato = anteriorA(foraDesde); fato; fato = anteriorA(foraDesde)) foraDesde = fato.inicio
  return { inicioEfetivo, foraDesde, consumidoAntes }
}

/**
 * An unknown stored situacao is ignored, and the stage is then deduced from whether a request date
 * exists. The result is therefore always a key of the table, which callers rely on to index by it.
 */
export const situacaoDoBeneficio = (inss: PeriodoDoInss['inss']): keyof typeof SITUACOES_DO_BENEFICIO =>
  inss?.situacao && Object.hasOwn(SITUACOES_DO_BENEFICIO, inss.situacao)
    ? inss.situacao
    : inss?.pedidoEm
      ? 'em-analise'
      : 'a-pedir'

/**
 * The list that decides what is read from the input. A field added to the interface but not here
 * would be dropped without a type error, because the results are cast.
 */
export const CAMPOS_DO_ACOMPANHAMENTO = [
  ...(['pedidoPor', 'pedidoEm', 'protocolo', 'analise', 'periciaEm', 'periciaLocal', 'situacao'] as const),
  ...(['numeroBeneficio', 'especie', 'dib', 'dcb', 'prorrogacaoPedidaEm', 'altaEm', 'asoEm', 'asoResultado'] as const),
  ...(['convocadaEm', 'catEmitidaEm', 'observacao'] as const),
]

export type CampoDoAcompanhamento = keyof AcompanhamentoInss
type Escrito = Record<CampoDoAcompanhamento, string | null>

/**
 * The names complete a sentence that starts with the feminine article "A", so a new one must be
 * feminine too. periciaEm is left out because it carries an hour and has its own check.
 */
const DATAS = [
  ['pedidoEm', 'data do pedido'],
  ['dib', 'DIB'],
  ['dcb', 'DCB'],
  ['prorrogacaoPedidaEm', 'data do pedido de prorrogação'],
  ['altaEm', 'data da alta'],
  ['asoEm', 'data do exame de retorno'],
  ['convocadaEm', 'data da convocação'],
  ['catEmitidaEm', 'data da CAT'],
] as const

/**
 * pedidoPor is absent because it has its own message.
 */
const ESCOLHAS = [
  ['analise', ANALISES_DO_PEDIDO],
  ['situacao', SITUACOES_DO_BENEFICIO],
  ['especie', ESPECIES_DO_BENEFICIO],
  ['asoResultado', RESULTADOS_DO_EXAME_DE_RETORNO],
] as const

export const TAMANHO_DOS_TEXTOS = { protocolo: 40, periciaLocal: 160, observacao: 500 } as const

/**
 * Null passes, as no choice is valid. hasOwn is used so that inherited names such as "constructor"
 * are refused.
 */
const foraDa = (tabela: object, valor: string | null) => valor !== null && !Object.hasOwn(tabela, valor)
/**
 * The pattern limits the hour to 00–23 and the minutes to 00–59, without seconds; the ten
 * characters before the T are then checked as a real day.
 */
const ehDiaEHora = (texto: string) => /^.{10}T([01]\d|2[0-3]):[0-5]\d$/.test(texto) && ehDiaIso(texto.slice(0, 10))

/**
 * Returns the first problem found, or undefined. Empty fields pass, since nothing is mandatory at
 * this step.
 */
function erroDeForma(escrito: Escrito): string | undefined {
  const [, nome] = DATAS.find(([campo]) => escrito[campo] && !lerDataIso(escrito[campo])) ?? []
  if (nome) return `A ${nome} não é uma data válida.`
  if (escrito.periciaEm && !ehDiaEHora(escrito.periciaEm)) return 'A data e a hora da perícia não são válidas.'
  if (foraDa(QUEM_PEDE, escrito.pedidoPor)) return 'Diga quem fez o pedido: a empresa ou o empregado.'
  if (ESCOLHAS.some(([campo, tabela]) => foraDa(tabela, escrito[campo])))
    return 'Uma das escolhas não é válida — recarregue a tela.'
  if (escrito.numeroBeneficio && escrito.numeroBeneficio.replace(/\D/g, '').length !== 10)
    return 'O número do benefício (NB) tem 10 dígitos.'
}

/**
 * Needs dates already normalised to ISO, because it compares them as text. Equal days are
 * accepted, so a DCB on the day of the DIB or an exam on the day of the alta is valid.
 */
function erroDeSentido({ dib, dcb, altaEm, asoEm, asoResultado, situacao, especie }: Escrito): string | undefined {
  if (dib && dcb && dcb < dib) return 'A DCB (cessação) não pode ser antes da DIB (início do benefício).'
  if (altaEm && asoEm && asoEm < altaEm) return 'O exame de retorno é depois da alta do INSS — confira as datas.'
  if (situacao === 'cessado' && !altaEm)
    return 'Benefício cessado: diga a data da alta (é dela que contam o exame de retorno, o abandono e a garantia).'
  if (situacao === 'concedido' && !especie)
    return 'Benefício concedido: diga a espécie (B31 ou B91) — é ela que decide a garantia de emprego.'
  if (asoResultado && !asoEm) return 'Diga a data do exame de retorno.'
}

/**
 * Missing, empty and blank values all become null. Objects are turned into JSON rather than
 * "[object Object]".
 */
const comoTexto = (valor: unknown): string | null =>
  (typeof valor === 'object' && valor ? JSON.stringify(valor) : String(valor ?? '')).trim() || null

/** Os campos do acompanhamento como se escreveram, e só eles. */
export function lerAcompanhamento(dados: unknown): Escrito {
  // Object() lets any input through: null or a plain string such as "lixo" yields no known fields
  // and so a record full of nulls.
  const cru = Object(dados) as Record<string, unknown>
  return Object.fromEntries(CAMPOS_DO_ACOMPANHAMENTO.map(campo => [campo, comoTexto(cru[campo])])) as Escrito
}

export function validarAcompanhamentoInss(
  dados: unknown,
): { inss: AcompanhamentoInss; erro?: undefined } | { erro: string; inss?: undefined } {
  const escrito = lerAcompanhamento(dados)
  const deForma = erroDeForma(escrito)
  if (deForma) return { erro: deForma }
  // Runs after the form check, which has already refused dates that lerDataIso cannot read. The
  // logical assignment leaves nulls alone.
  for (const [campo] of DATAS) escrito[campo] &&= lerDataIso(escrito[campo])
  // Long texts are cut, not refused: a protocol of 50 digits is stored with its first 40.
  for (const [campo, tamanho] of Object.entries(TAMANHO_DOS_TEXTOS) as [CampoDoAcompanhamento, number][])
    escrito[campo] &&= escrito[campo].slice(0, tamanho)
  // "123.456.789-0" is stored as "1234567890".
  escrito.numeroBeneficio &&= escrito.numeroBeneficio.replace(/\D/g, '')
  const erro = erroDeSentido(escrito)
  return erro ? { erro } : { inss: escrito as AcompanhamentoInss }
}
