import { agoraEmMs } from '@/data/calendario/fuso'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import type { Lotacao, Turno } from '@/escalas/tipos'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import type { NomesDosBotoes } from '../aparencia/nomesDosBotoes'
import type { Ponto } from '../tipos'
import { escalaNoAparelho } from './postosDoRelogio'
import { oQueSeBateAgora, type TurnoDeQuemBate, turnoDeQuemBate } from './turnoDeQuemBate'

interface QuemBate {
  id: string
  batidas: readonly Ponto[]
  /** Quem acaba de dizer que cobre não está a sair do seu dia. */
  cobrindo?: boolean
}

/**
 * O que a tela deixa bater. O aparelho que perdeu a hora não sabe a ordem, e não recusa nenhuma por ela: quem bate ouve que é preciso
 * acertá-lo.
 */
export function turnoNoAparelho(
  aparelho: { escalas: readonly Lotacao[]; turnos: readonly Turno[] },
  { id, batidas, cobrindo }: QuemBate,
  nomes?: NomesDosBotoes,
): TurnoDeQuemBate {
  const escala = escalaNoAparelho(aparelho, id)
  const turno = cobrindo
    ? turnoDeQuemBate(batidas, escala.lotacoes, agoraEmMs(), nomes)
    : oQueSeBateAgora(batidas, escala, agoraEmMs(), nomes)
  return Number.isNaN(agoraDoRelogio()) ? { ...turno, habilitados: new Set(ORDEM_DAS_BATIDAS), proximo: null } : turno
}
