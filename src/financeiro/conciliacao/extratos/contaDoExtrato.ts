import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { BANCOS, nomeDoBanco } from '@/data/tabelas/bancos'
import { contaProposta } from '../../conectar/conexao'
import type { ContaFinanceira } from '../../contas/tipos'

/** O arquivo pode trazer o código com um zero a mais. */
export const bancoDoExtrato = (doArquivo = '', { banco }: Pick<ContaFinanceira, 'banco'>): string | null =>
  BANCOS[String(Number(doArquivo)).padStart(3, '0')] ?? (nomeDoBanco(banco || doArquivo) || null)

export const agenciaEConta = (agencia?: string | null, conta?: string | null): string =>
  [agencia && `ag. ${agencia}`, conta].filter(Boolean).join(' · ')

export const deAte = ({ de, ate }: { de?: Dia | null; ate?: Dia | null }): string =>
  `${diaBr(de) || '—'} a ${diaBr(ate) || '—'}`

/** A conta de que o arquivo diz ser: a que já recebeu saldo dele, ou a única com aquele número. */
export function contaDoArquivo(numero: string | undefined, contas: readonly ContaFinanceira[]): string {
  if (!numero) return ''
  return contas.find(({ ofxAcctId }) => ofxAcctId === numero)?.id ?? contaProposta({ numero }, contas)
}
