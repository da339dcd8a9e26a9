import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { deixaVazio } from './lugaresDeAgora'

export interface ResumoDaPresenca {
  bateram: number
  atrasados: number
  chegaramAtrasados: number
  faltando: number
  /** Já deviam ter chegado, e nada no posto podia dizer se chegaram. */
  semComoConfirmar: number
  aguardando: number
  justificados: number
  /** De hoje, e da noite de ontem enquanto ela corre. */
  esperados: number
  /** Dos esperados, aqueles cuja hora já veio: quem entra às 14h não falta às 11h. */
  esperadosAteAgora: number
  folgas: number
  /** De quem é esperado até agora. Passa de 100 quando bate quem tinha o dia abonado. */
  pct: number
}

export type EstadoDoPosto = 'completo' | 'vazio' | 'incompleto' | 'atrasado' | 'aguardando'

type Linha = Parameters<typeof deixaVazio>[0]

const AINDA_PODE_CHEGAR: ReadonlySet<SituacaoDoDia> = new Set(['neutro', 'atraso', 'falta'])

export function resumoDaPresenca(linhas: readonly Linha[]): ResumoDaPresenca {
  // Quem hoje folga pode estar no posto desde ontem.
  const folga = ({ status, lugar }: Linha) => status === 'folga' && !lugar?.deOntem
  const contadas = linhas.filter(linha => !folga(linha) && linha.status !== 'externo' && linha.lugar?.postoId !== null)
  const quantas = (vale: (linha: Linha) => unknown) => contadas.filter(vale).length
  const bateram = quantas(({ horaEntrada, lugar }) => lugar?.ocupado ?? horaEntrada)
  const justificados = quantas(({ status }) => status === 'atestado' || status === 'abono')
  const esperados = contadas.length - justificados
  const porVir = ({ horaEntrada, lugar }: Linha) => !horaEntrada && !lugar?.ocupado
  const porChegar = (linha: Linha) =>
    linha.status === 'neutro' && porVir(linha) && !linha.lugar?.porSaber && !deixaVazio(linha)
  const esperadosAteAgora = esperados - quantas(porChegar)
  return {
    bateram,
    atrasados: quantas(({ status }) => status === 'atraso'),
    chegaramAtrasados: quantas(({ status, horaEntrada }) => status === 'atraso' && horaEntrada),
    // Quem bateu noutro posto apareceu, e faz falta no seu.
    faltando: quantas(linha => linha.status === 'falta' || (linha.horaEntrada && linha.lugar?.ocupado === false)),
    semComoConfirmar: quantas(({ lugar }) => lugar?.porSaber),
    aguardando: quantas(linha => porVir(linha) && AINDA_PODE_CHEGAR.has(linha.status)),
    justificados,
    esperados,
    esperadosAteAgora,
    folgas: linhas.filter(folga).length,
    pct: esperadosAteAgora ? Math.round((bateram / esperadosAteAgora) * 100) : 100,
  }
}

export function estadoDaPresencaNoPosto({ esperados, bateram, faltando, atrasados }: ResumoDaPresenca): EstadoDoPosto {
  if (!esperados && !faltando) return 'completo'
  if (faltando) return bateram ? 'incompleto' : 'vazio'
  if (atrasados) return 'atrasado'
  return bateram >= esperados ? 'completo' : 'aguardando'
}

/** Há gente para hoje, e ainda não é hora de ninguém: "0 de 0" e "100%" não diriam nada. */
export const antesDaPrimeiraEntrada = ({ esperados, esperadosAteAgora }: ResumoDaPresenca): boolean =>
  esperados > 0 && !esperadosAteAgora

/** O lugar está vazio, ou ninguém sabe se está, e não se espera mais por quem lá devia estar. */
export const pedeCobertura = (linha: Linha): boolean =>
  linha.lugar?.ocupado === null || (deixaVazio(linha) && resumoDaPresenca([linha]).faltando > 0)

/**
 * As fatias de um gráfico, sem ninguém em duas. Quem não há como confirmar está entre os que se aguardam: o gráfico só mostra quatro
 * inteiras, e uma quinta esconderia quem falta.
 */
export const faixasDaPresenca = ({ bateram, chegaramAtrasados, faltando, aguardando }: ResumoDaPresenca) => ({
  noHorario: Math.max(0, bateram - chegaramAtrasados),
  chegaramAtrasados,
  faltando,
  aguardando: Math.max(0, aguardando - faltando),
})
