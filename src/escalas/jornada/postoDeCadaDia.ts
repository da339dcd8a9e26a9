import type { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import type { Posto } from '../tipos'
import type { postoPorDia, postosDoDia } from './lotacaoNoPeriodo'

interface OndeSeTrabalha {
  calendarios: Pick<ReturnType<typeof calendariosDosPostos>, 'ondeSeEspera'>
  postos: ReadonlyMap<string, Posto>
  /** O do fim do mês. */
  postoId: string | undefined
  postoNoDia: ReturnType<typeof postoPorDia>
  postosQuePedem: ReturnType<typeof postosDoDia>
}

/**
 * O posto em que se espera a pessoa em cada dia, como no calendário dela; nada, para quem só teve um. Na reserva técnica não há posto que
 * diga a convenção, e vale o do fim do mês. Quem bateu num posto que não a pedia (`bateuEm`) cobria lá.
 */
export function postoDeCadaDia({ calendarios, postos, postoId = '', postoNoDia, postosQuePedem }: OndeSeTrabalha) {
  if (!postoNoDia && !postosQuePedem) return undefined
  return (dia: Dia, bateuEm?: string): Posto | undefined => {
    const cobria = bateuEm && !postosQuePedem?.(dia).includes(bateuEm)
    const esperada = calendarios.ondeSeEspera(postoNoDia ? postoNoDia(dia) : postoId, dia, postosQuePedem)
    return postos.get((cobria ? bateuEm : esperada) ?? '') ?? postos.get(postoId)
  }
}
