import { somarDias } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import type { DiaDaEscala } from '../../escala/rotuloDoDia'

/** O dia de trabalho que está correndo, também o que começou ontem à noite. */
export const turnoDeAgora = (dias: readonly DiaDaEscala[], agora: number): DiaDaEscala | undefined =>
  dias.find(({ dia, tipo, entrada, saida, viraODia }) => {
    if (tipo !== 'trabalha' || !entrada || !saida) return false
    const inicio = paraMs(`${dia}T${entrada}`)
    const fim = paraMs(`${viraODia ? somarDias(dia, 1) : dia}T${saida}`)
    return inicio !== null && fim !== null && inicio <= agora && agora < fim
  })
