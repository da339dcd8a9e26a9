/*
 * Selects and counts registrations by expiry dates, face, PIX key, origin and the environment's
 * own fields. A set of filters, built by hand or from a named shortcut, goes through one pass in
 * which every condition must hold. The summary uses the same face and expiry tests, so its numbers
 * agree with the lists the shortcuts open. Nothing is kept between calls: today's date and the ids
 * known to have a face are handed in.
 */
import type { Prestador, RespostaExtra } from '@/cadastro/prestador'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { VIGILANTE } from '../noite/textosDosLinks'

export type EstadoDaValidade = 'vencida' | 'vencendo' | 'em-dia' | 'sem'

const DIAS_DE_AVISO = 30

/** Por dias do calendário: o que vence hoje ainda vale hoje, como na porta. */
export function estadoDaValidade(validade: unknown, hoje: Dia): EstadoDaValidade {
  // A missing date and one that is not an ISO day both end here, so the comparisons below work on
  // well-formed text, where alphabetical order is also calendar order.
  if (!ehDiaIso(validade)) return 'sem'
  if (validade < hoje) return 'vencida'
  // The last day of the window is included: with today at 2024-03-01 the limit is 2024-03-31, so
  // that day is 'vencendo' and 2024-04-01 is 'em-dia'.
  return validade <= somarDias(hoje, DIAS_DE_AVISO) ? 'vencendo' : 'em-dia'
}

/** Vazio: não filtra. Os dos campos do ambiente ficam em `extras` e `faixas`. */
export interface FiltrosDosPrestadores {
  busca?: string
  funcao?: string
  status?: string
  cnv?: string
  reciclagem?: string
  rosto?: string
  pix?: string
  origem?: string
  autorizador?: string
  extras?: Readonly<Record<string, string>>
  faixas?: Readonly<Record<string, { min?: string; max?: string }>>
}

/**
 * Chosen in an extra field to ask for those who left it unanswered; an empty string there means no
 * filter at all.
 */
export const SEM_RESPOSTA = '__sem__'

export interface ContextoDosFiltros {
  hoje: Dia
  comRosto: ReadonlySet<string>
}

/**
 * Either source is enough: the set of ids or the mark on the registration itself.
 */
export const temRosto = (p: Prestador, comRosto: ReadonlySet<string>): boolean => comRosto.has(p.id) || !!p.temBiometria

/**
 * Brings every kind of answer to a list of strings, so one `includes` serves them all. False
 * becomes 'nao' and 0 becomes '0': both count as answered, and an empty list means no answer.
 */
const comoLista = (resposta: RespostaExtra | undefined): string[] => {
  if (resposta === undefined || resposta === null || resposta === '') return []
  if (typeof resposta === 'boolean') return [resposta ? 'sim' : 'nao']
  return Array.isArray(resposta) ? resposta : [String(resposta)]
}

/**
 * Accepts a decimal comma: '1,75' gives 1.75. Empty text gives NaN and not 0, which would pass for
 * a real answer.
 */
const lerNumero = (texto: string | undefined): number => (texto ? Number(texto.replace(',', '.')) : Number.NaN)

/**
 * A multiple-choice answer passes when the requested option is among those marked. For ranges the
 * first answer is read as a number, and both ends are included: with min '1,60' and no max, '1,75'
 * passes, while a blank or non-numeric answer is left out.
 */
function passaNosExtras(p: Prestador, { extras = {}, faixas = {} }: FiltrosDosPrestadores): boolean {
  const respondeu = (id: string) => comoLista(p.camposExtras?.[id])
  return (
    Object.entries(extras).every(([id, pedida]) => {
      if (!pedida) return true
      return pedida === SEM_RESPOSTA ? !respondeu(id).length : respondeu(id).includes(pedida)
    }) &&
    Object.entries(faixas).every(([id, { min, max }]) => {
      if (!min && !max) return true
      const numero = lerNumero(respondeu(id)[0])
      return Number.isFinite(numero) && !(min && numero < lerNumero(min)) && !(max && numero > lerNumero(max))
    })
  )
}

/**
 * Whatever is not marked 'link' counts as internal, including registrations with no origin
 * recorded.
 */
const origemDe = (p: Prestador): string => (p.origemCadastro === 'link' ? 'link' : 'interno')

export function filtrarPrestadores(
  registros: readonly Prestador[],
  filtros: FiltrosDosPrestadores,
  { hoje, comRosto }: ContextoDosFiltros,
): Prestador[] {
  const { busca = '', funcao, status, cnv, reciclagem, rosto, pix, origem, autorizador } = filtros
  const texto = normalizarTexto(busca)
  // The digits let a CPF be found with or without punctuation. They are tested for emptiness below
  // because every string includes the empty one, and a search by name would otherwise match
  // everybody.
  const digitos = soDigitos(busca)
  const bate = (pedido: string | undefined, valor: string) => !pedido || pedido === valor
  return registros.filter(
    p =>
      (!texto || normalizarTexto(p.nome).includes(texto) || (!!digitos && soDigitos(p.cpf).includes(digitos))) &&
      (!funcao || !!p.funcoes?.includes(funcao)) &&
      bate(status, p.status ?? 'Ativo') &&
      bate(cnv, estadoDaValidade(p.cnvValidade, hoje)) &&
      bate(reciclagem, estadoDaValidade(p.reciclagemValidade, hoje)) &&
      bate(rosto, temRosto(p, comRosto) ? 'com' : 'sem') &&
      bate(pix, p.pixChave?.trim() ? 'com' : 'sem') &&
      (origem === 'provisorio' ? p.provisorio === true : bate(origem, origemDe(p))) &&
      bate(autorizador, p.podeAutorizarSubstituicao ? 'sim' : 'nao') &&
      passaNosExtras(p, filtros),
  )
}

/**
 * These carry what sets each shortcut apart; the active status is added by filtrosDoAtalho, which
 * is why 'ativos' is empty. Retraining is narrowed to the guard function, as in the summary.
 */
export const ATALHOS_DO_CADASTRO = {
  ativos: {},
  'sem-rosto': { rosto: 'sem' },
  'sem-pix': { pix: 'sem' },
  provisorio: { origem: 'provisorio' },
  'cnv-vencida': { cnv: 'vencida' },
  'cnv-vencendo': { cnv: 'vencendo' },
  'reciclagem-vencida': { funcao: VIGILANTE, reciclagem: 'vencida' },
} satisfies Record<string, FiltrosDosPrestadores>

/**
 * An unknown name gives no filters. The own-property check keeps inherited names such as
 * 'toString' from passing as shortcuts.
 */
export const filtrosDoAtalho = (atalho: string): FiltrosDosPrestadores =>
  Object.hasOwn(ATALHOS_DO_CADASTRO, atalho)
    ? { status: 'Ativo', ...ATALHOS_DO_CADASTRO[atalho as keyof typeof ATALHOS_DO_CADASTRO] }
    : {}

/** Os que se escolhem um a um, sem os campos do ambiente. */
export const UM_A_UM = [
  'busca',
  'funcao',
  'status',
  'cnv',
  'reciclagem',
  'rosto',
  'pix',
  'origem',
  'autorizador',
] as const

/**
 * A range counts once, whether it has one end or both; blank values do not count.
 */
export const contarFiltros = (filtros: FiltrosDosPrestadores): number =>
  UM_A_UM.filter(nome => filtros[nome]?.trim()).length +
  Object.values(filtros.extras ?? {}).filter(Boolean).length +
  Object.values(filtros.faixas ?? {}).filter(({ min, max }) => min || max).length

/** Numa passada só: com milhares de fichas, cada volta pela lista custa. */
export function resumoDoCadastro(registros: readonly Prestador[], { hoje, comRosto }: ContextoDosFiltros) {
  const conta = {
    total: registros.length,
    ativos: 0,
    semRosto: 0,
    semPix: 0,
    provisorios: 0,
    cnvVencida: 0,
    cnvVencendo: 0,
    reciclagemVencida: 0,
    reciclagemPendente: 0,
    autorizadores: 0,
    autorizadoresSemRosto: 0,
  }
  for (const p of registros) {
    // A registration without a status counts as active, as in the filter. From here on every
    // counter speaks of active people; `total` alone includes the others.
    if ((p.status ?? 'Ativo') !== 'Ativo') continue
    const semRosto = !temRosto(p, comRosto)
    const cnv = estadoDaValidade(p.cnvValidade, hoje)
    // People without the guard function are given 'em-dia' so that they enter neither retraining
    // counter.
    const reciclagem = p.funcoes?.includes(VIGILANTE) ? estadoDaValidade(p.reciclagemValidade, hoje) : 'em-dia'
    conta.ativos++
    conta.semRosto += Number(semRosto)
    conta.semPix += Number(!p.pixChave?.trim())
    conta.provisorios += Number(!!p.provisorio)
    conta.cnvVencida += Number(cnv === 'vencida')
    conta.cnvVencendo += Number(cnv === 'vencendo')
    conta.reciclagemVencida += Number(reciclagem === 'vencida')
    // Wider than the expired count: it also takes those about to expire and those with no date.
    conta.reciclagemPendente += Number(reciclagem !== 'em-dia')
    if (!p.podeAutorizarSubstituicao) continue
    conta.autorizadores++
    conta.autorizadoresSemRosto += Number(semRosto)
  }
  return conta
}
