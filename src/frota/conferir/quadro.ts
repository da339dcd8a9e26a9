/*
 * Holds the rules the review screens share: who may confirm an inspection, which uses each filter
 * keeps, and where each car stands now. The board flows from `quadroDaFrota`, which gives each car
 * one place, to `contagemDoQuadro`, which turns those places into short texts. All of it is
 * computed from the arguments, with no reading or writing.
 */
import type { Ator } from '@/sessao/permissoes/ator'
import { atorPode } from '@/sessao/permissoes/ator'
import { confirmaVistorias, registrouAVistoria } from '../direitos'
import { estadoDoVeiculo, quemConfirmaAVistoria, type RotuloDaConfirmacao, rotuloDaConfirmacao } from '../regras/frota'
import { rotuloDaFinalidade } from '../regras/vistoria'
import type { ConfigDaFrota, EstadoDoUso, UsoDoVeiculo, Veiculo, Vistoria } from '../tipos'
import type { Frota } from '../useFrota'
import type { ResumoDoUso } from '../usos/resumo'

// Quem decide

const SEM_RECEBEDORES = { recebedoresUids: [], recebedores: [] }

/** A própria vistoria só a confirma quem é responsável pelo carro e tem esse direito à parte. */
export const podeDecidir = (
  ator: Ator,
  vistoria: Pick<Vistoria, 'status' | 'motoristaUid' | 'funcionarioId'>,
  veiculo: Veiculo | undefined,
  config: ConfigDaFrota,
): boolean =>
  vistoria.status === 'Pendente' &&
  confirmaVistorias(ator, veiculo ?? SEM_RECEBEDORES, config) &&
  (!registrouAVistoria(ator, vistoria) || atorPode(ator, 'frotaBaixaPropria'))

/**
 * Uses the same `podeDecidir` as the decision itself, so the label and the permission agree. An
 * unknown car counts as one without its own receivers, leaving the fleet configuration to answer.
 */
export function confirmacaoDe(
  vistoria: Vistoria,
  ator: Ator,
  { config }: Pick<Frota, 'config'>,
  veiculo: Veiculo | undefined,
): RotuloDaConfirmacao {
  const { nomes } = quemConfirmaAVistoria(veiculo ?? SEM_RECEBEDORES, config)
  // When the person registered this inspection, the driver's uid is passed in place of their own,
  // so the label treats them as its author even if the two uids differ.
  const uid = registrouAVistoria(ator, vistoria) ? vistoria.motoristaUid : ator.uid
  return rotuloDaConfirmacao(vistoria, uid, podeDecidir(ator, vistoria, veiculo, config), nomes)
}

// Os filtros dos usos

const noEstado =
  (estado: EstadoDoUso) =>
  ({ uso }: ResumoDoUso): boolean =>
    uso.estado === estado

/**
 * A use may lack either end; the nulls are removed so the filters can go through what exists.
 */
const vistoriasDoUso = ({ retirada, devolucao }: UsoDoVeiculo): Vistoria[] =>
  [retirada, devolucao].filter(vistoria => vistoria !== null)

/**
 * `esperaPorMim` comes from the caller because it depends on who is looking; only 'comigo' uses
 * it, and the others judge by the summary alone.
 */
type Serve = (resumo: ResumoDoUso, esperaPorMim: (vistoria: Vistoria) => boolean) => boolean

export const FILTROS_DOS_USOS = {
  comigo: { rotulo: 'Esperando por mim', serve: ({ uso }, esperaPorMim) => vistoriasDoUso(uso).some(esperaPorMim) },
  'em-uso': { rotulo: 'Em uso', serve: noEstado('em-uso') },
  'aguardando-baixa': { rotulo: 'Aguardando baixa', serve: noEstado('aguardando-baixa') },
  'baixa-dada': { rotulo: 'Baixa dada', serve: noEstado('baixa-dada') },
  'baixa-recusada': { rotulo: 'Baixa recusada', serve: noEstado('baixa-recusada') },
  'sem-devolucao': { rotulo: 'Sem devolução', serve: noEstado('sem-devolucao') },
  'com-avaria': {
    rotulo: 'Com avaria',
    // One damaged part in either the pickup or the return is enough.
    serve: ({ uso }) =>
      vistoriasDoUso(uso).some(({ partes }) => Object.values(partes).some(({ situacao }) => situacao === 'avaria')),
  },
} as const satisfies Record<string, { rotulo: string; serve: Serve }>
export type FiltroDosUsos = keyof typeof FILTROS_DOS_USOS

// O quadro da frota agora

export function finalidadeNaRua(veiculo: Veiculo, vistorias: ReadonlyMap<string, Vistoria>): string {
  const estado = estadoDoVeiculo(veiculo)
  // The purpose belongs to the pickup, so it is looked up by `retiradaId`. A car that is not out,
  // or whose pickup is not in the map, gives an empty string.
  const finalidade = estado.estado === 'em-uso' && vistorias.get(estado.retiradaId)?.finalidade
  return finalidade ? rotuloDaFinalidade(finalidade) : ''
}

export type LugarNoQuadro = 'em-uso' | 'aguardando-baixa' | 'disponivel' | 'inativo'

export interface CarroNoQuadro {
  veiculo: Veiculo
  lugar: LugarNoQuadro
  /** A devolução que espera confirmação. */
  devolucao: Vistoria | null
}

/**
 * The position in this list is the sort key. A place left out would get -1 from `indexOf` and jump
 * to the front.
 */
const ORDEM: readonly LugarNoQuadro[] = ['em-uso', 'aguardando-baixa', 'disponivel', 'inativo']

/** `veiculos` vem pela placa, e fica por ela dentro de cada grupo. */
export function quadroDaFrota(
  veiculos: readonly Veiculo[],
  aguardandoBaixa: ReadonlyMap<string, Vistoria>,
): CarroNoQuadro[] {
  // `map` creates a new array, so sorting does not disturb the one received, and the stable sort
  // is what keeps the plate order inside each group.
  return veiculos
    .map(veiculo => {
      const { estado } = estadoDoVeiculo(veiculo)
      // Only a free car can be waiting for its return to be confirmed. If it has gone out again,
      // the older return still in the map must not pull it back from 'em-uso'.
      const devolucao = estado === 'disponivel' ? (aguardandoBaixa.get(veiculo.id) ?? null) : null
      return { veiculo, devolucao, lugar: devolucao ? ('aguardando-baixa' as const) : estado }
    })
    .sort((a, b) => ORDEM.indexOf(a.lugar) - ORDEM.indexOf(b.lugar))
}

export function contagemDoQuadro(quadro: readonly CarroNoQuadro[]): string[] {
  const quantos = (serve: (carro: CarroNoQuadro) => boolean) => quadro.filter(serve).length
  // O que está na oficina não está disponível, nem no posto.
  const naOficina = ({ lugar, veiculo }: CarroNoQuadro) => lugar === 'disponivel' && veiculo.manutencao.abertas > 0
  // Maintenance is taken out before the split by post, so no car is counted twice: one at a post
  // with 1 open maintenance adds to 'em manutenção' only.
  const parados = quantos(naOficina)
  const livres = quantos(carro => carro.lugar === 'disponivel' && !carro.veiculo.postoId && !naOficina(carro))
  const alocados = quantos(carro => carro.lugar === 'disponivel' && !!carro.veiculo.postoId && !naOficina(carro))
  const aguardando = quantos(({ lugar }) => lugar === 'aguardando-baixa')
  // Free and in use are shown even at zero, while the middle ones vanish, so an empty board gives
  // '0 disponíveis' and '0 em uso'. Inactive cars are not mentioned.
  return [
    `${livres} ${livres === 1 ? 'disponível' : 'disponíveis'}`,
    alocados > 0 && `${alocados} alocado${alocados === 1 ? '' : 's'} em posto`,
    parados > 0 && `${parados} em manutenção`,
    aguardando > 0 && `${aguardando} aguardando baixa`,
    `${quantos(({ lugar }) => lugar === 'em-uso')} em uso`,
  ].filter(texto => texto !== false)
}
