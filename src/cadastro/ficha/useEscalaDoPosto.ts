import { onde } from '@nuvem/cliente/banco'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { jornadaSugerida } from '@/escalas/lotar/novaLotacao'
import type { Posto } from '@/escalas/tipos'
import { LOTACOES_ATIVAS } from '../lista/useRegistrosDaLista'
import type { FormularioDaLotacao } from './tipos'

/**
 * A escala de quem entra agora num posto, como em "Nova escala". Sem a hora e sem o dia do plantão, o ponto cobraria falta
 * em cada folga.
 */
export function useEscalaDoPosto(
  posto: Posto | undefined,
  escolhas: Partial<FormularioDaLotacao>,
): Partial<FormularioDaLotacao> {
  const { data } = useCollection(
    posto ? 'escalas' : semColecao,
    onde('postoId', '==', posto?.id ?? ''),
    LOTACOES_ATIVAS,
  )
  if (!posto) return {}
  const { intervaloMin: _, ...jornada } = escolhas
  const { intervaloMin: __, ...sugerida } = jornadaSugerida(posto, jornada, data, hoje())
  return sugerida
}
