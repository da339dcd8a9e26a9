/*
 * Reads a person's holidays and builds the actions offered on each period. `calcular` produces the
 * values; printing a receipt before payment stores them as a preview, and `marcarPaga` later
 * compares that preview with a fresh calculation before freezing one of the two in the record.
 * Papers to be printed pass through `mostrar`, which prefers the copy the person has already
 * answered on the portal. After a payment is recorded or its day corrected, the receipt is
 * published there, and a failure in publishing does not undo what was recorded.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { descontosDosMesesSemSalario } from '@/beneficios/perfis/descontosDoMes'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { datasDasFerias, prazoLegalDePagamentoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { publicarNoPortal } from '@/comunicacao/publicados/publicarNoPortal'
import {
  type CopiaRespondida,
  oRespondidoOuODeAgora,
  papelRespondido,
  useDocumentosRespondidos,
} from '@/comunicacao/publicados/useCopiasRespondidas'
import { useImpressaoDepoisDeLer } from '@/comunicacao/publicados/useImpressaoDepoisDeLer'
import { fonteDaBase } from '@/data/base/fonte'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { useToast } from '@/data/ui/avisos/toasts'
import { type PedidoDeConfirmacao, pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { type ValoresCongeladosDasFerias, valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { Ferias } from '../../tipos'
import { calcularPeriodoDeFerias, dadosDoRecibo, INCOMPLETO } from '../calcularPeriodoDeFerias'
import { cancelarFerias } from '../cancelarFerias'
import { feriadosDeQuemSai } from '../feriadosDeQuemSai'
import type { TrabalhoDoAquisitivo } from '../mediaDasFerias'
import { papelAvisoDeFerias } from '../papelAvisoDeFerias'
import { papelDoReciboDeFerias } from '../papelDoRecibo'
import { pedirODiaDoPagamento } from './pedirODiaDoPagamento'

/**
 * Without a person the hook still runs, as React requires, but is pointed at no collection.
 */
export function useFeriasDaPessoa(funcionarioId: string | null) {
  const { data, carregando, erro } = useCollection(
    funcionarioId ? 'ferias' : semColecao,
    onde('funcionarioId', '==', funcionarioId ?? ''),
  )
  // Latest start first. The copy is needed because `sort` changes the array it is called on, and
  // this one belongs to the reading.
  return { registros: [...data].sort((a, b) => b.inicio.localeCompare(a.inicio)), carregando, erro }
}

/**
 * The keys are the types stored with the published document and used to find its answered copy;
 * `titulo` names it on the portal and `oQue` completes the messages.
 */
const PAPEIS_NO_PORTAL = {
  aviso_ferias: { titulo: 'Aviso de férias', oQue: 'o aviso' },
  recibo_ferias: { titulo: 'Recibo de férias', oQue: 'o recibo' },
} as const

/**
 * Here the second button is an answer and not a way out: it goes on with today's value. Giving up
 * is possible in the question about the day, which comes next.
 */
const perguntaDaPrevia = (
  previa: ValoresCongeladosDasFerias,
  recalculados: ValoresCongeladosDasFerias,
): PedidoDeConfirmacao => ({
  titulo: 'Qual valor foi pago?',
  mensagem:
    'A conta mudou depois que a prévia do recibo foi impressa. Se foi pago o valor da prévia, a diferença sai na folha.',
  detalhes: [
    { rotulo: `Prévia de ${diaBr(previa.calculadoEm)}`, valor: formatarCentavos(previa.liquidoCentavos) },
    { rotulo: 'Valor de hoje', valor: formatarCentavos(recalculados.liquidoCentavos) },
  ],
  confirmar: 'O valor da prévia',
  cancelar: 'O valor de hoje',
})

/**
 * The undoing runs on the server, which gets only the period's id and the reason. The `typeof
 * import` is there for the types and brings no server code into the page.
 */
const desfazerPagamentoDasFerias =
  noServidor<typeof import('../servidor/desfazerPagamentoDasFerias.funcao')>('desfazerPagamentoDasFerias')

export interface AcoesDasFerias {
  marcarPaga: (ferias: Ferias, trabalho: TrabalhoDoAquisitivo) => Promise<void>
  corrigirODia: (ferias: Ferias) => Promise<void>
  desfazerPagamento: (ferias: Ferias) => Promise<void>
  /**
   * Paid periods can be printed without `trabalho`; without it no preview is stored.
   */
  imprimirRecibo: (ferias: Ferias, trabalho?: TrabalhoDoAquisitivo) => void
  imprimirAviso: (ferias: Ferias) => void
  /** Os papéis destas férias que a pessoa respondeu no portal. */
  respondidos: (ferias: Ferias) => CopiaRespondida[]
  papelRespondido: (ferias: Ferias, copia: CopiaRespondida) => Promise<string>
  /** Nula quando a pessoa não usa o portal. */
  publicarAviso: ((ferias: Ferias) => Promise<void>) | null
  registrarCiencia: (ferias: Ferias, dia: string) => Promise<void>
  cancelar: (ferias: Ferias) => Promise<void>
}

/** O que se faz com cada período das férias de quem está na ficha aberta. */
export function useAcoesDasFerias(
  { parametros, empresas, postos, lotacoes, pode }: FichaAberta,
  ficha: Funcionario,
): AcoesDasFerias {
  const notify = useToast()
  const { user } = useAuth()
  const identidade = useIdentidadeVisual()
  const abrirPapelLido = useImpressaoDepoisDeLer()
  const respondidos = useDocumentosRespondidos(ficha.id)
  const { data: noPortal } = useDoc<{ id: string; ativo?: boolean }>('portal_pessoas', ficha.id)
  /** Quem as dá é a empresa do mês em que começam. */
  function empregadorDe({ inicio }: Ferias) {
    const empresaId = empresaNoMes(ficha, inicio.slice(0, 7)) ?? ''
    const empresa = empresas.find(({ id }) => id === empresaId) ?? null
    const marca: MarcaDoPapel = {
      empresa: empresa?.nome || identidade.nomeExibicao,
      cor: identidade.corPrimaria,
      logoDataUrl: empresa?.logoDataUrl || identidade.logoDataUrl,
    }
    return { empresaId, empresa, marca }
  }
  // Passes a function and not the finished paper, because the choice between `html` and the
  // answered copy can only be made after the answers have been read. Printing right after opening
  // the file thus still finds them.
  const mostrar = (ferias: Ferias, tipo: keyof typeof PAPEIS_NO_PORTAL, html: string) => {
    const { logoDataUrl } = empregadorDe(ferias).marca
    // The start date is what links a paper to its period, the same value that `publicar` sends as
    // `referencia`.
    const destes = (copia: CopiaRespondida) => copia.tipo === tipo && copia.referencia === ferias.inicio
    void abrirPapelLido(
      async () => oRespondidoOuODeAgora(html, (await respondidos.lidos()).filter(destes), logoDataUrl),
      PAPEIS_NO_PORTAL[tipo].oQue,
    )
  }
  // Uses the calendar at the start of the holidays and the contract of that month, so the notice
  // shows the role held then and not the current one.
  const avisoEmPapel = (ferias: Ferias) => {
    const { inicio, diasGozados } = ferias
    const fim = ferias.fim || datasDasFerias(inicio, diasGozados).fimISO
    const feriados = feriadosDeQuemSai(postos, parametros, inicio)(ficha, lotacoes)
    const pagarAteISO = prazoLegalDePagamentoDasFerias(inicio, feriados)
    const { empresa, marca } = empregadorDe(ferias)
    const func = noContratoDoMes(ficha, inicio.slice(0, 7))
    return papelAvisoDeFerias({ ...ferias, func, fim, pagarAteISO, empresa }, marca)
  }

  // Covers the period from its first to its last day, since holidays can run from one month into
  // the next.
  const doMesSemSalario = ({ inicio, diasGozados }: Ferias) =>
    descontosDosMesesSemSalario(
      ficha,
      inicio,
      datasDasFerias(inicio, diasGozados).fimISO,
      parametros.perfis,
      parametros.patPorEmpresa,
    )

  // Returns what the portal answered, or undefined after telling the user about a failure. It does
  // not throw, so callers can carry on.
  async function publicar(ferias: Ferias, tipo: keyof typeof PAPEIS_NO_PORTAL, html: string, empresaId: string) {
    const { titulo, oQue } = PAPEIS_NO_PORTAL[tipo]
    try {
      return await publicarNoPortal({
        funcionarioId: ficha.id,
        empresaId,
        tipo,
        referencia: ferias.inicio,
        titulo,
        html,
        logoDataUrl: empregadorDe(ferias).marca.logoDataUrl,
        publicadoPor: user?.uid ?? '',
      })
    } catch (erro) {
      notify(mensagemDeErro(erro, `publicar ${oQue} no portal`), 'error')
    }
  }

  /** O papel que o portal promete a quem foi pago. Sem ele o pagamento vale na mesma. */
  async function publicarRecibo(ferias: Ferias) {
    if (noPortal?.ativo !== true) return
    const { empresaId, empresa, marca } = empregadorDe(ferias)
    // No `trabalho` is passed: the period arrives here already paid, with its values. If the
    // receipt cannot be built, nothing is published and the payment stays recorded.
    const dados = dadosDoRecibo({ ferias, ficha, parametros, empresa }, fonteDaBase())
    if (!('erro' in dados)) await publicar(ferias, 'recibo_ferias', papelDoReciboDeFerias(dados, marca), empresaId)
  }

  // Gives the receipt, its warnings and the values to be stored. Without `pagamento` the field is
  // left out of the request altogether, which is how a preview is calculated.
  function calcular(ferias: Ferias, trabalho: TrabalhoDoAquisitivo, pagamento?: Dia) {
    const descontos = doMesSemSalario(ferias)
    const pedido = { ferias, ficha, parametros, trabalho, descontos, ...(pagamento && { pagamento }) }
    const { recibo, avisos, daMedia, ...bases } = calcularPeriodoDeFerias(pedido, fonteDaBase())
    const valores = {
      ...valoresCongeladosDasFerias(recibo, bases.remuneracaoBaseCentavos, bases.mediaVariaveisCentavos),
      calculadoEm: hoje(),
      salarioCentavos: inteiroPositivo(fichaNaData(ficha, ferias.inicio).salarioCentavos),
      ...daMedia,
    }
    return { recibo, avisos, valores }
  }

  // Checks the calculation, settles which value was paid, asks for the day, records, and only then
  // publishes. Up to the recording nothing is written, so giving up at the day leaves the period
  // as it was.
  async function marcarPaga(ferias: Ferias, trabalho: TrabalhoDoAquisitivo) {
    // This first calculation, for today, serves to refuse an invalid receipt before asking
    // anything and to compare with the preview.
    const { recibo: deHoje, valores: recalculados } = calcular(ferias, trabalho, hoje())
    if (!deHoje.valido)
      return notify(`Não registrei o pagamento: ${deHoje.motivo ?? INCOMPLETO}. Corrija o período.`, 'error')
    const { previa } = ferias
    // Only the net counts, as it is the amount that leaves. With a preview of 2,700.00 and
    // 2,700.00 today there is no question, and the values recorded are the recalculated ones.
    const mudou = previa && previa.liquidoCentavos !== recalculados.liquidoCentavos
    const pagouAPrevia = mudou && (await pedirConfirmacao(perguntaDaPrevia(previa, recalculados)))
    // The preview is fixed whatever the day. The recalculated values depend on it, because the
    // income tax is that of the month of payment, so each day chosen makes a new calculation.
    const valoresEm = (dia: Dia) => (pagouAPrevia ? previa : calcular(ferias, trabalho, dia).valores)
    const pagoEm = await pedirODiaDoPagamento(dia => {
      const valores = valoresEm(dia)
      return {
        titulo: 'Registrar o pagamento destas férias?',
        mensagem:
          'Os valores ficam congelados: daqui em diante o recibo sai sempre com eles, ainda que o salário mude.',
        detalhes: [
          { rotulo: 'Salário e adicionais', valor: formatarCentavos(valores.remuneracaoBaseCentavos) },
          { rotulo: 'Média de extras e noturno', valor: formatarCentavos(valores.mediaVariaveisCentavos) },
          { rotulo: 'Bruto', valor: formatarCentavos(valores.brutoCentavos) },
          { rotulo: 'INSS', valor: formatarCentavos(valores.inssCentavos) },
          { rotulo: 'IRRF', valor: formatarCentavos(valores.irrfCentavos) },
          ...valores.descontos.map(({ descricao, valorCentavos }) => ({
            rotulo: descricao,
            valor: formatarCentavos(valorCentavos),
          })),
          { rotulo: 'Líquido', valor: formatarCentavos(valores.liquidoCentavos) },
        ],
        aviso: pagouAPrevia ? '' : calcular(ferias, trabalho, dia).avisos.join(' '),
        confirmar: 'Registrar o pagamento',
      }
    }, hoje())
    if (!pagoEm) return
    // Comes from the same function that filled the question, so what is stored is what was
    // confirmed for that day.
    const pagas = { status: 'Paga' as const, pagoEm, valores: valoresEm(pagoEm) }
    try {
      await updateItem('ferias', ferias.id, pagas)
      notify(
        'Férias marcadas como pagas — os valores ficaram congelados no recibo. Se ele tem uma conta no Contas a Pagar, dê-lhe baixa lá.',
      )
    } catch (erro) {
      // Returning here keeps a receipt from being published for a payment that was not recorded.
      return notify(mensagemDeErro(erro, 'registrar o pagamento'), 'error')
    }
    // The `ferias` received is still the object from before the write, so the new status, day and
    // values are laid over it; otherwise the receipt would be built without them.
    await publicarRecibo({ ...ferias, ...pagas })
  }

  // The question ignores the day it is given because nothing is recalculated: `valores` is not
  // touched, even when the new day falls in another month.
  async function corrigirODia(ferias: Ferias) {
    const pagoEm = await pedirODiaDoPagamento(
      () => ({
        titulo: 'Corrigir o dia do pagamento?',
        mensagem: 'Só muda o dia, também no que vai ao eSocial: os valores pagos ficam como estão.',
        confirmar: 'Corrigir o dia',
      }),
      ferias.pagoEm ?? hoje(),
    )
    // Giving up and confirming the same day end alike, with no write and no new receipt.
    if (!pagoEm || pagoEm === ferias.pagoEm) return
    try {
      await updateItem('ferias', ferias.id, { pagoEm })
      notify(`Dia do pagamento corrigido para ${diaBr(pagoEm)}.`)
    } catch (erro) {
      return notify(mensagemDeErro(erro, 'corrigir o dia do pagamento'), 'error')
    }
    await publicarRecibo({ ...ferias, pagoEm })
  }

  async function desfazerPagamento({ id: feriasId }: Ferias) {
    const motivo = await pedirTexto({
      titulo: 'Desfazer o pagamento destas férias?',
      tom: 'perigo',
      mensagem: 'Elas voltam a "Programada", e o recibo se calcula de novo quando se pagarem.',
      rotulo: 'Motivo',
      minimo: 5,
      maximo: 500,
      confirmar: 'Desfazer o pagamento',
    })
    // An empty answer means the person gave up; otherwise the reason has between 5 and 500
    // characters.
    if (!motivo) return
    try {
      await desfazerPagamentoDasFerias({ feriasId, motivo })
      notify('Pagamento desfeito: as férias voltaram a "Programada".')
    } catch (erro) {
      // For this class of error the server's own message says why it refused and is shown as it
      // is. Other errors go through the common wording.
      const recusou = classeDoErro(erro) === 'failed-precondition'
      notify(recusou ? (erro as Error).message : mensagemDeErro(erro, 'desfazer o pagamento'), 'error')
    }
  }

  function imprimirRecibo(ferias: Ferias, trabalho?: TrabalhoDoAquisitivo) {
    const { empresa, marca } = empregadorDe(ferias)
    const dados = dadosDoRecibo(
      { ferias, ficha, parametros, trabalho, empresa, descontos: doMesSemSalario(ferias) },
      fonteDaBase(),
    )
    // With no receipt to show, no preview is stored either.
    if ('erro' in dados) return notify(dados.erro, 'error')
    mostrar(ferias, 'recibo_ferias', papelDoReciboDeFerias(dados, marca))
    // A preview is stored only while the payment is still to be made and by someone who can edit.
    // Reprinting the receipt of a paid period writes nothing.
    if (ferias.status === 'Programada' && trabalho && pode.editar) guardarPrevia(ferias, trabalho)
  }

  function guardarPrevia(ferias: Ferias, trabalho: TrabalhoDoAquisitivo) {
    // Once the preview is the value that was paid, a new calculation must not take its place: it
    // is the only record of the money that left while the period is unpaid again.
    if (ferias.previaFoiPaga) return
    const previa = calcular(ferias, trabalho).valores
    // Printing again with the same net writes nothing, so the preview keeps the day on which it
    // was first calculated.
    if (previa.liquidoCentavos === ferias.previa?.liquidoCentavos) return
    // Not awaited: the paper opens without waiting for this write, and a failure is told to the
    // user by the `catch`.
    updateItem('ferias', ferias.id, { previa }).catch(erro => notify(mensagemDeErro(erro, 'guardar a prévia'), 'error'))
  }

  async function publicarAviso(ferias: Ferias) {
    const feito = await publicar(ferias, 'aviso_ferias', avisoEmPapel(ferias), empregadorDe(ferias).empresaId)
    // A failure has already been reported in `publicar`, so undefined stays silent here. The other
    // two outcomes tell a new publication from one that was already there.
    if (feito) notify(feito === 'publicado' ? 'Aviso publicado no portal.' : 'Este aviso já está no portal.')
  }

  return {
    marcarPaga,
    corrigirODia,
    desfazerPagamento,
    imprimirRecibo,
    imprimirAviso: ferias => mostrar(ferias, 'aviso_ferias', avisoEmPapel(ferias)),
    // Notices and receipts come together, as only the start date is compared.
    respondidos: ({ inicio }) => respondidos.copias.filter(({ referencia }) => referencia === inicio),
    papelRespondido: (ferias, copia) => papelRespondido(copia, empregadorDe(ferias).marca.logoDataUrl),
    publicarAviso: noPortal?.ativo === true ? publicarAviso : null,
    async registrarCiencia(ferias, comunicadoEm) {
      // Completing the field with the day already stored, or leaving blank one that had none,
      // writes nothing.
      if (comunicadoEm === (ferias.comunicadoEm ?? '')) return
      try {
        await updateItem('ferias', ferias.id, { comunicadoEm })
      } catch (erro) {
        notify(mensagemDeErro(erro, 'registrar a ciência'), 'error')
      }
    },
    async cancelar(ferias) {
      try {
        // A false result means nothing was cancelled, and then no message is shown.
        if (await cancelarFerias(ferias, ficha)) notify('Férias canceladas. Os dias voltam para a escala em instantes.')
      } catch (erro) {
        notify(`Não consegui cancelar: ${(erro as Error).message || 'erro desconhecido'}.`, 'error')
      }
    },
  }
}
