/*
 * Suggests, for a bank debit, the recurring bills it may be paying even though the booked amount
 * differs from what the bank took. The outer function turns the books once into three lists of the
 * same shape (expense, amount, day): open balances, payments entered by hand that still wait for a
 * bank line, and bills yet to be booked. The returned function filters those lists for each line
 * and words a message per match. The amounts are captured up front, so a balance that changes
 * afterwards needs a new lookup.
 */
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { aindaSeLanca, DIAS_ANTES_DE_VENCER, ehValorEstimado } from '../../recorrentes/mesesDaContaFixa'
import { saldoAPagar } from '../../saldoDaDespesa'
import { ehDinheiroDeOutro } from '../linhas/donoDoDocumento'
import { ehCompraNoDebito } from '../linhas/memo'
import { baixasAEspera, podeSerDaConta } from './baixasAEspera'
import type { Livros } from './baixasDaLinha'
import { nomeiaQuemRecebeu } from './dinheiroQueVolta'
import type { Pergunta, Recado } from './jaNosLivros'
import { descricaoDaDespesa, distanciaEmDias, JANELA_DE_DIAS, umaDespesa } from './titulo'

/** Do que o banco levou, quanto o valor lançado pode distar: uma tarifa que sobe, um aluguel reajustado, a luz do verão. */
const MAIS_LONGE_DO_ESTIMADO = { pelaCategoria: 0.25, peloNome: 0.5 }

/** As contas que se repetem, com um valor que o boleto mudou: por pagar, ou já pagas à mão pelo de antes; e as que ainda se vão lançar. */
export function procuradorDeRecorrentes({ despesas, porLancar = [], cadastrados, contaId, contas = [] }: Livros) {
  const recorrentes = despesas.filter(({ contaFixaId }) => contaFixaId)
  // Gives a list of one or none, so that flatMap drops what has no balance left or no due date to
  // measure the days from.
  const emAberto = (despesa: Despesa) => {
    const [centavos, dia] = [saldoAPagar(despesa), vencimentoDaDespesa(despesa)]
    return centavos > 0 && dia ? [{ despesa, centavos, dia }] : []
  }
  const abertas = recorrentes.flatMap(emAberto)
  // An expense can appear here more than once, one entry for each waiting payment, with that
  // payment's own amount and day.
  const pagas = recorrentes
    .flatMap(despesa => baixasAEspera(umaDespesa(despesa)).map(baixa => ({ ...baixa, despesa })))
    .filter(podeSerDaConta(contaId, contas))
    .map(({ despesa, valorCentavos, data }) => ({ despesa, centavos: valorCentavos, dia: data }))
  const previstas = porLancar.flatMap(emAberto)
  type Recorrente = (typeof abertas)[number]

  return (linha: Pergunta, jaOferecidas: readonly { id: string }[]) => {
    const { data, valorCentavos, memo, categoriaId } = linha
    const daLinha = -valorCentavos
    const ehDeOutro = ({ fornecedorNome: nome, fornecedorDocumento: documento }: Despesa) =>
      !!cadastrados && ehDinheiroDeOutro(linha, { nome, documento }, cadastrados)
    const daCategoria = (despesa: Despesa) =>
      !!categoriaId && despesa.categoriaId === categoriaId && !ehCompraNoDebito(memo) && !ehDeOutro(despesa)
    // The gap is divided by what the bank took, not by the booked amount, so it is not symmetric.
    // Booked 100,00 and debited 130,00 gives 30/130, about 0.23, and the category is enough;
    // booked 130,00 and debited 100,00 gives 0.30, and the memo must name the payee. Above 0.5 not
    // even the name helps.
    const serve = ({ despesa, centavos, dia }: Recorrente) => {
      const distancia = Math.abs(centavos - daLinha) / daLinha
      return (
        distancia <= MAIS_LONGE_DO_ESTIMADO.peloNome &&
        distanciaEmDias(dia, data) <= JANELA_DE_DIAS &&
        !jaOferecidas.some(({ id }) => id === despesa.id) &&
        ((distancia <= MAIS_LONGE_DO_ESTIMADO.pelaCategoria && daCategoria(despesa)) ||
          nomeiaQuemRecebeu(memo, despesa))
      )
    }
    /** Já lançada, a do valor exato seria um par da linha. */
    const seriaOPar = ({ despesa, centavos, dia }: Recorrente) =>
      centavos === daLinha &&
      (nomeiaQuemRecebeu(memo, despesa)
        ? distanciaEmDias(dia, data) <= DIAS_ANTES_DE_VENCER
        : distanciaEmDias(dia, data) <= JANELA_DE_DIAS && !ehCompraNoDebito(memo) && !ehDeOutro(despesa))
    // A luz de dois postos diz-se uma vez.
    const podemSer = new Set(
      previstas
        .filter(um => serve(um) || seriaOPar(um))
        .map(({ despesa }) => aindaSeLanca(despesa.descricao ?? '', despesa.competenciaFixa)),
    )
    const recadoDe =
      (antes: string, comoEsta = '') =>
      ({ despesa, centavos }: Recorrente): Recado => {
        const qual = despesa.descricao || descricaoDaDespesa(despesa)
        const quanto = `${formatarCentavos(centavos)}${ehValorEstimado(despesa) ? ' estimados' : ''}`
        const antesDeSePagar = `${qual}, ${comoEsta}${quanto}: se é esta conta, ${antes}corrija o valor dela para ${formatarCentavos(daLinha)} e`
        return { despesaId: despesa.id, texto: `${antesDeSePagar} case a linha.`, antesDeSePagar }
      }
    // The bills still to be booked carry no despesaId: the set keeps only their texts, which is
    // how equal ones merge.
    return {
      porPagar: abertas.filter(serve).map(recadoDe('')),
      jaPagas: pagas.filter(serve).map(recadoDe('use "Desfazer o pagamento", ', 'já paga à mão, ')),
      porLancar: [...podemSer].map(antesDeSePagar => ({
        texto: `${antesDeSePagar} case a linha com ela, em vez de criar uma despesa.`,
        antesDeSePagar,
      })),
    }
  }
}
