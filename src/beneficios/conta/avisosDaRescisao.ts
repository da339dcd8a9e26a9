/*
 * Finds what each benefit account of a person still has open when the employment ends, and words
 * it for whoever prepares the termination. `saldosDaPessoa` starts from the newest monthly extract
 * and subtracts what later orders settled; its result feeds `avisosDaRescisao`, which drops
 * settled accounts and has the rest phrased. The sign travels unchanged through both steps and
 * picks the wording: above zero the company owes, below zero credit was left on the card.
 */
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { chaveDaConta, partesDaChave, rotuloDaConta } from './chaveDaConta'

/** Coleção `beneficios_extratos`: a página de uma pessoa na apuração de um mês. */
export interface ExtratoDaApuracao {
  id: string
  funcionarioId: string
  competencia: Mes
  empresaId: string
  /** Saldo positivo, a empresa deve; negativo, sobrou no cartão. */
  contas: Record<string, { saldoCentavos: number }>
}

interface SaldoDaConta {
  chave: string
  saldo: number
  apuradoAte: Mes
}

/** O saldo da última apuração, menos o que os pedidos de depois dela já acertaram. */
export function saldosDaPessoa(
  extratos: readonly ExtratoDaApuracao[],
  pedidos: readonly PedidoBeneficio[],
): SaldoDaConta[] {
  // Year-month text sorts in calendar order, so the last item is the newest extract. With no
  // extract there is nothing to measure from and the list is empty.
  const ultimo = extratos.toSorted((a, b) => a.competencia.localeCompare(b.competencia)).at(-1)
  if (!ultimo) return []
  const { competencia: apuradoAte, empresaId, funcionarioId, contas } = ultimo
  // The comparison is strict: an order for the extract's own month is not subtracted. The company
  // also comes from the newest extract, so orders of another one are ignored.
  const depois = pedidos.filter(
    p => p.estado !== 'cancelado' && p.empresaId === empresaId && p.competencia > apuradoAte,
  )
  return Object.keys(contas)
    .sort()
    .map(chave => {
      // Settlements carry the sign of the balance they settle: 50.00 owed less a settlement of
      // 20.00 leaves 30.00, and -50.00 less -20.00 leaves -30.00.
      const acertado = depois
        .flatMap(pedido => (chaveDaConta(pedido) === chave ? (pedido.acertos ?? []) : []))
        .reduce((soma, acerto) => soma + (acerto.funcionarioId === funcionarioId ? acerto.centavos : 0), 0)
      return { chave, apuradoAte, saldo: contas[chave]!.saldoCentavos - acertado }
    })
}

function textoDoSaldo({ chave, saldo, apuradoAte }: SaldoDaConta): string {
  const [conta, valor] = [rotuloDaConta(chave), formatarCentavos(Math.abs(saldo))]
  if (saldo > 0)
    return `${conta}: ${valor} devidos e NÃO creditados (trabalho além do comprado, apurado até ${mesBr(apuradoAte)}) — pagar na rescisão.`
  return partesDaChave(chave).beneficio === 'VT'
    ? `${conta}: sobrou ${valor} no cartão (comprado além do trabalhado). Devolver ou descontar na rescisão é a pergunta P-10 para o advogado — o sistema não desconta.`
    : `${conta}: sobrou ${valor} no cartão — o saldo do cartão de alimentação é do trabalhador (Decreto 10.854, art. 174, III); nada a descontar.`
}

export const avisosDaRescisao = (saldos: readonly SaldoDaConta[]) =>
  saldos.flatMap(conta =>
    conta.saldo ? { chave: conta.chave, centavos: conta.saldo, texto: textoDoSaldo(conta) } : [],
  )
