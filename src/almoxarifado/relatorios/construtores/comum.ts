/*
 * Small helpers for building reports: cutting lines to the chosen filters, searching, adding
 * quantities and wording labels.
 */
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { LinhaDoRelatorioDoAlmox } from '../../dados/linhasDoRelatorio'
import { passaNoFiltro } from '../../dados/linhasDoRelatorio'
import { localCentralDoAlmoxarifado, NOME_DO_LOCAL_CENTRAL } from '../../saldos/locais'
import { emMilesimos } from '../../saldos/quantidades'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado } from '../../tiposDoMaterial'
import type { DadosDosRelatorios, RecorteDoRelatorio } from '../modelo'

/**
 * The sum goes through emMilesimos once, at the end, because adding decimals in floating point
 * leaves residue: 0.1 + 0.2 gives 0.30000000000000004.
 */
export const somaDeQuantidades = (quantidades: readonly number[]): number =>
  emMilesimos(quantidades.reduce((soma, quantidade) => soma + quantidade, 0))

/**
 * An empty categoria lets everything through; an item without one counts as 'outros'.
 */
export const daCategoria =
  (categoria: string) =>
  (item: Pick<ItemDoAlmoxarifado, 'categoria'>): boolean =>
    !categoria || (item.categoria ?? 'outros') === categoria

/** Sem busca, a ordem fica; com ela, vem primeiro o que mais combina. */
export const procurar = <L>(
  linhas: readonly L[],
  busca: string,
  rotuloDe: (linha: L) => string,
  extraDe: (linha: L) => string = () => '',
): readonly L[] => (busca.trim() ? buscarEOrdenar(linhas, busca, rotuloDe, { extraDe }) : linhas)

/**
 * Null, undefined and empty texts are dropped, so they leave no double spaces: 'A', null, 'B'
 * gives 'A B'.
 */
export const juntos = (...textos: (string | null | undefined)[]): string => textos.filter(Boolean).join(' ')

/**
 * The central local is recognised by id before the list is searched, so its name does not depend
 * on locais.
 */
export const nomeDoLocal = (localId: string, locais: readonly LocalDoAlmoxarifado[]): string =>
  localId === localCentralDoAlmoxarifado.id
    ? NOME_DO_LOCAL_CENTRAL
    : (locais.find(({ id }) => id === localId)?.nome ?? seNaoVeio('almox_locais', 'Local removido'))

export const linhasDoRecorte = (
  { linhasDoPeriodo }: Pick<DadosDosRelatorios, 'linhasDoPeriodo'>,
  recorte: RecorteDoRelatorio,
): LinhaDoRelatorioDoAlmox[] => linhasDoPeriodo.filter(linha => passaNoFiltro(linha, recorte))

/** "1 linha não tem…", "3 linhas não têm…". */
export const conta = (n: number, singular: string, plural: string): string =>
  `${n.toLocaleString('pt-BR')} ${n === 1 ? singular : plural}`
