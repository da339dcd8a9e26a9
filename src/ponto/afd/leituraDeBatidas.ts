import { soDigitos } from '@/data/texto/basico'
import type { TipoDeBatida } from '../tipos'

export interface ChaveDaPessoa {
  tipo: 'cpf' | 'pis' | 'matricula'
  valor: string
}

export interface BatidaLida {
  /** Do arquivo, a partir de 1, contando as em branco. */
  linha: number
  chaves: ChaveDaPessoa[]
  ms: number
  /** Só num AFD: duas linhas com o mesmo número são a mesma batida. */
  nsr?: number
  /** Só numa planilha, quando a mesma linha deu mais de uma batida. */
  grupo?: string
  /** O que a batida é, quando não há dúvida: numa planilha, pelo lugar na linha. */
  lugar?: TipoDeBatida
  /** Só numa planilha: o da linha. */
  nome?: string
}

export interface LinhaRecusada {
  linha: number
  motivo: string
  trecho: string
}

/** O que se tira de um arquivo de outro relógio, antes de saber de quem é cada batida. */
export interface LeituraDeBatidas {
  origem: 'afd' | 'planilha'
  batidas: BatidaLida[]
  recusadas: LinhaRecusada[]
  /** O nome que o arquivo dá a cada CPF, PIS ou matrícula. */
  nomes: Map<string, string>
  ignoradas: number
  empregador?: string
  leiaute?: '1510' | '671' | 'misto'
}

/** Os onze algarismos, venham com zeros a mais (relógios) ou a menos (planilhas); nulo quando não é um número desses. */
export function normalizarCpfOuPis(texto: unknown): string | null {
  if (/[^\d\s./-]/.test(String(texto ?? ''))) return null
  const algarismos = soDigitos(texto).replace(/^0+/, '')
  return algarismos && algarismos.length <= 11 ? algarismos.padStart(11, '0') : null
}
