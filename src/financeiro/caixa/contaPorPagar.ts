import { diaBr } from '@/data/calendario/textos'
import { faturaPrevista } from '@/data/empresa/faturas'
import type { Fatura } from '@/faturamento/tipos'
import type { Livros } from '../conciliacao/casar/baixasDaLinha'
import { procuradorDaDivida } from '../conciliacao/casar/dividaDeQuemPagou'
import { jaNosLivros } from '../conciliacao/casar/jaNosLivros'
import type { MovimentoDeCaixa } from './tipos'

type Pagamento = Pick<MovimentoDeCaixa, 'dia' | 'valorCentavos' | 'categoriaId'> & { motivo: string }

const DE_A_BAIXA = 'dê a baixa em Contas a Pagar, por este caixa.'

/**
 * O que sai da gaveta pode ser uma conta, ou uma diária, que já espera pagamento, ou a que se repete e ainda se vai lançar: lançado de
 * novo, contaria duas vezes.
 */
export function procuradorDeContaPorPagar(livros: Pick<Livros, 'despesas' | 'porLancar' | 'contaId'>) {
  const perguntar = jaNosLivros({ faturas: [], ...livros })
  return ({ dia, valorCentavos, motivo, categoriaId }: Pagamento): string | null => {
    if (!(valorCentavos > 0)) return null
    const saida = { data: dia, valorCentavos: -valorCentavos, memo: motivo, categoriaId }
    const conta = perguntar(saida).candidatos.find(({ valorExato }) => valorExato)
    if (!conta) {
      // As de valor parecido não se oferecem aqui: a que se repete também se diz por uma diferença de centavos.
      const { recados } = perguntar(saida, { candidatos: [] })
      const talvez = recados.find(({ antesDeSePagar }) => antesDeSePagar)
      return talvez ? `${talvez.antesDeSePagar} ${DE_A_BAIXA}` : null
    }
    const { descricao, data, doEvento } = conta
    return doEvento
      ? `Há uma diária deste valor na fila: ${descricao}, da noite de ${diaBr(data)}. Se é ela, o Administrador a dá por paga em "Diárias a pagar", com "Já paguei por fora", por este caixa.`
      : `Há uma conta por pagar deste valor: ${descricao}, vence em ${diaBr(data)}. Se é ela, ${DE_A_BAIXA}`
  }
}

/** O que entra na gaveta pode ser uma fatura: lançado só aqui, continuava a cobrar-se a quem já a pagou. */
export function procuradorDeFaturaPorReceber(faturas: readonly Fatura[]) {
  const quemDeve = procuradorDaDivida({ faturas: faturas.filter(um => !faturaPrevista(um)) })
  return ({ dia, valorCentavos, motivo }: Omit<Pagamento, 'categoriaId'>): string | null => {
    const { candidatos } = quemDeve({ data: dia, valorCentavos, memo: motivo })
    const fatura = candidatos.find(({ valorExato }) => valorExato)
    if (!fatura) return null
    const onde = fatura.doEvento ? 'no Financeiro dos Eventos' : 'no Faturamento'
    return `Há uma fatura por receber deste valor: ${fatura.descricao}, vence em ${diaBr(fatura.data)}. Se é ela, dê a baixa ${onde}, por este caixa.`
  }
}
