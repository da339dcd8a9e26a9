/*
 * Shows the accountant one request, its conversation and the acts still open to them: accept, ask
 * or refuse. vezDaSolicitacao decides which label, hint and buttons appear, and a closed request
 * shows none of them. A click goes through responder, which sends the act with the text box's
 * content and then shows the matching sentence from RESPOSTAS. The pedido comes in as a prop and
 * is not altered here, so new messages and situations appear when the parent passes a newer one.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { useArea } from '../entrar/area'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { NotaDoDesfecho } from '../pecas/NotaDoDesfecho'
import { LinkDaArea } from '../pecas/TelaDaCentral'
import { responderSolicitacao } from './chamadas'
import { MAXIMO_DO_TEXTO, MINIMO_DA_RESPOSTA } from './pedidoDeAjuste'
import { SeloDoPedido } from './SeloDoPedido'
import {
  ATOS_DO_CONTADOR,
  type AtoDoContador,
  type MensagemDoPedido,
  nomeDoPedido,
  type SolicitacaoDeAjuste,
  type VezDaSolicitacao,
  vezDaSolicitacao,
} from './solicitacao'

/**
 * The first item labels the button and the second is shown after the act succeeds; the Record type
 * makes a new act fail to compile until it has both.
 */
const RESPOSTAS: Record<AtoDoContador, [botao: string, feito: string]> = {
  aceitar: ['Aceitar e abrir rascunho', 'Pedido aceito. Ponha o valor no rascunho e publique.'],
  perguntar: ['Perguntar', 'Pergunta enviada a quem pediu.'],
  recusar: ['Recusar', 'Pedido recusado. Quem pediu vai ler o motivo.'],
}

/**
 * Keyed by turn because the box serves different acts: on the accountant's turn it can ask or
 * refuse, while on the requester's turn only refusing is left.
 */
const RESPOSTA_NA_VEZ: Record<VezDaSolicitacao, { label: string; hint: string }> = {
  contador: {
    label: 'Sua resposta (para perguntar ou recusar; quem pediu vai ler)',
    hint: `Pelo menos ${MINIMO_DA_RESPOSTA} letras para perguntar ou recusar.`,
  },
  quem_pediu: {
    label: 'Por que recusar sem esperar (quem pediu vai ler)',
    hint: `Pelo menos ${MINIMO_DA_RESPOSTA} letras.`,
  },
}

const Mensagem = ({ de, nome, em, acao, texto }: MensagemDoPedido) => (
  <li className={juntarClasses('rounded-md px-3 py-2', de === 'contador' ? 'ml-6 bg-marca-50' : 'mr-6 bg-slate-100')}>
    <p className="text-xs text-slate-600">
      {nome || (de === 'contador' ? 'Contador' : 'Quem pediu')} · {dataHoraBr(em)}
      {acao && ` · ${ATOS_DO_CONTADOR[acao]}`}
    </p>
    <p className="break-words whitespace-pre-line">{texto}</p>
  </li>
)

export function PaginaDoPedido({ pedido }: { pedido: SolicitacaoDeAjuste }) {
  const { orgId } = useArea()
  const [texto, setTexto] = useState('')
  const [feito, setFeito] = useState('')
  const { indo, erro, rodar } = useAcaoDaCentral()
  const { id: solicitacaoId, situacao, loteId } = pedido
  const vez = vezDaSolicitacao(situacao)

  async function responder(acao: AtoDoContador) {
    // Drops the previous success sentence, which would otherwise stay on screen while the next act
    // runs.
    setFeito('')
    // On failure the typed text is kept for another try; it is cleared only after success.
    if (!(await rodar(acao, () => responderSolicitacao({ orgId, solicitacaoId, acao, texto }), 'responder ao pedido')))
      return
    setTexto('')
    setFeito(RESPOSTAS[acao][1])
  }
  // Accepting needs no text; the other acts need MINIMO_DA_RESPOSTA characters after trimming, so
  // ten spaces leave the button disabled.
  const botao = (acao: AtoDoContador) => (
    <BotaoDaCentral
      variant={acao === 'aceitar' ? 'primary' : 'neutral'}
      ocupado={indo === acao}
      disabled={acao !== 'aceitar' && texto.trim().length < MINIMO_DA_RESPOSTA}
      onClick={() => responder(acao)}
    >
      {RESPOSTAS[acao][0]}
    </BotaoDaCentral>
  )

  // After a question, only refusing remains until the requester answers. The draft notice needs
  // both a loteId and an open turn, so a closed request falls to NotaDoDesfecho even if it has a
  // draft.
  return (
    <Cartao className="flex flex-col gap-3 text-sm text-slate-800">
      <h3 className="text-base font-semibold text-slate-900">{nomeDoPedido(pedido)}</h3>
      <p className="break-words">
        Na tela {pedido.tela || '—'}, {pedido.pedidoPorNome} sugere: <strong>{pedido.valorSugerido}</strong> ·{' '}
        <SeloDoPedido pedido={pedido} quemLe="contador" />
      </p>
      <ul className="flex flex-col gap-2">
        {pedido.conversa.map((mensagem, i) => (
          <Mensagem key={i} {...mensagem} />
        ))}
      </ul>
      <AvisoDaCentral tom={erro ? 'erro' : 'ok'}>{erro ?? feito}</AvisoDaCentral>
      {loteId && vez ? (
        <Aviso
          gravidade="info"
          acoes={
            <LinkDaArea tela="publicacoes" filtro={{ lote: loteId }}>
              Abrir o rascunho
            </LinkDaArea>
          }
        >
          Há um rascunho ligado a este pedido — publicar resolve o pedido.
        </Aviso>
      ) : (
        <NotaDoDesfecho pedido={pedido} />
      )}
      {vez === 'quem_pediu' && <p className="text-slate-600">Agora é esperar a resposta de quem pediu.</p>}
      {vez && (
        <>
          <CampoForm {...RESPOSTA_NA_VEZ[vez]}>
            <CaixaDeTexto maxLength={MAXIMO_DO_TEXTO} value={texto} aoMudar={setTexto} />
          </CampoForm>
          <div className="flex flex-wrap gap-2">
            {situacao === 'aberta' && botao('aceitar')}
            {vez === 'contador' && botao('perguntar')}
            {botao('recusar')}
          </div>
        </>
      )}
    </Cartao>
  )
}
