/*
 * Shows the signed-in person their own adjustment requests with the conversation of each, and lets
 * them answer the accountant. The list comes from one query on their uid; a card gets a reply box
 * only while vezDaSolicitacao says it is the requester's turn. The box sends through
 * responderSolicitacao and changes nothing in the list itself, so it goes away when the request is
 * read again with another turn.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import type { PropsDosPedidos } from '@/shell/inicio/salas'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { useLeituraDaCentral } from '../pecas/leituras'
import { responderSolicitacao } from './chamadas'
import { MAXIMO_DO_TEXTO } from './pedidoDeAjuste'
import { SeloDoPedido } from './SeloDoPedido'
import { nomeDoPedido, SOLICITACOES, type SolicitacaoDeAjuste, vezDaSolicitacao } from './solicitacao'

/**
 * One instance per card, so texts typed under different requests don't mix.
 */
function RespostaAoContador({ solicitacaoId }: { solicitacaoId: string }) {
  const { orgId } = useAuth()
  const [texto, setTexto] = useState('')
  const { indo, erro, rodar } = useAcaoDaCentral()
  // No acao goes along: that absence is what marks the text as the requester's answer rather than
  // an act of the accountant.
  const responder = () =>
    rodar(solicitacaoId, () => responderSolicitacao({ orgId, solicitacaoId, texto }), 'responder ao contador')
  return (
    <div className="mt-3 flex flex-col gap-2">
      <CaixaDeTexto
        rows={2}
        aria-label="Sua resposta ao contador"
        maxLength={MAXIMO_DO_TEXTO}
        value={texto}
        aoMudar={setTexto}
      />
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      <BotaoDaCentral className="self-end" ocupado={!!indo} disabled={!texto.trim()} onClick={responder}>
        Responder ao contador
      </BotaoDaCentral>
    </div>
  )
}

export function JanelaMeusPedidos({ aoFechar }: PropsDosPedidos) {
  const { orgId, ator } = useAuth()
  // Newest first and cut at 50, so a person with 60 requests doesn't see the 10 oldest.
  const meus = [onde('pedidoPorUid', '==', ator?.uid ?? ''), ordenarPor('criadaEm', 'desc'), limitar(50)]
  const { dados, carregando, erro } = useLeituraDaCentral<SolicitacaoDeAjuste>(orgId, SOLICITACOES, 'ler', ...meus)
  // An acceptance may carry no text, so a message with an empty texto and acao 'aceitar' is shown
  // as “Pedido aceito.” instead of a blank line.
  return (
    <Janela open size="lg" title="Meus pedidos" aoFechar={aoFechar}>
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <AvisoDaCentral tom="erro">
          {erro && 'Não deu para ler os seus pedidos agora. Tente de novo em instantes.'}
        </AvisoDaCentral>
        {carregando ? <Esqueleto linhas={3} /> : !erro && !dados.length && 'Você ainda não fez pedido de ajuste.'}
        {dados.map(pedido => (
          <Cartao key={pedido.id}>
            <CartaoTitulo acoes={<SeloDoPedido pedido={pedido} quemLe="quem_pediu" />}>
              {nomeDoPedido(pedido)}
            </CartaoTitulo>
            {pedido.conversa.map(({ de, nome, em, texto, acao }, i) => (
              <p key={i} className="mt-1.5 break-words whitespace-pre-line">
                <span className="text-slate-500">
                  {nome || (de === 'contador' ? 'Contador' : 'Você')} · {dataHoraBr(em)}:
                </span>{' '}
                {texto || (acao === 'aceitar' && 'Pedido aceito.')}
              </p>
            ))}
            {vezDaSolicitacao(pedido.situacao) === 'quem_pediu' && <RespostaAoContador solicitacaoId={pedido.id} />}
          </Cartao>
        ))}
      </div>
    </Janela>
  )
}
