import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'

export interface ResumoDaPresenca {
  bateram: number
  atrasados: number
  chegaramAtrasados: number
  faltando: number
  aguardando: number
  justificados: number
  esperados: number
  /** Dos esperados, aqueles cuja hora já veio: quem entra às 14h não falta às 11h. */
  esperadosAteAgora: number
  folgas: number
  /** De quem é esperado até agora. Passa de 100 quando bate quem tinha o dia abonado. */
  pct: number
}

export type EstadoDoPosto = 'completo' | 'vazio' | 'incompleto' | 'atrasado' | 'aguardando'

type Linha = { status: SituacaoDoDia; horaEntrada?: string }

const AINDA_PODE_CHEGAR: ReadonlySet<SituacaoDoDia> = new Set(['neutro', 'atraso', 'falta'])

export function resumoDaPresenca(linhas: readonly Linha[]): ResumoDaPresenca {
  const contadas = linhas.filter(({ status }) => status !== 'folga' && status !== 'externo')
  const quantas = (vale: (linha: Linha) => unknown) => contadas.filter(vale).length
  const bateram = quantas(({ horaEntrada }) => horaEntrada)
  const justificados = quantas(({ status }) => status === 'atestado' || status === 'abono')
  const esperados = contadas.length - justificados
  const esperadosAteAgora = esperados - quantas(({ status, horaEntrada }) => status === 'neutro' && !horaEntrada)
  return {
    bateram,
    atrasados: quantas(({ status }) => status === 'atraso'),
    chegaramAtrasados: quantas(({ status, horaEntrada }) => status === 'atraso' && horaEntrada),
    faltando: quantas(({ status }) => status === 'falta'),
    aguardando: quantas(({ status, horaEntrada }) => !horaEntrada && AINDA_PODE_CHEGAR.has(status)),
    justificados,
    esperados,
    esperadosAteAgora,
    folgas: linhas.filter(({ status }) => status === 'folga').length,
    pct: esperadosAteAgora ? Math.round((bateram / esperadosAteAgora) * 100) : 100,
  }
}

export function estadoDaPresencaNoPosto({ esperados, bateram, faltando, atrasados }: ResumoDaPresenca): EstadoDoPosto {
  if (!esperados) return 'completo'
  if (faltando) return bateram ? 'incompleto' : 'vazio'
  if (atrasados) return 'atrasado'
  return bateram >= esperados ? 'completo' : 'aguardando'
}

/** Há gente para hoje, e ainda não é hora de ninguém: "0 de 0" e "100%" não diriam nada. */
export const antesDaPrimeiraEntrada = ({ esperados, esperadosAteAgora }: ResumoDaPresenca): boolean =>
  esperados > 0 && !esperadosAteAgora

/** As fatias de um gráfico, sem ninguém em duas. */
export const faixasDaPresenca = ({ bateram, chegaramAtrasados, faltando, aguardando }: ResumoDaPresenca) => ({
  noHorario: Math.max(0, bateram - chegaramAtrasados),
  chegaramAtrasados,
  faltando,
  aguardando: Math.max(0, aguardando - faltando),
})
