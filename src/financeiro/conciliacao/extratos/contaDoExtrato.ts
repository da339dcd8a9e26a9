import { getBanks } from '@brazilian-utils/brazilian-utils/get-banks'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { contaProposta } from '../../conectar/conexao'
import type { ContaFinanceira } from '../../contas/tipos'

const NOMES = new Map(getBanks().map(({ code, name }) => [Number(code), name]))

/** O código pode vir com zeros a mais; o que não é código já é o nome. */
export const nomeDoBanco = (doArquivo: string | undefined, { banco }: Pick<ContaFinanceira, 'banco'>): string | null =>
  NOMES.get(Number(doArquivo)) || (banco && NOMES.get(Number.parseInt(banco, 10))) || banco || doArquivo || null

export const agenciaEConta = (agencia?: string | null, conta?: string | null): string =>
  [agencia && `ag. ${agencia}`, conta].filter(Boolean).join(' · ')

export const deAte = ({ de, ate }: { de?: Dia | null; ate?: Dia | null }): string =>
  `${diaBr(de) || '—'} a ${diaBr(ate) || '—'}`

/** A conta de que o arquivo diz ser: a que já recebeu saldo dele, ou a única com aquele número. */
export function contaDoArquivo(numero: string | undefined, contas: readonly ContaFinanceira[]): string {
  if (!numero) return ''
  return contas.find(({ ofxAcctId }) => ofxAcctId === numero)?.id ?? contaProposta({ numero }, contas)
}
