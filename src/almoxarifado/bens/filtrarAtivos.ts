/*
 * Narrows a list of assets by the filters someone has set, counts those filters, and works out
 * which assets an action applies to. filtrarAtivos builds one table of tests from the context,
 * keeps the tests whose filter has a value, and lets an asset through only if it passes them all.
 * Day-based tests share the agoraMs of the context, so a whole run is judged at the same instant.
 * The exported predicates hold the rules that some of those tests rely on.
 */
import { paraISO } from '@/data/calendario/fuso'
import { normalizarTexto } from '@/data/texto/basico'
import type { Ativo, EstadoDoAtivo, PropriedadeDoBem, TipoDeAnexo, TipoDePosse } from '../tipos'
import { foiPerdido } from './acoes'
import { alertasDoAtivo, type ContextoDosAlertas, vencimentosDoAtivo } from './alertas'
import { diasAte, diasDesde, diasParado } from './diasDoBem'
import { textoDasEspecificacoes } from './fichaTecnica'

/** Uma chave vazia, falsa ou ausente não filtra. */
export interface FiltrosDoPatrimonio {
  busca?: string
  naoBaixado?: boolean
  categoria?: string
  estado?: EstadoDoAtivo | ''
  posseTipo?: TipoDePosse | ''
  propriedade?: PropriedadeDoBem | ''
  clienteId?: string
  postoId?: string
  responsavelId?: string
  somenteDesligados?: boolean
  criticidade?: 'A' | 'B' | 'C' | ''
  preventivaAtrasada?: boolean
  /** "nunca", ou há quantos dias, ao menos. */
  semConferir?: string
  garantia?: 'sem' | 'vencida' | 'vencendo' | 'vigente' | ''
  termo?: 'com' | 'sem' | ''
  faltando?: 'foto' | 'nota' | 'serie' | 'valor' | 'etiqueta' | 'fornecedor' | ''
  fornecedor?: string
  /** "vencido", ou em até quantos dias. */
  vencendo?: string
  /** Há quantos dias, ao menos. */
  parado?: string
  perda?: 'tudo' | '12m' | 'extraviado' | 'baixado' | ''
  comAlerta?: boolean
  /**
   * Both limits are in centavos and inclusive, and 0 is a real limit, not an empty filter.
   */
  valorMin?: number
  valorMax?: number
}

export type Perda = 'extraviado' | 'baixado' | ''

/**
 * A missing asset is a loss in itself; a written-off one only if foiPerdido accepts its reason.
 */
export function tipoDePerda(ativo: Pick<Ativo, 'estado' | 'baixaMotivo'>): Perda {
  if (ativo.estado === 'extraviado') return 'extraviado'
  return ativo.estado === 'baixado' && foiPerdido(ativo) ? 'baixado' : ''
}

export const estaBaixado = ({ estado }: Pick<Ativo, 'estado'>): boolean => estado === 'baixado'

export function preventivaAtrasada({ preventivaCadaDias, preventivaEm }: Ativo, agoraMs: number): boolean {
  if (!preventivaCadaDias || preventivaCadaDias <= 0) return false
  const dias = diasDesde(preventivaEm, agoraMs)
  // No readable date of a last service counts as overdue. Otherwise the period must be exceeded:
  // with 30 days, a service 30 days ago is still on time and one 31 days ago is late.
  return dias === null || dias > preventivaCadaDias
}

export const comQuemSaiu = (
  { posseTipo, posseId }: Pick<Ativo, 'posseTipo' | 'posseId'>,
  { pessoasDesligadas }: Pick<ContextoDosAlertas, 'pessoasDesligadas'>,
): boolean => posseTipo === 'pessoa' && !!posseId && pessoasDesligadas.has(posseId)

/**
 * Joins the fields into one normalised text, so a search can also match across two neighbouring
 * fields, such as the end of the brand and the start of the model.
 */
const textoDoBem = (ativo: Ativo): string => {
  const { patrimonio, codigoAntigo, serie, imei, numeroLinha, marca, modelo, categoria } = ativo
  const { posseNome, fornecedor, notaFiscal, localDetalhado } = ativo
  const textos = [patrimonio, codigoAntigo, serie, imei, numeroLinha, marca, modelo, categoria]
  return normalizarTexto(
    [...textos, posseNome, fornecedor, notaFiscal, localDetalhado, textoDasEspecificacoes(ativo)]
      .filter(Boolean)
      .join(' '),
  )
}

const temAnexo = ({ anexosTipos }: Ativo, tipo: TipoDeAnexo): boolean => !!anexosTipos?.includes(tipo)

/**
 * The type requires a check for each value of the filter, so a new value without one does not
 * compile.
 */
const FALTA: Readonly<Record<Exclude<FiltrosDoPatrimonio['faltando'], '' | undefined>, (ativo: Ativo) => boolean>> = {
  foto: ativo => !temAnexo(ativo, 'foto'),
  nota: ativo => !temAnexo(ativo, 'nota'),
  serie: ({ serie, imei }) => !serie && !imei,
  // Written as a negation so that zero, negative and null values count as missing too.
  valor: ({ valorAquisicaoCentavos = 0 }) => !(valorAquisicaoCentavos > 0),
  etiqueta: ({ etiquetaImpressaEm }) => !etiquetaImpressaEm,
  fornecedor: ({ fornecedor }) => !fornecedor,
}

const DIAS_DA_GARANTIA_VENCENDO = 60

function garantiaPassa({ garantiaAte }: Ativo, pedida: string, agoraMs: number): boolean {
  if (pedida === 'sem') return !garantiaAte
  const dias = diasAte(garantiaAte, agoraMs)
  // From here on a readable date is needed, so an asset without a warranty is found only by 'sem'.
  if (dias === null) return false
  if (pedida === 'vencida') return dias < 0
  // 'vencendo' is a part of 'vigente': 60 days left passes both, 61 passes only 'vigente'.
  return dias >= 0 && (pedida === 'vigente' || dias <= DIAS_DA_GARANTIA_VENCENDO)
}

const venceEm = (ativo: Ativo, pedido: string, { agoraMs, vencimentosDe }: ContextoDosAlertas): boolean =>
  vencimentosDoAtivo(ativo, vencimentosDe).some(({ id, data }) => {
    const dias = diasAte(data, agoraMs)
    // Uma garantia que acabou não pede nada a ninguém.
    if (dias === null || (dias < 0 && id === 'garantia')) return false
    // One matching date is enough. A request for '30' takes 0 to 30 days ahead and leaves out what
    // has already expired, which only 'vencido' finds.
    return pedido === 'vencido' ? dias < 0 : dias >= 0 && dias <= Number(pedido)
  })

const DIAS_DE_UM_ANO = 365
const MS_POR_DIA = 86_400_000

function perdaPassa(ativo: Ativo, pedida: string, agoraMs: number): boolean {
  const perda = tipoDePerda(ativo)
  // An asset that is not a loss fails here whatever was asked, 'tudo' included.
  if (!perda || pedida === 'tudo') return !!perda
  if (pedida !== '12m') return perda === pedida
  // A missing asset passes without a date check. For a written-off one the dates are compared as
  // text, and an absent date becomes '', which sorts before any date and fails.
  return perda === 'extraviado' || (ativo.baixadoEm ?? '') >= paraISO(agoraMs - DIAS_DE_UM_ANO * MS_POR_DIA)
}

/**
 * The -? makes each filter key mandatory here, so a filter added to the interface without a test
 * is a compile error.
 */
type Testes = {
  [C in keyof FiltrosDoPatrimonio]-?: (ativo: Ativo, pedido: NonNullable<FiltrosDoPatrimonio[C]>) => boolean
}

const testes = (contexto: ContextoDosAlertas): Testes => {
  const { agoraMs } = contexto
  // The order of these keys is the order in which the tests run, so a costly new test belongs near
  // the end.
  return {
    naoBaixado: ativo => !estaBaixado(ativo),
    categoria: ({ categoria }, pedida) => categoria === pedida,
    // An asset without a state counts as available, just as one without an ownership counts as the
    // company's further down.
    estado: ({ estado = 'disponivel' }, pedido) => estado === pedido,
    posseTipo: ({ posseTipo }, pedido) => posseTipo === pedido,
    propriedade: ({ propriedade = 'empresa' }, pedida) => propriedade === pedida,
    clienteId: ({ clienteId }, pedido) => clienteId === pedido,
    preventivaAtrasada: ativo => preventivaAtrasada(ativo, agoraMs),
    postoId: ({ posseTipo, posseId }, pedido) => posseTipo === 'posto' && posseId === pedido,
    responsavelId: ({ posseTipo, posseId }, pedido) => posseTipo === 'pessoa' && posseId === pedido,
    somenteDesligados: ativo => comQuemSaiu(ativo, contexto),
    criticidade: ({ criticidade }, pedida) => criticidade === pedida,
    semConferir({ vistoEm }, pedido) {
      const dias = diasDesde(vistoEm, agoraMs)
      // A number of days leaves out assets that were never checked; they are found only with
      // 'nunca'.
      return pedido === 'nunca' ? dias === null : dias !== null && dias >= Number(pedido)
    },
    garantia: (ativo, pedida) => garantiaPassa(ativo, pedida, agoraMs),
    // Applies only to assets held by a person. An absent termoAssinado counts as unsigned.
    termo: ({ posseTipo, termoAssinado }, pedido) =>
      posseTipo === 'pessoa' && (termoAssinado === true) === (pedido === 'com'),
    faltando: (ativo, pedido) => !!pedido && FALTA[pedido](ativo),
    fornecedor: ({ fornecedor }, pedido) => normalizarTexto(fornecedor) === normalizarTexto(pedido),
    vencendo: (ativo, pedido) => venceEm(ativo, pedido, contexto),
    parado(ativo, pedido) {
      const dias = diasParado(ativo, agoraMs)
      return dias !== null && dias >= Number(pedido)
    },
    perda: (ativo, pedida) => perdaPassa(ativo, pedida, agoraMs),
    comAlerta: ativo => alertasDoAtivo(ativo, agoraMs, contexto).length > 0,
    // An asset without a value counts as 0: it fails any positive minimum but passes a maximum of
    // 0 or more.
    valorMin: ({ valorAquisicaoCentavos = 0 }, minimo) => valorAquisicaoCentavos >= minimo,
    valorMax: ({ valorAquisicaoCentavos = 0 }, maximo) => valorAquisicaoCentavos <= maximo,
    busca: (ativo, pedida) => textoDoBem(ativo).includes(pedida),
  }
}

export function filtrarAtivos(
  ativos: readonly Ativo[],
  filtros: FiltrosDoPatrimonio,
  contexto: ContextoDosAlertas,
): Ativo[] {
  const todos = testes(contexto)
  // The asset text is normalised, so the search must be too, and doing it here does it once for
  // the whole list. A search of only spaces becomes empty and is dropped.
  const pedidos = { ...filtros, busca: normalizarTexto(filtros.busca).trim() }
  // Na ordem da tabela: o que custa mais, como procurar no texto, só se pergunta do que passou no resto.
  const emUso = (Object.keys(todos) as (keyof Testes)[]).flatMap(chave => {
    const pedido = pedidos[chave]
    const teste = todos[chave] as (ativo: Ativo, pedido: unknown) => boolean
    // Numbers are kept even when falsy, so a maximum of 0 still filters. Empty strings, false and
    // undefined drop their test; if none is left, each asset passes.
    return pedido || typeof pedido === 'number' ? [(ativo: Ativo) => teste(ativo, pedido)] : []
  })
  return ativos.filter(ativo => emUso.every(passa => passa(ativo)))
}

/** Os que já valem por si na lista, e não contam como filtro posto por alguém. */
const NAO_CONTAM: ReadonlySet<string> = new Set(['naoBaixado', 'preventivaAtrasada', 'valorMin', 'valorMax'])

/**
 * The two value limits count as one filter, even when a limit is 0. With a state, valorMin 0,
 * valorMax 5000 and a blank search the result is 2: one for the state, one for the range.
 */
export function contarFiltrosAtivos({ busca, ...filtros }: FiltrosDoPatrimonio): number {
  const escolhidos = Object.entries(filtros).filter(([chave, valor]) => valor && !NAO_CONTAM.has(chave))
  const porValor = filtros.valorMin !== undefined || filtros.valorMax !== undefined
  return escolhidos.length + Number(!!busca?.trim()) + Number(porValor)
}

/** Os bens de uma ação: sem escolha, os da lista; com ela, os escolhidos, também os que o filtro esconde. */
export function recorteDaSelecao<B extends Pick<Ativo, 'id'>>(
  acervo: readonly B[],
  filtrados: readonly B[],
  selecionados: ReadonlySet<string>,
): B[] {
  if (!selecionados.size) return [...filtrados]
  const visiveis = new Set(filtrados.map(({ id }) => id))
  const escolhido = ({ id }: B) => selecionados.has(id)
  // Chosen assets on the list come first, in list order, then the hidden ones in the order of the
  // acervo. With a and b listed, c hidden, and b and c chosen, the result is b, c. Checking
  // visiveis keeps b from appearing twice.
  return [...filtrados.filter(escolhido), ...acervo.filter(bem => escolhido(bem) && !visiveis.has(bem.id))]
}
