/*
 * Decides whether a transfer between two accounts is acceptable and computes the balance each one
 * is left with. The same error list serves the form, field by field, and the final check, which
 * stops at one error. Nothing is written here: the result is either a refusal or two new balances
 * with their warnings.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { porCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type ContaFinanceira, ehCaixa, type SaldoDaConta, saldoConhecido } from './tipos'

export interface Recusado {
  ok: false
  erro: string
  avisos: string[]
}

export const recusado = (erro: string): Recusado => ({ ok: false, erro, avisos: [] })

/**
 * Both accounts are required here, while errosDaTransferencia accepts them missing so that a
 * half-filled form can be checked.
 */
interface Pedido {
  de: ContaFinanceira
  para: ContaFinanceira
  valorCentavos: number
  em: Dia
}

function mover(conta: ContaFinanceira, centavos: number, em: Dia): { saldo: SaldoDaConta; aviso?: string } {
  // The assertion relies on erroDaConta having refused accounts without a finite balance, so mover
  // must run after the validation.
  const antes = conta.saldo!
  const { conhecido: _, ...conhecido } = saldoConhecido(antes)
  const deQuando = `O saldo de ${conta.apelido} é de ${diaBr(antes.em)}`
  // A known balance from a later day already includes this money, and adding it again would count
  // it twice.
  if (conhecido.em > em) return { saldo: antes, aviso: `${deQuando} e já conta este dinheiro: ficou como estava.` }
  const valorCentavos = antes.valorCentavos + centavos
  // A balance includes the movements of its own day. So a known balance from the same day takes
  // the amount too, while an earlier one stays as it was, since the transfer will be added to it
  // from the records.
  const saldo: SaldoDaConta = {
    valorCentavos,
    em: antes.em > em ? antes.em : em,
    origem: ehCaixa(conta) ? 'caixa' : 'digitado',
    conhecido: conhecido.em < em ? conhecido : { ...conhecido, valorCentavos: conhecido.valorCentavos + centavos },
  }
  // Only the side that pays gets this warning, and it takes precedence over the one about an old
  // balance.
  if (centavos < 0 && valorCentavos < 0)
    return { saldo, aviso: `${conta.apelido} fica com saldo negativo: ${formatarCentavos(valorCentavos)}.` }
  if (antes.em >= em) return { saldo }
  return { saldo, aviso: `${deQuando}: o novo só soma o que foi lançado nesta conta desde então. Confira com o banco.` }
}

function erroDaConta({ apelido, ativo, saldo }: ContaFinanceira): string | null {
  // Only an explicit false blocks the account; a missing value counts as active. Below, a balance
  // of zero passes, but a missing one does not.
  if (ativo === false) return `A conta ${apelido} está inativa.`
  return Number.isFinite(saldo?.valorCentavos) ? null : `Informe o saldo de ${apelido} antes de transferir.`
}

const FALTA_A_CONTA = 'Escolha as duas contas.'

/**
 * A falsy text means no error. The amount test is written as a negation so that NaN fails too, and
 * it rounds first: 0.4 cents becomes 0 and is refused. The !!de guard keeps two missing accounts
 * from being reported as the same one.
 */
export const errosDaTransferencia = ({
  de,
  para,
  valorCentavos,
  em,
}: Partial<Pick<Pedido, 'de' | 'para'>> & Omit<Pedido, 'de' | 'para'>) =>
  porCampo([
    { campo: 'deContaId', texto: !de && FALTA_A_CONTA },
    { campo: 'paraContaId', texto: !para && FALTA_A_CONTA },
    { campo: 'paraContaId', texto: !!de && de.id === para?.id && 'Origem e destino não podem ser a mesma conta.' },
    { campo: 'valorCentavos', texto: !(Math.round(valorCentavos) > 0) && 'O valor precisa ser maior que zero.' },
    { campo: 'em', texto: !ehDiaIso(em) && 'Informe o dia da transferência.' },
    { campo: 'deContaId', texto: de ? erroDaConta(de) : null },
    { campo: 'paraContaId', texto: para ? erroDaConta(para) : null },
  ])

export function conferirTransferencia(
  pedido: Pedido,
): Recusado | { ok: true; avisos: string[]; saldoDe: SaldoDaConta; saldoPara: SaldoDaConta } {
  const erro = primeiroErro(errosDaTransferencia(pedido))
  if (erro) return recusado(erro)
  const { de, para, em } = pedido
  // Rounds as the validation did, so the amount moved is the one that was checked.
  const valor = Math.round(pedido.valorCentavos)
  const saida = mover(de, -valor, em)
  const entrada = mover(para, valor, em)
  // Drops the side without a warning and keeps the origin's before the destination's.
  const avisos = [saida, entrada].flatMap(({ aviso }) => aviso ?? [])
  return { ok: true, avisos, saldoDe: saida.saldo, saldoPara: entrada.saldo }
}
