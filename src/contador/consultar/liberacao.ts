import { paraMs } from '@/data/calendario/fuso'
import type { LiberacaoDeSalario } from '../tipos'

export const DIAS_DA_LIBERACAO = 90
export const MAXIMO_DO_MOTIVO = 500

export const liberacaoVale = (liberacao: LiberacaoDeSalario | undefined, ms: number): liberacao is LiberacaoDeSalario =>
  liberacao?.liberado === true && (!liberacao.validaAte || (paraMs(liberacao.validaAte) ?? 0) > ms)
