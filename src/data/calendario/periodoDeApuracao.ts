import { type Dia, diasEntre, type Mes, somarDias, ultimoDiaDoMes } from './dias'
import { diaBr, mesBr } from './textos'

export interface PeriodoDeApuracao {
  tipo: 'futuro' | 'antecipado' | 'encerrado'
  /** Por que ainda não se fecha; vazio no período encerrado. */
  texto: string
  faltam: number
  /** O último dia que já se pode julgar: o de hoje ainda não acabou. */
  apuradoAte: Dia
  periodoAte: Dia
}

export function periodoDeApuracao(competencia: Mes, hoje: Dia): PeriodoDeApuracao {
  const periodoAte = ultimoDiaDoMes(competencia)
  if (hoje > periodoAte) return { tipo: 'encerrado', texto: '', faltam: 0, apuradoAte: periodoAte, periodoAte }
  const emCurso = { faltam: diasEntre(hoje, periodoAte) ?? 0, apuradoAte: somarDias(hoje, -1), periodoAte }
  return hoje < `${competencia}-01`
    ? {
        ...emCurso,
        tipo: 'futuro',
        texto: `A competência ${mesBr(competencia)} ainda não começou: não há o que fechar.`,
      }
    : {
        ...emCurso,
        tipo: 'antecipado',
        texto: `O período de apuração vai até ${diaBr(periodoAte)}. Antes de ele terminar, só o Administrador fecha a folha.`,
      }
}

/** O dia em que se pergunta o que valia no mês: o risco do posto, o cargo. */
export const diaDeReferencia = (competencia: Mes): Dia => `${competencia}-15`
