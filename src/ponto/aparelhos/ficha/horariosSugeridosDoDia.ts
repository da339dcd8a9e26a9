import { intervaloPadraoDaJornada } from '@/escalas/jornada/intervaloDaJornada'
import type { HorariosDoDia } from '../../frequencia/batidasDoHorario'

interface JornadaDaLotacao {
  horaEntrada?: string | null
  horaSaida?: string | null
  intervaloMin?: number | null
}

const UM_DIA = 1440
const PASSO_DO_ALMOCO = 5

function emMinutos(hora: string | null | undefined): number | null {
  const partes = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(hora ?? '')
  return partes ? Number(partes[1]) * 60 + Number(partes[2]) : null
}

/** O almoço de quem vira a noite cai no dia seguinte: meia-noite e meia é "00:30". */
function emHora(minutos: number): string {
  const doDia = minutos % UM_DIA
  return `${String(Math.floor(doDia / 60)).padStart(2, '0')}:${String(doDia % 60).padStart(2, '0')}`
}

/** As quatro batidas que a lotação faz esperar, com o almoço no meio da jornada; nulo sem entrada e saída. */
export function horariosSugeridosDoDia({
  horaEntrada,
  horaSaida,
  intervaloMin,
}: JornadaDaLotacao): HorariosDoDia | null {
  const inicio = emMinutos(horaEntrada)
  const saida = emMinutos(horaSaida)
  if (inicio === null || saida === null) return null
  const jornada = (saida > inicio ? saida : saida + UM_DIA) - inicio
  const declarado = typeof intervaloMin === 'number' && intervaloMin >= 0
  const intervalo = declarado ? intervaloMin : intervaloPadraoDaJornada(jornada)
  const semAlmoco = { entrada: emHora(inicio), saidaAlmoco: '', retornoAlmoco: '', saida: emHora(saida) }
  if (intervalo === 0 || intervalo >= jornada) return semAlmoco
  const almoco = Math.round((inicio + (jornada - intervalo) / 2) / PASSO_DO_ALMOCO) * PASSO_DO_ALMOCO
  return { ...semAlmoco, saidaAlmoco: emHora(almoco), retornoAlmoco: emHora(almoco + intervalo) }
}
