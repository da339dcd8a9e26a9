/*
 * Composes the WhatsApp connection page for the organisation in the session: the account card, its
 * message templates, the automatic sends and a button for old conversations. The page's own state
 * is one counter, which links a change in the account card to a fresh read of the templates.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { aplicarVisibilidade } from './acoesDaConexao'
import { CartaoDaConexao } from './CartaoDaConexao'
import { EnviosAutomaticos } from './EnviosAutomaticos'
import { ModelosDaConta } from './ModelosDaConta'

/**
 * The callback handed to `gravar` returns the sentence with the total from `aplicarVisibilidade`.
 * That call may run through many batches, so the button stays disabled while `gravando` holds.
 */
function VisibilidadeDasConversas({ orgId }: { orgId: string }) {
  const { gravar, gravando } = useGravacao()
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="Põe na fila de todos as conversas que ainda não dizem quem as vê: sem isso, só os administradores as encontram."
        acoes={
          <Botao
            variante="secundario"
            disabled={gravando}
            onClick={() => gravar(() => aplicarVisibilidade(orgId), 'aplicar a visibilidade')}
          >
            {gravando ? 'Aplicando…' : 'Aplicar visibilidade'}
          </Botao>
        }
      >
        Conversas antigas
      </CabecalhoDoCartao>
    </SecaoDaPagina>
  )
}

/**
 * `conexao` is the `key` of `ModelosDaConta`: when `aoMudar` raises it, say from 0 to 1, React
 * discards that component with its state and mounts a new one, which reads the list again.
 */
export function ConexaoWhatsAppPage() {
  const { orgId, orgMeta } = useAuth()
  // Outra conta tem outros modelos.
  const [conexao, setConexao] = useState(0)
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O número oficial da empresa: a conta, os textos aprovados e o que sai sozinho." />
      <CartaoDaConexao orgId={orgId} empresa={orgMeta?.nome} aoMudar={() => setConexao(n => n + 1)} />
      <ModelosDaConta key={conexao} orgId={orgId} />
      <EnviosAutomaticos />
      <VisibilidadeDasConversas orgId={orgId} />
    </Pagina>
  )
}
