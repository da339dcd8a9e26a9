/*
 * Builds the menu of actions for an existing invoice. acoesDa picks the entries from the invoice's
 * status, its receipts and the person's permissions, and apart from settling, which is handed to
 * the caller through receber, each entry runs through one shared gravar under a key made of the
 * action and the invoice id. Printing is put together in the browser once the payment settings
 * have been read; sending, cancelling, undoing and deleting go through agirNaFatura, the last
 * three after a question that can be declined.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusarSe } from '@nuvem/comum/erros'
import { useMemo } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { qrDoPixPng } from '@/data/qr/pixQr'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import type { AcaoDoMenu } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { MINIMO_DO_MOTIVO } from '@/faturamento/aprovar/alcadaDoFaturamento'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { agirNaFatura } from './chamada'
import { abatidoDaFatura } from './fatura'
import { emissoraDaFatura, recebimentosDaFaturaDeEvento } from './faturaDeEventoComoFatura'
import { papelDaFaturaDoEvento } from './papelDaFaturaDoEvento'
import { pixDaFatura } from './pixDaFatura'
import type { CobrancaNaTela } from './useCobrancaDosEventos'

/**
 * Rows shown in the confirmation windows. The filter drops a row whose value is empty, so an
 * invoice without a client name shows no bare label.
 */
const detalhesDa = ({ numero, clienteNome, totalCentavos, dataEmissao, eventoIds }: FaturaDeEvento) =>
  [
    { rotulo: 'Fatura', valor: numero },
    { rotulo: 'Contratante', valor: clienteNome },
    { rotulo: 'Total', valor: formatarCentavos(totalCentavos) },
    { rotulo: 'Emitida em', valor: diaBr(dataEmissao) },
    { rotulo: 'Eventos', valor: `${eventoIds.length} ${eventoIds.length === 1 ? 'evento' : 'eventos'}` },
  ].filter(({ valor }) => valor)

/** O que se faz a uma fatura que já existe. */
export function useAcoesDaFatura(
  cobranca: CobrancaNaTela,
  clientes: DadosDosEventos['clientes'],
  receber: (fatura: FaturaDeEvento) => void,
) {
  const { ator } = useAuth()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const { gravar, gravando } = useGravacao()
  const porId = useMemo(() => mapaPorId(clientes), [clientes])

  // Reads the companies and the receiving details from cobranca, so it must run only after that
  // reading is done; imprimir is its one caller and sees to that. Pix trouble never stops the
  // paper: a refusal or a QR that could not be drawn raises a notice, and the invoice is still
  // produced.
  async function papelDa(fatura: FaturaDeEvento): Promise<string> {
    // The issuer may be absent from the companies read. The brand then comes from the issuer data
    // kept on the invoice itself.
    const empresa = cobranca.empresas.find(({ id }) => id === fatura.emissor.id) ?? null
    const recebimento = cobranca.recebimentoDa(empresa)
    if (recebimento.recusa) notify(`A fatura sai SEM Pix: ${recebimento.recusa}`, 'error')
    const copiaECola = pixDaFatura(fatura, recebimento)
    const qrDataUrl = await qrDoPixPng(copiaECola)
    if (copiaECola && !qrDataUrl) notify('A fatura sai SEM o QR do Pix: não consegui desenhar o código.', 'error')
    return papelDaFaturaDoEvento({
      fatura,
      copiaECola,
      qrDataUrl,
      clienteDocumento: porId.get(fatura.clienteId)?.cnpj,
      instrucoes: cobranca.cobranca.instrucoesPagamento ?? '',
      marca: marcaDaEmpresa(empresa ?? fatura.emissor, identidade),
    })
  }

  // Waits for cobranca.leitura before running, so a click made during loading is held rather than
  // printed with incomplete payment details.
  const imprimir = useDepoisDeLer(cobranca.leitura, async (fatura: FaturaDeEvento) => {
    // Opened before papelDa's awaits, because browsers tie new windows to a recent click and may
    // block one opened after slow work. It stays null when the paper is shown in the current
    // screen.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      recusarSe(abrirPapel(await papelDa(fatura), 'a fatura', janela))
    } catch (erro) {
      // Without this, a failure would leave the blank tab behind. The error is rethrown so that
      // gravar receives it.
      janela?.close()
      throw erro
    }
    return null
  })

  async function cancelar(fatura: FaturaDeEvento) {
    // The default of 0 matters below: spreading `0 && {...}` adds nothing, so the warning appears
    // only when money has come in. With 15000 the window says that R$ 150,00 was received.
    const { numero, valorPagoCentavos = 0 } = fatura
    const sim = await pedirConfirmacao({
      titulo: `Cancelar a fatura ${numero}?`,
      tom: 'perigo',
      mensagem:
        'Os eventos desta fatura voltam a ficar disponíveis para cobrança. A fatura não é apagada — fica no histórico como cancelada.',
      detalhes: detalhesDa(fatura),
      ...(valorPagoCentavos && {
        aviso: `Ela já recebeu ${formatarCentavos(valorPagoCentavos)}: a próxima fatura destes eventos desconta-os. O que entrou continua no caixa.`,
      }),
      confirmar: 'Cancelar a fatura',
      cancelar: 'Manter',
    })
    // Sends the amount deducted on the invoice as it was on screen when the person confirmed, not
    // a figure read again.
    if (sim)
      await gravar(
        () => agirNaFatura({ acao: 'cancelar', faturaId: fatura.id, recebidoVistoCentavos: abatidoDaFatura(fatura) }),
        'cancelar a fatura',
        `cancelar:${fatura.id}`,
      )
  }

  async function desfazer(fatura: FaturaDeEvento) {
    const { id: faturaId, numero } = fatura
    // Taken before the question opens, so the request carries what the person was looking at. It
    // is separate from recebido below, which adds up the receipts and serves only the message.
    const recebidoVistoCentavos = abatidoDaFatura(fatura)
    const recebido = somaDe(recebimentosDaFaturaDeEvento(fatura), ({ valorCentavos }) => valorCentavos)
    const motivo = await pedirTexto({
      titulo: 'Desfazer a baixa',
      tom: 'perigo',
      mensagem: `Todos os recebimentos da fatura ${numero} (${formatarCentavos(recebido)}) saem de uma vez, e ela volta a ser cobrada.`,
      rotulo: 'Motivo do estorno',
      minimo: MINIMO_DO_MOTIVO,
      maximo: 2000,
      confirmar: 'Desfazer a baixa',
    })
    // null means the window was closed without an answer, so nothing is sent.
    if (motivo === null) return
    const pedido = { acao: 'desfazer-baixa', faturaId, motivo, recebidoVistoCentavos } as const
    await gravar(() => agirNaFatura(pedido), 'desfazer a baixa', `desfazer:${faturaId}`)
  }

  async function excluir(fatura: FaturaDeEvento) {
    const { numero, valorPagoCentavos } = fatura
    // Covers both a missing amount and 0: in either case the sentence about the cash is left out.
    const doCaixa = valorPagoCentavos
      ? ` Os ${formatarCentavos(valorPagoCentavos)} que ela recebeu saem do caixa: só a exclua se esse dinheiro não entrou.`
      : ''
    const sim = await pedirConfirmacao({
      titulo: `Excluir a fatura ${numero}?`,
      tom: 'perigo',
      mensagem: `A fatura está cancelada. Ela some da lista para sempre, e o número ${numero} fica sem uso na sequência — se alguém auditar, vai perguntar o que houve com ele.`,
      detalhes: detalhesDa(fatura),
      aviso: `Excluir não tem volta. A exclusão fica registrada na Trilha de Auditoria com o seu nome.${doCaixa}`,
      confirmar: 'Excluir a fatura',
      cancelar: 'Manter',
    })
    if (sim)
      await gravar(
        () => agirNaFatura({ acao: 'excluir', faturaId: fatura.id }),
        'excluir a fatura',
        `excluir:${fatura.id}`,
      )
  }

  // Printing is offered in every status. An issued invoice can also be sent, settled or cancelled;
  // a cancelled one can only be deleted; one in another status can still be sent. Undoing depends
  // on receipts rather than on status alone.
  function acoesDa(fatura: FaturaDeEvento): AcaoDoMenu[] {
    const aberta = fatura.status === 'emitida'
    // A part-paid invoice is still 'emitida' and has receipts, so it offers both settling the rest
    // and undoing what came in.
    const recebeu = fatura.status !== 'cancelada' && recebimentosDaFaturaDeEvento(fatura).length > 0
    const emissora = emissoraDaFatura(fatura)
    // An invoice without an issuing company skips the company check and depends on the action
    // permission alone. With nobody signed in, the result is false and atorPode is not reached.
    const alcanca = !!ator && (!emissora || alcancaEmpresa(ator, emissora))
    const pode = (acao: string) => alcanca && atorPode(ator, acao)
    // The id is generated inside the action, so each run carries a new chave and a deliberate
    // resend produces a new letter; mandarFatura builds its message keys from it, and a repeated
    // one sends nothing more. Double clicks are handled by the gravar key instead.
    const mandar = () =>
      gravar(
        () => agirNaFatura({ acao: 'mandar', chave: novoId(), faturaId: fatura.id }),
        'mandar a fatura',
        `mandar:${fatura.id}`,
      )
    return [
      {
        id: 'imprimir',
        rotulo: 'Imprimir',
        // The key includes the invoice id, so a print waiting on one invoice does not hold up
        // actions on another.
        aoClicar: () => void gravar(() => imprimir(fatura), 'imprimir a fatura', `imprimir:${fatura.id}`),
      },
      ...(pode('editar') && fatura.status !== 'cancelada'
        ? [{ id: 'mandar', rotulo: 'Mandar por e-mail', aoClicar: () => void mandar() }]
        : []),
      ...(pode('editar') && aberta ? [{ id: 'receber', rotulo: 'Dar baixa', aoClicar: () => receber(fatura) }] : []),
      ...(pode('editar') && recebeu
        ? [{ id: 'desfazer', rotulo: 'Desfazer a baixa', perigo: true, aoClicar: () => void desfazer(fatura) }]
        : []),
      ...(pode('editar') && aberta
        ? [{ id: 'cancelar', rotulo: 'Cancelar', perigo: true, aoClicar: () => void cancelar(fatura) }]
        : []),
      ...(pode('excluir') && fatura.status === 'cancelada'
        ? [{ id: 'excluir', rotulo: 'Excluir', perigo: true, aoClicar: () => void excluir(fatura) }]
        : []),
    ]
  }

  return { acoesDa, gravando }
}
