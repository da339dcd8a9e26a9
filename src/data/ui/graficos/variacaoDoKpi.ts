import { formatarPercentual } from '../../texto/numeros'

export interface Comparacao {
  atual: number
  anterior?: number | null
  /** Com o que se compara: "o mês passado". */
  rotulo: string
  /** Cair é bom, como num custo. */
  invertido?: boolean
}

export interface Variacao {
  texto: string
  tom: 'bom' | 'ruim' | 'neutro'
}

/** Até meio por cento para cima ou para baixo, nada mudou. */
const ESTAVEL = 0.5

export function variacaoDoKpi({ atual, anterior, rotulo, invertido = false }: Comparacao): Variacao | null {
  if (anterior === null || anterior === undefined) return null
  if (anterior === 0) return { texto: `— sem base em ${rotulo}`, tom: 'neutro' }
  const mudanca = ((atual - anterior) / Math.abs(anterior)) * 100
  const sobre = `${formatarPercentual(Math.abs(mudanca), 0)} sobre ${rotulo}`
  if (Math.abs(mudanca) <= ESTAVEL) return { texto: `— ${sobre}`, tom: 'neutro' }
  const subiu = mudanca > 0
  return { texto: `${subiu ? '↑' : '↓'} ${sobre}`, tom: subiu === invertido ? 'ruim' : 'bom' }
}
