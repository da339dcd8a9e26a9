/*
 * Turns a list of assets into the figures and groups that asset screens show. The summary first
 * sets written-off assets aside, then runs each count and the money total over what is left, with
 * the clock and the departed people coming from the alerts context. Grouping doesn't set anything
 * aside: written-off assets get a group of their own. Both paths add up money through the same
 * sum, and neither changes its input.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Ativo } from '../tipos'
import type { ContextoDosAlertas } from './alertas'
import { diasDesde } from './diasDoBem'
import { comQuemSaiu, estaBaixado, preventivaAtrasada } from './filtrarAtivos'
import { rotulosDosEstadosDoAtivo } from './vocabulario'

export interface ResumoDoPatrimonio {
  total: number
  valorTotalCentavos: number
  comPessoa: number
  semTermo: number
  comDesligado: number
  manutencao: number
  extraviados: number
  semConferir90: number
  doCliente: number
  preventivaAtrasada: number
  baixados: number
  /**
   * Null when no live asset exists, so that an empty list doesn't read as 0% checked.
   */
  pctConferido90: number | null
}

const DIAS_DE_UMA_CONFERENCIA = 90

/**
 * A missing or non-finite value adds 0; otherwise one such asset would turn the whole total into
 * NaN.
 */
export const valorDosBens = (ativos: readonly Pick<Ativo, 'valorAquisicaoCentavos'>[]): number =>
  ativos.reduce((soma, { valorAquisicaoCentavos: valor }) => soma + (Number.isFinite(valor) ? valor! : 0), 0)

export function resumoDoPatrimonio(ativos: readonly Ativo[], contexto: ContextoDosAlertas): ResumoDoPatrimonio {
  const { agoraMs } = contexto
  const vivos = ativos.filter(ativo => !estaBaixado(ativo))
  const quantos = (teste: (ativo: Ativo) => boolean) => vivos.filter(teste).length
  // An asset with no usable date gets Infinity and so counts as unchecked, as does one seen
  // exactly 90 days ago. With 3 live assets and 1 unchecked, pctConferido90 is round(2 / 3 * 100)
  // = 67.
  const semConferir90 = quantos(({ vistoEm }) => (diasDesde(vistoEm, agoraMs) ?? Infinity) >= DIAS_DE_UMA_CONFERENCIA)
  const total = vivos.length
  return {
    total,
    valorTotalCentavos: valorDosBens(vivos),
    comPessoa: quantos(({ posseTipo }) => posseTipo === 'pessoa'),
    semTermo: quantos(({ posseTipo, termoAssinado }) => posseTipo === 'pessoa' && termoAssinado !== true),
    comDesligado: quantos(ativo => comQuemSaiu(ativo, contexto)),
    manutencao: quantos(({ estado }) => estado === 'manutencao'),
    extraviados: quantos(({ estado }) => estado === 'extraviado'),
    semConferir90,
    doCliente: quantos(({ propriedade }) => propriedade === 'cliente'),
    preventivaAtrasada: quantos(ativo => preventivaAtrasada(ativo, agoraMs)),
    baixados: ativos.length - total,
    pctConferido90: total ? Math.round(((total - semConferir90) / total) * 100) : null,
  }
}

export type AgrupamentoDosBens = 'posse' | 'categoria' | 'estado' | 'cliente'

export interface NomesDosGrupos {
  clientes: ReadonlyMap<string, string>
}

export interface GrupoDeBens {
  grupo: string
  itens: Ativo[]
  valorCentavos: number
}

/** Os grupos maiores primeiro. */
export function agruparAtivos(
  ativos: readonly Ativo[],
  modo: AgrupamentoDosBens,
  { clientes }: NomesDosGrupos,
): GrupoDeBens[] {
  const titulo: Record<AgrupamentoDosBens, (ativo: Ativo) => string> = {
    posse: ({ posseNome }) => posseNome || 'Sem local definido',
    categoria: ({ categoria }) => categoria || 'Sem tipo',
    estado: ({ estado = 'disponivel' }) => rotulosDosEstadosDoAtivo[estado],
    // An asset without a client looks up '' and falls to 'Sem cliente', as does an id whose name
    // is absent from the map.
    cliente: ({ clienteId }) => clientes.get(clienteId ?? '') || 'Sem cliente',
  }
  return [...agruparPor(ativos, titulo[modo])]
    .map(([grupo, itens]) => ({ grupo, itens, valorCentavos: valorDosBens(itens) }))
    .sort((a, b) => b.itens.length - a.itens.length || compararTexto(a.grupo, b.grupo))
}
