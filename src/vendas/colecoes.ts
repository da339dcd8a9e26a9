import type { Oportunidade } from './leads'
import type { PlanilhaDeCusto } from './planilhas/tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    oportunidades: Oportunidade
    planilhas_custo: PlanilhaDeCusto
  }
}
