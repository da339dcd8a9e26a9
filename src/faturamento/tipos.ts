import type { Dia } from '@/data/calendario/dias'
import type { LinhaPrevista } from '@/escalas/tipos'

/** Um lugar em que o contrato é cumprido. */
export interface EnderecoDoContrato {
  postoId?: string
  postoNome?: string
  apelido?: string
  logradouro?: string
  numero?: string
  complemento?: string
  bairro?: string
  cidade?: string
  uf?: string
  cep?: string
}

/** Coleção `contratos`. */
export interface Contrato {
  id: string
  numero: string
  clienteId: string
  /** A empresa do grupo que o cumpre e fatura. */
  empresaId?: string
  descricao?: string
  status?: 'Ativo' | 'Suspenso' | 'Encerrado'
  valorMensalCentavos?: number
  diaVencimento?: number
  vigenciaInicio?: Dia
  /** Vazio: sem prazo final. */
  vigenciaFim?: Dia | ''
  reajusteIndice?: string
  funcoes?: LinhaPrevista[]
  enderecos?: EnderecoDoContrato[]
}
