import type { Dia } from '@/data/calendario/dias'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { type EstadoDoCa, situacaoDoCa } from '../saldos/certificado'
import type { LinhaDaFichaDeEpi } from '../saldos/fichaDeEpi'
import type { PosseDoAlmox } from '../saldos/posse'
import { fichaDeHoje, type PosseGuardada, possesDeHoje } from '../saldos/posseGuardada'
import type { CategoriaDoAlmox, ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { lugarDoDestino, type ParaAsLinhas } from './linhasDoRelatorio'

/** O que alguém tem, com o posto em que está e o cliente dele. */
export interface PosseComPosto extends PosseDoAlmox {
  categoria: CategoriaDoAlmox
  unidade: string
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
}

/** Por quem tem e por item: de `almox_posses`, que não esquece o que se entregou há mais de um ano. */
export function posseComPostos(
  guardadas: readonly PosseGuardada[],
  hoje: Dia,
  { itensPorId, lugares }: Pick<ParaAsLinhas, 'itensPorId' | 'lugares'>,
): PosseComPosto[] {
  const ondeEsta = new Map(
    guardadas.map(({ destino }) => [
      `${destino.tipo}|${destino.tipo === 'pessoa' ? destino.funcionarioId : destino.postoId}`,
      // O que a pessoa ainda tem está no cliente que o posto atende hoje.
      lugarDoDestino(destino.tipo === 'pessoa' ? { ...destino, clienteId: null } : destino, lugares),
    ]),
  )
  return possesDeHoje(guardadas, hoje).map(posse => {
    const item = itensPorId.get(posse.itemId)
    return {
      ...posse,
      itemNome: item?.nome || posse.itemNome || seNaoVeio('almox_itens', 'Item removido'),
      natureza: item?.natureza ?? posse.natureza,
      categoria: item?.categoria ?? 'outros',
      unidade: item?.unidade || 'un',
      ...ondeEsta.get(`${posse.destinoTipo}|${posse.destinoId}`)!,
    }
  })
}

export interface EpiComCa extends EstadoDoCa {
  item: ItemDoAlmoxarifado
}

export const itensDeEpiComCa = (itens: readonly ItemDoAlmoxarifado[], hoje: Dia): EpiComCa[] =>
  itens
    .filter(({ ativo, categoria }) => ativo !== false && categoria === 'epi')
    .map(item => ({ item, ...situacaoDoCa(item.epi, hoje) }))

export interface FichaDaPessoa {
  funcionarioId: string
  nome: string
  linhas: LinhaDaFichaDeEpi[]
  trocasVencidas: LinhaDaFichaDeEpi[]
  ultimaEntrega: Dia | null
}

/** Pelo id do colaborador; só de quem recebeu alguma coisa. */
export function fichasDeEpiPorPessoa(
  guardadas: readonly PosseGuardada[],
  hoje: Dia,
  incluirUniformes: boolean,
): Map<string, FichaDaPessoa> {
  const fichas = new Map<string, FichaDaPessoa>()
  for (const guardada of guardadas) {
    const { destino } = guardada
    const linhas = destino.tipo === 'pessoa' ? fichaDeHoje(guardada, hoje, incluirUniformes) : []
    if (destino.tipo !== 'pessoa' || !linhas.length) continue
    fichas.set(destino.funcionarioId, {
      funcionarioId: destino.funcionarioId,
      nome: destino.nome ?? '',
      linhas,
      trocasVencidas: linhas.filter(({ trocaVencida }) => trocaVencida),
      ultimaEntrega: linhas.at(-1)!.data,
    })
  }
  return fichas
}
