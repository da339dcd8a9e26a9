import type { PartesDe } from '@nuvem/comum/colecoes'
import type { EventoDoAtivo, OrdemDeManutencao } from '../tipos'
import { eventosEfetivos } from './historico'

type Mudanca = PartesDe<'patrimonio_os'>

const REABERTA: Mudanca = {
  situacao: 'aberta',
  eventoRetornoId: null,
  concluidaEm: null,
  concluidaPorNome: null,
  cobradoCentavos: null,
}

function pelosEstornos(ordem: OrdemDeManutencao, desfeitos: ReadonlySet<string | undefined>): Mudanca | null {
  const { situacao, eventoRetornoId, eventoBaixaId } = ordem
  if (eventoRetornoId && desfeitos.has(eventoRetornoId)) return REABERTA
  const reabre = situacao === 'cancelada' && !!eventoBaixaId && desfeitos.has(eventoBaixaId)
  return reabre ? { situacao: 'aberta', eventoBaixaId: null } : null
}

/**
 * O que muda na ordem da assistência pelo que houve com o bem; nulo quando nada muda. Estornada a ida, cancela-se; estornada a
 * volta, reabre-se; e ninguém espera o conserto de um bem baixado.
 */
export function ordemPelaHistoria(
  ordem: OrdemDeManutencao,
  eventos: readonly EventoDoAtivo[],
  baixado: boolean,
): Mudanca | null {
  const desfeitos = new Set(eventos.map(({ estornaEventoId }) => estornaEventoId))
  if (desfeitos.has(ordem.eventoEnvioId)) return ordem.situacao === 'cancelada' ? null : { situacao: 'cancelada' }
  const reaberta = pelosEstornos(ordem, desfeitos)
  if (!baixado || (reaberta ?? ordem).situacao !== 'aberta') return reaberta
  const baixa = eventosEfetivos(eventos).findLast(({ tipo }) => tipo === 'baixa')
  return { ...reaberta, situacao: 'cancelada', eventoBaixaId: baixa?.id ?? null }
}
