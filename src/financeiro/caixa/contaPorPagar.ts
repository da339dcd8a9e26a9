import { diaBr } from '@/data/calendario/textos'
import { jaNosLivros } from '../conciliacao/casar/jaNosLivros'
import type { Despesa } from '../despesa'
import type { MovimentoDeCaixa } from './tipos'

type Pagamento = Pick<MovimentoDeCaixa, 'dia' | 'valorCentavos'> & { motivo: string }

/** O que sai da gaveta pode ser uma conta, ou uma diária, que já espera pagamento: lançado de novo, contaria duas vezes. */
export function procuradorDeContaPorPagar(despesas: readonly Despesa[], contaId: string) {
  const perguntar = jaNosLivros({ faturas: [], despesas, contaId })
  return ({ dia, valorCentavos, motivo }: Pagamento): string | null => {
    if (!(valorCentavos > 0)) return null
    const { candidatos } = perguntar({ data: dia, valorCentavos: -valorCentavos, memo: motivo })
    const conta = candidatos.find(({ valorExato }) => valorExato)
    if (!conta) return null
    const { descricao, data, doEvento } = conta
    return doEvento
      ? `Há uma diária deste valor na fila: ${descricao}, da noite de ${diaBr(data)}. Se é ela, o Administrador a dá por paga em "Diárias a pagar", com "Já paguei por fora", por este caixa.`
      : `Há uma conta por pagar deste valor: ${descricao}, vence em ${diaBr(data)}. Se é ela, dê a baixa em Contas a Pagar, por este caixa.`
  }
}
