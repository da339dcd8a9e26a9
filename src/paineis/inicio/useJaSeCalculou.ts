import { limitar, onde } from '@nuvem/cliente/banco'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'

/**
 * Se já se fechou aqui uma folha ou se emitiu uma fatura; nulo enquanto se lê. A leitura que falha responde que sim: a quem já
 * trabalha não se diz que comece.
 */
export function useJaSeCalculou(perguntar = true): boolean | null {
  const folhas = useColecaoConferida(perguntar ? 'folhas_fechadas' : semColecao, limitar(1))
  const faturas = useColecaoConferida(
    perguntar ? 'faturas' : semColecao,
    onde('status', 'in', ['Emitida', 'Paga']),
    limitar(1),
  )
  if (folhas.data.length || faturas.data.length || folhas.erro || faturas.erro) return true
  return folhas.carregando || faturas.carregando ? null : false
}
