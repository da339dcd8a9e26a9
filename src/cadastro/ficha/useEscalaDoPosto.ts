import { onde } from '@nuvem/cliente/banco'
import { hoje } from '@/data/calendario/fuso'
import { type EstadoDaLeitura, estadoDasLeituras, TUDO_LIDO } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { tipoDeDistribuicao } from '@/escalas/jornada/escala'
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
): { sugerida: Partial<FormularioDaLotacao>; leitura: EstadoDaLeitura } {
  const { data, ...leitura } = useCollection(
    posto ? 'escalas' : semColecao,
    onde('postoId', '==', posto?.id ?? ''),
    LOTACOES_ATIVAS,
  )
  if (!posto) return { sugerida: {}, leitura: TUDO_LIDO }
  const { intervaloMin: _, ...jornada } = escolhas
  const { intervaloMin: __, ...sugerida } = jornadaSugerida(posto, jornada, data, hoje())
  // O dia que a pessoa escolheu não depende dos colegas.
  const escolhido = tipoDeDistribuicao(sugerida.tipoJornada) === 'plantao' ? escolhas.diaBase : escolhas.diasFolga
  return { sugerida, leitura: escolhido === undefined ? estadoDasLeituras(leitura) : TUDO_LIDO }
}
