/*
 * Supplies the screen with closing, reopening and receipt printing for one month and company.
 * Closing and reopening call the same server function through one useGravacao wrapper, so they
 * share the gravando flag and the wording of errors. Printing stays in the browser and works from
 * the lines it is handed plus the employee records in quadro.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type PedidoDeTexto, pedirTexto } from '@/data/ui/janelas/perguntas'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { ContextoDaFolha } from '../calculo/contexto'
import { aceitandoOTotal } from '../fechamento/fechar/aceitandoOTotal'
import { MINIMO_LETRAS_DO_MOTIVO } from '../fechamento/reabertura'
import { recibosDeAdiantamento } from './recibosDeAdiantamento'
import type { AdiantamentoFechado, LinhaDoAdiantamento, PlanoDoAdiantamento } from './tipos'

const chamar = noServidor<typeof import('./servidor/gravarAdiantamento.funcao')>('gravarAdiantamento')

/**
 * The minimum is the constant the server checks and the maximum equals the length it keeps, so a
 * reason accepted here is not cut later.
 */
const perguntaDaReabertura = (fechado: AdiantamentoFechado, empresa: string | undefined): PedidoDeTexto => ({
  titulo: `Reabrir o adiantamento de ${mesBr(fechado.competencia)}`,
  tom: 'atencao',
  mensagem:
    'O adiantamento deixa de valer como fechado: corrija e feche de novo. Enquanto estiver reaberto, a folha do mês não desconta o que ele pagou.',
  detalhes: [
    ...(empresa ? [{ rotulo: 'Empresa', valor: empresa }] : []),
    { rotulo: 'Pessoas', valor: fechado.linhas.length },
    { rotulo: 'Total pago', valor: formatarCentavos(fechado.totalCentavos) },
    { rotulo: 'Pago em', valor: diaBr(fechado.dataPagamento) },
  ],
  rotulo: 'Motivo da reabertura',
  ajuda: 'Fica gravado no adiantamento, com o seu nome e a hora.',
  minimo: MINIMO_LETRAS_DO_MOTIVO,
  maximo: 500,
  confirmar: 'Reabrir o adiantamento',
})

export function useAcoesDoAdiantamento({ competencia, empresas, quadro }: ContextoDaFolha, empresaId: string) {
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  // A failed-precondition error carries a sentence already meant for the user and is shown as it
  // is. Other errors get the general phrase.
  const { gravar: contando, gravando } = useGravacao({
    frase: erro =>
      classeDoErro(erro) === 'failed-precondition' ? (erro as Error).message : `Não gravou: ${mensagemDeErro(erro)}`,
  })
  const empresa = empresas.find(({ id }) => id === empresaId)

  const fechar = (
    { linhas, totalCentavos }: PlanoDoAdiantamento,
    dataPagamento: Dia,
    escolhidos: readonly string[] | null,
  ) =>
    contando(async () => {
      const pedido = {
        acao: 'fechar',
        competencia,
        empresaId,
        dataPagamento,
        escolhidos: escolhidos && [...escolhidos],
      } as const
      // The total is a parameter of the callback so that the same request can be sent again with a
      // different figure when the server offers one. An empty result ends quietly, with no success
      // message.
      const feito = await aceitandoOTotal(totalCentavos, totalVistoCentavos =>
        chamar({ ...pedido, totalVistoCentavos }),
      )
      if (!feito) return null
      // linhas is the list on the screen. If the accepted total differs from it, the head count
      // may be wrong too, so it is left out: 80_000 shown and 160_000 closed gives a message with
      // the amount alone.
      const pessoas =
        feito.totalCentavos === totalCentavos ? `${quantidadeComNome(linhas.length, 'pessoa', 'pessoas')}, ` : ''
      return `Adiantamento de ${mesBr(competencia)} fechado: ${pessoas}${formatarCentavos(feito.totalCentavos)}, pago em ${diaBr(dataPagamento)}. A folha do mês desconta o que foi pago.`
    })

  async function reabrir(fechado: AdiantamentoFechado) {
    // Asked outside contando, so gravando is not on while the user is still typing. A null answer
    // means giving up, and nothing is sent.
    const motivo = await pedirTexto(perguntaDaReabertura(fechado, empresa?.nome))
    if (motivo === null) return
    await contando(async () => {
      await chamar({ acao: 'reabrir', competencia, empresaId, motivo })
      return 'Adiantamento reaberto — o motivo ficou gravado. Corrija e feche de novo.'
    })
  }

  // Returns whether the receipts opened; a problem is shown as a toast and gives false.
  function imprimirRecibos(linhas: readonly LinhaDoAdiantamento[], dataPagamento: Dia): boolean {
    const doAmbiente = marcaDaIdentidade(identidade)
    const html = recibosDeAdiantamento({
      competencia,
      dataPagamento,
      empresa: empresa?.nome,
      cnpj: empresa?.cnpj,
      marca: { ...doAmbiente, logoDataUrl: empresa?.logoDataUrl || doAmbiente.logoDataUrl },
      linhas: linhas.map(linha => {
        // Someone no longer in quadro still gets a receipt, just without document, job and
        // registration number. For the others these come from the contract as it stood in the
        // month.
        const ficha = quadro.get(linha.funcionarioId)
        const { cpf, cargo, matricula } = ficha ? noContratoDoMes(ficha, competencia) : {}
        return { ...linha, cpf, cargo, matricula }
      }),
    })
    const problema = abrirPapel(html, `os ${linhas.length} recibos de adiantamento`)
    if (problema) notify(problema, 'error')
    return !problema
  }

  return { gravando, fechar, reabrir, imprimirRecibos }
}
