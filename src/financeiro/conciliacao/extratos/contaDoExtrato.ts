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

/** As linhas na conta errada se conciliariam duas vezes. Nulo quando o arquivo pode ser da escolhida. */
export function avisoDeOutraConta(
  numero: string | undefined,
  escolhida: ContaFinanceira | undefined,
  contas: readonly ContaFinanceira[],
): string | null {
  if (!numero || !escolhida || contaDoArquivo(numero, [escolhida])) return null
  const dona = contas.find(({ id }) => id === contaDoArquivo(numero, contas))
  if (dona)
    return `Este arquivo parece ser de ${dona.apelido} (conta ${numero}), e não de ${escolhida.apelido}. Confira antes de guardar: na conta errada, o mesmo dinheiro se concilia duas vezes.`
  return escolhida.ofxAcctId
    ? `Os extratos de ${escolhida.apelido} vinham da conta ${escolhida.ofxAcctId}, e este diz ser da conta ${numero}. Confira antes de guardar.`
    : null
}
