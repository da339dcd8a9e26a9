import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'

/** Coleção `prestadores`: quem trabalha por evento, fora do quadro. */
export interface Prestador {
  id: string
  nome: string
  cpf?: string
  funcoes?: string[]
  status?: string
  cnvNumero?: string
  cnvValidade?: Dia
  reciclagemValidade?: Dia
  cnvConferidoEm?: Dia
  cnvConferidoPor?: string
  cnvDeclaracaoUrl?: string
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}
