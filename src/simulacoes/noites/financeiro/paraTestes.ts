/*
 * Plays the office that pays the crew and bills the client houses in the simulation. Each action
 * rereads the current state through olhar or casa.ler, decides from it, and sends its change
 * through depois, so the triggers have settled before the next read. The pay side turns the queue
 * of daily fees into a remittance file; the billing side issues invoices and carries over
 * corrections found in the notices' text. No state is kept here, since the request keys come from
 * the shared mesa.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { soma } from '@/data/empresa/somaDe'
import { trocasPorConferir } from '@/eventos/alinhar/pixTrocado'
import { agirNaFatura } from '@/eventos/faturas/chamada'
import { eventosFaturaveis, saldoDaFaturaDeEvento } from '@/eventos/faturas/fatura'
import { indexarPresencasPorEvento, numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { TODO_O_PERIODO } from '@/eventos/noite/periodo'
import { arquivosCancelados } from '@/eventos/pagar/arquivosCancelados'
import { gerarRemessaDeDiarias } from '@/eventos/pagar/chamadas'
import { pagamentosDasDiarias, semValor } from '@/eventos/pagar/elegibilidade'
import { filaDasDiarias } from '@/eventos/pagar/filaDasDiarias'
import { acaoDaRemessa } from '@/eventos/remessas/agirNaRemessa'
import type { Evento } from '@/eventos/tipos'
import type { FaturaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import { conferirPagamentosDaRemessa } from '@/financeiro/remessa/pagamentos'
import type { Vida } from '../../paraTestes'
import type { Mesa } from '../mesa/paraTestes'

/** Quem paga a equipe e cobra as casas: faz o que as telas propõem, e só sabe o que está nelas. */
export function abrirFinanceiro({ casa }: Vida, mesa: Mesa, contaQuePaga: string) {
  const { chave, depois, olhar, preencherDiaria, avisosDaFatura } = mesa

  /** O que os cartões das noites já cobradas de uma casa mandam pôr na fatura seguinte, todos juntos. */
  async function acertoDe(clienteId: string): Promise<number> {
    const avisos = await avisosDaFatura()
    const eventos = await casa.ler<Evento>('eventos')
    const deles = eventos.filter(evento => evento.clienteId === clienteId)
    // The first amount in a notice is taken as charged and the second as the right value, both in
    // cents: "R$ 1.000,00" then "R$ 900,00" gives 90000 - 100000 = -10000, a credit to the house.
    // Nights without a notice add 0.
    return soma(
      deles.map(({ id }) => {
        const valores = avisos.get(id)?.matchAll(/R\$\s([\d.]+),(\d\d)/g) ?? []
        const [cobrou = 0, vale = 0] = Array.from(valores, ([, reais, cts]) => Number(reais!.replaceAll('.', '') + cts))
        return vale - cobrou
      }),
    )
  }

  /** Na última remessa que ainda espera o banco. */
  async function noArquivo(acao: 'cancelar' | 'liquidar') {
    const remessas = await casa.ler<RemessaDeEvento>('eventos_remessas')
    // The highest nsa among the files still 'gerada' is the latest one; with none waiting, nothing
    // is sent.
    const ultima = remessas.filter(({ status }) => status === 'gerada').sort((a, b) => b.nsa - a.nsa)[0]
    if (ultima) await depois(acaoDaRemessa({ acao, remessaId: ultima.id }))
  }

  return {
    /** À terça: "Marcar as N prontas", o que a janela manda acertar, e o arquivo. `pagou` diz o extrato do banco, se ela o manda ver. */
    async pagarAEquipe(pagou: (nsa: number) => boolean): Promise<string> {
      // Filling in a fee changes stored data, so after any filling the loop starts again and
      // rebuilds the queue from a fresh read. The code below runs only once no marked fee lacks a
      // value.
      for (;;) {
        const { eventos, presencas, prestadores, remessas } = await olhar()
        const desde = somarDias(hoje(), -30)
        const fila = filaDasDiarias({
          eventos: eventos.filter(({ data }) => data >= desde && data <= hoje()),
          presencasIdx: indexarPresencasPorEvento(presencas),
          fichas: mapaPorId(prestadores),
          remessas: mapaPorId(remessas),
        })
        const marcadas = fila.filter(({ motivo }) => !motivo)
        const porPreencher = marcadas.filter(({ presenca }) => semValor(presenca))
        for (const { presenca } of porPreencher) await preencherDiaria(presenca)
        if (porPreencher.length) continue
        const pagamentos = pagamentosDasDiarias(marcadas)
        // Only the first problem is reported, and it stops the payment before any file is
        // generated.
        const [problema] = conferirPagamentosDaRemessa(pagamentos)
        if (problema) throw new Error(`${problema.nome}: ${problema.motivo}`)
        if (!marcadas.length) return ''
        const cancelados = arquivosCancelados(marcadas.map(({ presenca }) => presenca))
        // A cancelled file may still have been paid. If pagou confirms the number of any such file
        // ("NSA 000012" is asked as 12), no new file is made, so the same people are not paid
        // twice.
        if (cancelados.some(({ texto }) => pagou(Number(/NSA (\d+)/.exec(texto)![1])))) return ''
        // The sort is by text, so the last item is the latest day only while days are written in
        // an order that sorts as text. It closes the period sent as ate.
        const dias = marcadas.map(({ presenca }) => presenca.data).sort()
        const resposta = await depois(
          gerarRemessaDeDiarias({
            ...{ acao: 'gerar', chave: chave(), presencaIds: marcadas.map(({ id }) => id), contaQuePaga },
            ...{ dataPagamento: hoje(), de: desde, ate: dias.at(-1)! },
            arquivosNaoPagos: cancelados.map(({ remessaId }) => remessaId),
            totalVistoCentavos: soma(pagamentos.map(({ valorCentavos }) => valorCentavos)),
            chavesConferidas: marcadas.flatMap(({ prestador }) => trocasPorConferir(prestador)),
          }),
        )
        return 'arquivo' in resposta ? resposta.arquivo.conteudo : ''
      }
    },

    cancelarArquivo: async () => noArquivo('cancelar'),
    liquidarArquivo: async () => noArquivo('liquidar'),
    lerRetorno: (conteudo: string) => depois(acaoDaRemessa({ acao: 'importar', nomeArquivo: 'PIX.RET', conteudo })),

    acertoDe,

    /** Onde a fatura sai sozinha, o acerto põe-se refazendo a última que a casa ainda não pagou. */
    async refazerComAcerto(clienteId: string, empresaId: string) {
      // An adjustment of zero ends here, leaving the invoices as they are.
      if (!(await acertoDe(clienteId))) return
      const { eventos, presencas, faturas } = await olhar()
      const valem = new Map(eventos.map(evento => [evento.id, numerosDoEvento(evento, presencas).receita]))
      // Only an issued invoice with no receipts qualifies, and its subtotal must still equal
      // today's revenue of its nights: nights now worth 50000 and 30000 match a subtotal of 80000.
      // An event not found counts as 0.
      const porPagar = faturas.filter(
        ({ clienteId: deQuem, status, recebimentos, eventoIds, subtotalCentavos }) =>
          deQuem === clienteId &&
          status === 'emitida' &&
          !recebimentos &&
          subtotalCentavos === soma(eventoIds.map(id => valem.get(id) ?? 0)),
      )
      const ultima = porPagar.sort((a, b) => b.numero.localeCompare(a.numero))[0]
      if (!ultima) return
      // Cancelling comes first because cobrar reads the invoices again and leaves out nights
      // flagged jaFaturado.
      await depois(agirNaFatura({ acao: 'cancelar', faturaId: ultima.id }))
      // The call goes through this, so refazerComAcerto must be called on the returned object and
      // not pulled out of it.
      await this.cobrar(clienteId, empresaId)
    },

    /** "Emitir fatura": as noites que a janela traz marcadas, e o acerto que o cartão de uma já cobrada manda pôr. */
    async cobrar(clienteId: string, empresaId: string) {
      const { eventos, presencas, faturas } = await olhar()
      const noites = eventosFaturaveis(eventos, presencas, faturas, clienteId, TODO_O_PERIODO)
      const porCobrar = noites.filter(({ jaFaturado }) => !jaFaturado)
      // An adjustment alone does not produce an invoice; it waits until there is a new night to
      // bill.
      if (!porCobrar.length) return
      const acerto = await acertoDe(clienteId)
      // The signed adjustment is split into two non-negative fields: -3000 becomes a discount of
      // 3000 and a surcharge of 0, and nights worth 100000 give a seen total of 97000.
      await depois(
        agirNaFatura({
          ...{ acao: 'emitir', chave: chave(), clienteId, empresaId, diasDeVencimento: 10, observacao: '' },
          ...{ descontoCentavos: Math.max(0, -acerto), acrescimoCentavos: Math.max(0, acerto) },
          eventoIds: porCobrar.map(({ evento }) => evento.id),
          totalVistoCentavos: soma(porCobrar.map(({ valorCentavos }) => valorCentavos)) + acerto,
        }),
      )
    },

    async receber(
      fatura: FaturaDeEvento,
      valorCentavos: number,
      contaBancariaId: string,
      { restoVenceEm, descontoCentavos }: { restoVenceEm?: Dia; descontoCentavos?: number } = {},
    ) {
      // What was already received is the total less the open balance, as on the invoice passed in:
      // 100000 with 40000 open gives 60000.
      const recebidoVistoCentavos = fatura.totalCentavos - saldoDaFaturaDeEvento(fatura)
      await depois(
        agirNaFatura({
          ...{ acao: 'receber', chave: chave(), faturaId: fatura.id, em: hoje(), valorCentavos, contaBancariaId },
          ...(restoVenceEm && { restoVenceEm }),
          ...(descontoCentavos && { descontoCentavos }),
          recebidoVistoCentavos,
        }),
      )
    },
  }
}
