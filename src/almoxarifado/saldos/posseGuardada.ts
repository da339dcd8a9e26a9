import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { type LinhaDaFichaDeEpi, marcarTrocasVencidas } from './fichaDeEpi'
import { estaAtrasada, type PosseDoAlmox } from './posse'

/**
 * Coleção `almox_posses`, do servidor: tudo o que uma pessoa ou um posto recebeu e devolveu, desde sempre. O id é
 * "pessoa_" ou "posto_" e o id de quem tem. Lê-se com `possesDeHoje` e `fichaDeHoje`.
 */
export interface PosseGuardada {
  id: string
  destino: Exclude<DestinoDoAlmoxarifado, { tipo: 'setor' }>
  posses: PosseDoAlmox[]
  /** Só de pessoas; com os uniformes. */
  ficha: LinhaDaFichaDeEpi[]
  ultimaEntrega: Dia | null
}

export const idDaPosse = ({ tipo, id }: { tipo: 'pessoa' | 'posto'; id: string }): string => `${tipo}_${id}`

/** O que todos têm hoje, por quem tem e por item: o atraso muda com o dia. */
export const possesDeHoje = (guardadas: readonly Pick<PosseGuardada, 'posses'>[], hoje: Dia): PosseDoAlmox[] =>
  guardadas
    .flatMap(({ posses }) => posses.map(posse => ({ ...posse, atrasado: estaAtrasada(posse, hoje) })))
    .sort((a, b) => compararTexto(a.destinoNome, b.destinoNome) || compararTexto(a.itemNome, b.itemNome))

export const fichaDeHoje = (
  { ficha }: Pick<PosseGuardada, 'ficha'>,
  hoje: Dia,
  incluirUniformes = false,
): LinhaDaFichaDeEpi[] =>
  marcarTrocasVencidas(
    ficha.filter(({ categoria }) => incluirUniformes || categoria === 'epi'),
    hoje,
  )
