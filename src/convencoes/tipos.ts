import type { Dia } from '@/data/calendario/dias'
import type { FeriadoNo12x36 } from './instrumentos'

/** Uma função na tabela de pisos de uma convenção. */
export interface FuncaoDaTabela {
  nome: string
  /** O piso. */
  centavos: number
  /** O que a convenção escreve depois do valor: "+ 30% de periculosidade". */
  complemento?: string
}

/** Coleção da plataforma `convencoes`: um texto de uma convenção, com a vigência dele. A equipe da plataforma a mantém. */
export interface ConvencaoDaBiblioteca {
  id: string
  nome: string
  uf?: string
  municipios?: string[]
  categoria?: string
  tipo?: 'cct' | 'act' | 'sentencaNormativa'
  empresaCnpj?: string | null
  sindicatoLaboral?: string
  sindicatoPatronalCnpj?: string
  registroMediador?: string
  situacaoRegistro?: 'registrada' | 'assinada'
  fonteUrl?: string
  vigenteDe: Dia
  vigenteAte?: Dia | null
  dataBaseMes?: string
  pisoValeAte?: Dia | null
  economicoPendente?: boolean
  pisos?: { funcao: string; centavos: number; aPartirDe?: Dia }[]
  tabelaDeFuncoes?: FuncaoDaTabela[]
  reajustePct?: number | null
  alimentacao?: { centavosPorDia: number; descontoPct: number; clausula: string } | null
  noturno?: { percentual: number; regraDaHora: string; inicio: string; fim: string; clausula: string } | null
  escala12x36?: { divisorHora?: number | null; feriado?: FeriadoNo12x36 | null } | null
  observacoes?: string[]
  atualizadoEm?: string
  arquivoUrl?: string
  arquivoNome?: string
  arquivoEm?: string
}
