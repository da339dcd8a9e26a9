import { limitar, onde } from '@nuvem/cliente/banco'
import type { Dia } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'

/**
 * Se já se fechou aqui uma folha ou se emitiu uma fatura, ou se isso se fez antes do dia dado, seja de que mês for; nulo enquanto se
 * lê. A leitura que falha responde que sim: a quem já trabalha não se diz que comece.
 */
export function useJaSeCalculou(perguntar = true, antesDe?: Dia): boolean | null {
  const folhas = useColecaoConferida(
    perguntar ? 'folhas_fechadas' : semColecao,
    ...(antesDe ? [onde('fechadaEm', '<', limitesDoPeriodo({ de: antesDe, ate: antesDe }).de)] : []),
    limitar(1),
  )
  const faturas = useColecaoConferida(
    perguntar ? 'faturas' : semColecao,
    onde('status', 'in', ['Emitida', 'Paga']),
    ...(antesDe ? [onde('dataEmissao', '<', antesDe)] : []),
    limitar(1),
  )
  if (folhas.data.length || faturas.data.length || folhas.erro || faturas.erro) return true
  return folhas.carregando || faturas.carregando ? null : false
}
