/*
 * Shows the one action the purchase's current stage calls for as a button, and the remaining ones
 * in a menu. What appears depends on the edit permission combined with the stage rules from
 * compras. Stage changes go through a confirmation, then the server, then toasts, while editing,
 * quoting and receiving are handed to the parent through abrir. Printing waits for the company and
 * post reads before it builds the paper.
 */
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { useImprimir } from '@/data/papel/useImprimir'
import { useToast } from '@/data/ui/avisos/toasts'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { AprovarCompra } from '../aprovar/BotoesDeAprovacao'
import { papelOrdemDeCompra } from '../papeis/papelOrdemDeCompra'
import { compraAcao, frasesDoAviso } from './compraAcao'
import { aindaSeEdita, esperaEntrega, podeMudarDeEtapa, rotulosDaSituacaoDaCompra } from './compras'
import type { Compra, SituacaoDaCompra } from './tipos'
import { useGestoDaCompra } from './useGestoDaCompra'

export type JanelaDaCompra = 'editar' | 'cotar' | 'receber'

/**
 * Stages listed here ask before changing; a stage without an entry, such as pedido, goes straight
 * to the server.
 */
const PERGUNTAS: Partial<Record<SituacaoDaCompra, PedidoDeConfirmacao>> = {
  concluido: {
    titulo: 'Concluir sem o que falta?',
    mensagem: 'O que não chegou deixa de ser esperado e não vira conta a pagar.',
    confirmar: 'Concluir o pedido',
  },
  cancelado: {
    titulo: 'Cancelar o pedido?',
    tom: 'perigo',
    mensagem: 'As entregas já recebidas, e as contas delas, continuam valendo.',
    aviso: 'Não dá para desfazer.',
    confirmar: 'Cancelar o pedido',
    cancelar: 'Manter',
  },
}

interface Props {
  compra: Compra
  postoNome?: string
  leituraDosPostos: Omit<RespostaDaColecao<unknown>, 'data'>
  podeEditar: boolean
  abrir: (janela: JanelaDaCompra) => void
}

/** O passo que a etapa pede, e os outros num menu. */
export function PassosDaCompra({ compra, postoNome, leituraDosPostos, podeEditar, abrir }: Props) {
  const mostrarPapel = useImprimir()
  const { ocupado, fazer } = useGestoDaCompra()
  const notificar = useToast()
  // Separates the document from its read status, because the status feeds the wait before printing
  // while the company feeds the letterhead.
  const { data: empresa, ...daEmpresa } = useDoc('empresas', compra.empresaId)
  // Needs both the permission and a step listed for the current stage, so a viewer gets no stage
  // change at all.
  const pode = (para: SituacaoDaCompra) => podeEditar && podeMudarDeEtapa(compra.estado, para)

  // Curried so that menu items and the button can hold a ready handler: irPara('pedido') returns
  // the function that runs on click.
  const irPara = (estado: SituacaoDaCompra) => () =>
    fazer('Não consegui mudar o pedido.', async () => {
      const pergunta = PERGUNTAS[estado]
      // Declining ends the action here with no result, before anything is sent to the server.
      if (pergunta && !(await pedirConfirmacao(pergunta))) return
      const mudada = await compraAcao({ acao: 'mudar', compraId: compra.id, estado })
      // The stage has already changed at this point; these phrases are extra notices shown beside
      // the success sentence returned below.
      for (const aviso of frasesDoAviso(mudada)) notificar(aviso, 'error')
      return `Pedido: ${rotulosDaSituacaoDaCompra[estado]}.`
    })

  // O fornecedor recebe este papel: sem o posto lido, entregaria na sede. Quem só cuida das compras não lê as empresas.
  const leitura = estadoDasLeituras(seTiverAcesso(daEmpresa), leituraDosPostos)
  // The paper is built inside the callback, so it uses the company and post name available once
  // the reads are over, not those of the click.
  const abrirOrdem = useDepoisDeLer(leitura, () => {
    const papel = papelOrdemDeCompra({ pedido: compra, postoNome, marca: marcaDoPapelFinanceiro(empresa) })
    mostrarPapel(papel, 'a ordem de compra')
  })
  // The void discards whatever abrirOrdem resolves to, so fazer receives undefined here, unlike
  // irPara, which returns a sentence.
  const imprimir = () => fazer('Não consegui abrir a ordem de compra.', async () => void (await abrirOrdem()))

  const editavel = podeEditar && aindaSeEdita(compra)
  // Conditions that fail leave false in the list, which is filtered out before the menu gets it.
  // Printing has no condition, so the menu has at least that item.
  const outros: (AcaoDoMenu | false)[] = [
    editavel && { id: 'editar', rotulo: 'Editar a requisição', aoClicar: () => abrir('editar') },
    { id: 'imprimir', rotulo: 'Imprimir a ordem de compra', aoClicar: imprimir },
    pode('concluido') && { id: 'concluir', rotulo: 'Concluir sem o que falta', aoClicar: irPara('concluido') },
    pode('cancelado') && { id: 'cancelar', rotulo: 'Cancelar o pedido', perigo: true, aoClicar: irPara('cancelado') },
  ]
  // Order matters, since the first entry that is not false wins. A requisicao could also move to
  // cotacao, but editavel comes first and offers to register a quotation; "Cotar de novo" is
  // therefore left for reprovado. For concluido and cancelado nothing matches and no button is
  // drawn.
  const proximo = [
    editavel && { rotulo: 'Registrar cotação', aoClicar: () => abrir('cotar') },
    pode('cotacao') && { rotulo: 'Cotar de novo', aoClicar: irPara('cotacao') },
    pode('pedido') && { rotulo: 'Marcar como enviado', aoClicar: irPara('pedido') },
    podeEditar && esperaEntrega(compra) && { rotulo: 'Receber entrega', aoClicar: () => abrir('receber') },
  ].find(passo => passo !== false)
  return (
    <>
      <AprovarCompra compra={compra} />
      <MenuDeAcoes rotulo="Mais ações" variante="secundario" itens={outros.filter(item => item !== false)} />
      {proximo && (
        <Botao disabled={ocupado} onClick={proximo.aoClicar}>
          {proximo.rotulo}
        </Botao>
      )}
    </>
  )
}
