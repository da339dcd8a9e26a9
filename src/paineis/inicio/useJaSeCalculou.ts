import { limitar, onde } from '@nuvem/cliente/banco'
import type { Mes } from '@/data/calendario/dias'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'

/**
 * Se já se fechou aqui uma folha ou se emitiu uma fatura, ou uma de antes do mês dado; nulo enquanto se lê. A leitura que falha
 * responde que sim: a quem já trabalha não se diz que comece.
 */
export function useJaSeCalculou(perguntar = true, antesDe?: Mes): boolean | null {
  const dosMeses = antesDe ? [onde('competencia', '<', antesDe)] : []
  const folhas = useColecaoConferida(perguntar ? 'folhas_fechadas' : semColecao, ...dosMeses, limitar(1))
  const faturas = useColecaoConferida(
    perguntar ? 'faturas' : semColecao,
    onde('status', 'in', ['Emitida', 'Paga']),
    ...dosMeses,
    limitar(1),
  )
  if (folhas.data.length || faturas.data.length || folhas.erro || faturas.erro) return true
  return folhas.carregando || faturas.carregando ? null : false
}
