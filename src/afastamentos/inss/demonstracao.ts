/*
 * Produces a sample follow-up for each INSS leave among the demonstration's zeroed schedules.
 * Dates are derived from the leave itself, so the record fits the period it belongs to.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from './acompanhamento'

/** Pedido, periciado e concedido. De quem já voltou, também a alta e o exame de retorno. */
function acompanhamentoDeExemplo({ id, funcionarioId, inicio, fim, motivo }: EscalaZerada, hoje: Dia): AfastamentoInss {
  // Without an end this is falsy, and spreading it below adds nothing. With one, it is spread last
  // so that "cessado" overrides "concedido".
  const alta = fim && {
    situacao: 'cessado' as const,
    altaEm: fim,
    asoEm: somarDias(fim, 1),
    asoResultado: 'apto' as const,
  }
  // A leave starting on 2025-03-01 gets its examination on 2025-03-15. An open leave has its DCB
  // 45 days from today, well before the 15-day window in which the extension would become pending.
  return {
    id,
    funcionarioId,
    inss: {
      pedidoPor: 'empresa',
      pedidoEm: inicio,
      protocolo: '1842765390',
      analise: 'pericia',
      periciaEm: `${somarDias(inicio, 14)}T09:30`,
      periciaLocal: 'Agência do INSS — Centro',
      situacao: 'concedido',
      numeroBeneficio: '6418203957',
      especie: motivo === 'inss-acidente' ? 'B91' : 'B31',
      dib: inicio,
      dcb: fim ?? somarDias(hoje, 45),
      ...alta,
    },
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas/zerar', 'folha/previa'],
  // Reads the zeroed schedules from the collection, which is why escalas/zerar is declared as an
  // earlier part.
  gerar: (hoje, acervo) =>
    acervo<EscalaZerada>('escalas_zeradas')
      .filter(({ motivo }) => afastamentoPeloInss(motivo))
      .map(periodo => documento(COLECAO_AFASTAMENTOS_INSS, acompanhamentoDeExemplo(periodo, hoje))),
}
