import { noIntervalo } from '../../texto/numeros'

export type TomDoGrafico = 'bom' | 'atencao' | 'ruim' | 'neutro'

export const CORES_DOS_GRAFICOS = {
  bom: '#10b981',
  atencao: '#f59e0b',
  ruim: '#ef4444',
  neutro: '#64748b',
  serie: ['#6366f1', '#06b6d4', '#a855f7', '#f59e0b', '#64748b'],
}

/** O mesmo cartão aparece no painel claro, numa superfície escura e na TV. */
export interface EstiloDoGrafico {
  escuro?: boolean
  cores?: Partial<Record<TomDoGrafico, string>> & { serie?: readonly string[] }
  corDoTexto?: string
  /** Só a TV tem. */
  tema?: Record<'texto' | 'texto2' | 'texto3' | 'trilho' | 'destaque' | 'cartao', string>
  corDaMarca?: string
}

export function tomDoPercentual(pct: number): TomDoGrafico {
  if (!Number.isFinite(pct)) return 'neutro'
  if (pct >= 90) return 'bom'
  return pct >= 60 ? 'atencao' : 'ruim'
}

export const ehAlerta = (tom: TomDoGrafico): boolean => tom === 'ruim' || tom === 'atencao'

export const corDoTom = (tom: TomDoGrafico, estilo: EstiloDoGrafico): string =>
  estilo.cores?.[tom] ?? CORES_DOS_GRAFICOS[tom]

export const corPrincipal = ({ tema, corDoTexto, escuro }: EstiloDoGrafico): string =>
  tema?.texto ?? corDoTexto ?? (escuro ? '#f1f5f9' : '#0f172a')

export const corDeApoio = ({ tema, escuro }: EstiloDoGrafico): string =>
  tema?.texto2 ?? (escuro ? '#94a3b8' : '#64748b')

export const corDoTrilho = ({ tema, escuro }: EstiloDoGrafico): string =>
  tema?.trilho ?? (escuro ? 'rgba(255,255,255,0.10)' : '#e2e8f0')

/** Um valor para cada superfície: cada uma se lê de uma distância. */
export const pelaSuperficie = <T>({ tema, escuro }: EstiloDoGrafico, valores: { tv: T; escura: T; clara: T }): T => {
  if (tema) return valores.tv
  return escuro ? valores.escura : valores.clara
}

const MENOR_LADO = 64

interface EspacoDoDesenho {
  maior: number
  /** O que o cartão tem em volta do desenho, de cima a baixo. */
  reserva: number
  alturaDaCelula: number
  largura: number
}

export function ladoQueCabe({ maior, reserva, alturaDaCelula, largura }: EspacoDoDesenho): number {
  const naAltura = alturaDaCelula > 0 ? Math.floor(alturaDaCelula - reserva) : maior
  const naLargura = largura > 0 ? Math.floor(largura) : maior
  return noIntervalo(Math.min(naAltura, naLargura), MENOR_LADO, maior)
}
