/*
 * Holds the filtering rules of the list as plain functions, without state. Filters are read from
 * the address, except the search text, which the caller supplies. Selection then runs in two
 * stages: the first keeps the pending items or those of one month, the second applies the
 * remaining filters to a single item. An empty string means that a filter is off, and the chips
 * describe the filters that are on.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import { chavesDosAvisos, type GrupoDeAviso } from '../../emitir/avisosDoAFaturar'
import {
  faixaDoAFaturar,
  faixasDeIdadeDoAFaturar,
  ROTULOS_DA_ORIGEM,
  ROTULOS_DO_PRAZO,
} from '../../emitir/leituraDoAFaturar'
import type { ItemAFaturar } from '../../emitir/tipos'
import { type JanelaDeEmissao, janelaDoItem, ROTULOS_DA_JANELA } from '../janelasDoAFaturar'
import { mesJaAcabou } from '../periodoDaCentral'

export interface FiltrosDoAFaturar {
  /**
   * True shows just the chosen month; false shows everything pending, whatever its month.
   */
  soACompetencia: boolean
  origem: ItemAFaturar['origem'] | ''
  situacao: ItemAFaturar['situacao'] | ''
  janela: JanelaDeEmissao | ''
  idade: string
  /**
   * A notice group's key in the 'gravidade:id' form that chaveDoGrupo builds.
   */
  aviso: string
  busca: string
}

/** O nome de cada filtro no endereço. */
export const PARAMETROS = {
  soACompetencia: 'afm',
  origem: 'afo',
  situacao: 'afs',
  janela: 'afj',
  idade: 'afi',
  aviso: 'afa',
}

export function lerFiltrosDoAFaturar(parametros: URLSearchParams, busca: string): FiltrosDoAFaturar {
  // Accepts the address value only if it is a key of the table. An unknown value becomes the empty
  // string, so an outdated or mistyped address switches the filter off instead of emptying the
  // list.
  const entre = <T extends object>(nome: string, tabela: T) =>
    (Object.keys(tabela).find(chave => chave === parametros.get(nome)) ?? '') as keyof T | ''
  // The month flag counts by its presence, whatever its value. The notice is taken as it comes,
  // because its groups depend on the current items and there is no fixed table to check against.
  return {
    soACompetencia: parametros.has(PARAMETROS.soACompetencia),
    origem: entre(PARAMETROS.origem, ROTULOS_DA_ORIGEM),
    situacao: entre(PARAMETROS.situacao, ROTULOS_DO_PRAZO),
    janela: entre(PARAMETROS.janela, ROTULOS_DA_JANELA),
    idade: faixasDeIdadeDoAFaturar.find(({ id }) => id === parametros.get(PARAMETROS.idade))?.id ?? '',
    aviso: parametros.get(PARAMETROS.aviso) ?? '',
    busca,
  }
}

export const chaveDoGrupo = ({ gravidade, id }: GrupoDeAviso): string => `${gravidade}:${id}`

/** O mês em curso ainda não é pendência: só aparece a quem o escolhe. */
export const pendencias = (itens: readonly ItemAFaturar[], soACompetencia: boolean, mes: Mes, hoje: Dia) =>
  itens.filter(({ competencia, dataPrevista }) =>
    soACompetencia ? competencia === mes : mesJaAcabou(competencia, hoje) || dataPrevista <= hoje,
  )

/** Para quem começou este mês: o que já há nele, e o endereço que o mostra. */
export function verOMesEmCurso(itens: readonly ItemAFaturar[], hoje: Dia) {
  const mes = hoje.slice(0, 7)
  // Asking for one month skips the pending rule, so items of the current month count even if their
  // forecast date is still ahead.
  const doMes = pendencias(itens, true, mes, hoje)
  // Counts distinct contracts and leaves out items without one: two items of the same contract
  // plus one with none make 1. If no item has a contract, the label counts items instead.
  const contratos = new Set(doMes.flatMap(({ contratoId }) => contratoId || [])).size
  const quantos = contratos ? pluralizar(contratos, 'contrato', 'contratos') : pluralizar(doMes.length, 'item', 'itens')
  return doMes.length
    ? { texto: `Ver ${mesBr(mes)}: ${quantos}`, filtros: { mes, [PARAMETROS.soACompetencia]: '1' } }
    : null
}

/**
 * A filter that is off lets the item through, and all the conditions must hold. Events drop out as
 * soon as a window is chosen, before their window is even computed. The search looks at the
 * client's name and the description.
 */
export const passaNoAFaturar = (item: ItemAFaturar, filtros: FiltrosDoAFaturar, hoje: Dia, cliente?: string): boolean =>
  (!filtros.origem || item.origem === filtros.origem) &&
  (!filtros.situacao || item.situacao === filtros.situacao) &&
  (!filtros.janela || (item.origem !== 'evento' && janelaDoItem(item, hoje).janela === filtros.janela)) &&
  (!filtros.idade || faixaDoAFaturar(item, hoje) === filtros.idade) &&
  (!filtros.aviso || chavesDosAvisos(item).includes(filtros.aviso)) &&
  textoCasa(filtros.busca, cliente, item.descricao)

export function chipsDoAFaturar(filtros: FiltrosDoAFaturar, mes: Mes, avisos: readonly GrupoDeAviso[]) {
  const { soACompetencia, origem, situacao, janela, aviso } = filtros
  const idade = faixasDeIdadeDoAFaturar.find(({ id }) => id === filtros.idade)
  const busca = filtros.busca.trim()
  // The order of these entries is the order of the chips, and their keys are the filter names
  // returned with each chip. The first entry has a text in both states, so that chip is present
  // even with no filter on; it is marked as fixed while it stands for all pending items. A notice
  // whose group no longer exists is labelled 'já resolvido'.
  return Object.entries({
    soACompetencia: soACompetencia ? `Só ${mesBr(mes)}` : 'Todas as pendências',
    origem: origem && `Origem: ${ROTULOS_DA_ORIGEM[origem]}`,
    situacao: situacao && `Situação: ${ROTULOS_DO_PRAZO[situacao]}`,
    janela: janela && ROTULOS_DA_JANELA[janela],
    idade: idade ? `Parado há ${idade.rotulo.toLowerCase()}` : '',
    aviso: aviso && `Aviso: ${avisos.find(grupo => chaveDoGrupo(grupo) === aviso)?.titulo ?? 'já resolvido'}`,
    busca: busca && `Busca: “${busca}”`,
  })
    .filter(([, texto]) => texto)
    .map(([chave, texto]) => ({ chave, texto, fixo: chave === 'soACompetencia' && !soACompetencia }))
}
