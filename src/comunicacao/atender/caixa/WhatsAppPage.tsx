/*
 * Shows the official WhatsApp inbox: the conversation list on one side, the open conversation on
 * the other, with the state of the connection above. The id of the open conversation lives in the
 * URL; the period and that id go to the reading hook, and its result passes through the view and
 * search filter to become the rows. Clicking a row, going back and finishing a new conversation
 * all change the same URL parameter, and the rest follows from it.
 */
import { MessageCircle, Plus } from 'lucide-react'
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import type { StatusDaConexao } from '../../contratos'
import { DuasColunas } from '../../conversas/tela/DuasColunas'
import { LinhaDaConversa } from '../../conversas/tela/LinhaDaConversa'
import { ListaDaCaixa } from '../../conversas/tela/ListaDaCaixa'
import { useConversasDaCaixa } from '../../conversas/useConversasDaCaixa'
import { useConexaoWhatsApp } from '../conexao/useConexaoWhatsApp'
import { ConversaAberta } from './ConversaAberta'
import { filtrarConversas, VISTAS_DA_CAIXA } from './filtrarConversas'
import { NovaConversa } from './NovaConversa'

/**
 * Rehearsal mode counts as connected, so the disconnected case is ruled out first; after that
 * ensaio changes just the tone and the word before the number.
 */
function SeloDaConexao({ status }: { status: StatusDaConexao }) {
  if (!status.conectado) return <Selo tom="atencao">Não conectado</Selo>
  return (
    <Selo
      tom={status.ensaio ? 'info' : 'ok'}
    >{`${status.ensaio ? 'Ensaio' : 'Conectado'} · ${status.numeroExibicao}`}</Selo>
  )
}

/**
 * Everyone gets the explanation, but the link to the connection screen is rendered for an Admin
 * alone.
 */
const AvisoSemConexao = () => {
  const { ator } = useAuth()
  return (
    <Aviso
      acoes={ator && temPapel(ator, 'Admin') && <LinkDeRota to="/app/conexao-whatsapp">Conectar o número</LinkDeRota>}
    >
      WhatsApp ainda não conectado — o Admin precisa concluir a conexão com a Meta.
    </Aviso>
  )
}

export function WhatsAppPage() {
  const { orgId, uid } = useAuth()
  const { status } = useConexaoWhatsApp(orgId)
  // Sem a resposta não se sabe: quem envia ouve-o do servidor.
  const semConexao = !!status && !status.conectado
  const [parametros, trocar] = useParametrosDaUrl()
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const [vista, setVista] = useVistaDaTela('vista', VISTAS_DA_CAIXA)
  const [nova, setNova] = useState(false)

  // An empty string means that no conversation is open; abrir('') is therefore how the page
  // returns to the list.
  const abertaId = parametros.get('conversa') ?? ''
  const abrir = (conversa: string) => trocar(comParametros({ conversa }))
  const { conversas, janelaCheia, carregando, erro } = useConversasDaCaixa('oficial', { periodo, abertaId })
  const visiveis = filtrarConversas(conversas, { vista, busca, uid: uid ?? '', abertaId })
  // Searched in the full set rather than in visiveis, so a search that hides the row does not
  // close the conversation being read.
  const aberta = conversas.find(({ conversaId }) => conversaId === abertaId)

  // The loading state is used when there are no rows at all; with some already present they stay
  // visible. The empty message waits until there is neither loading nor error, and its wording
  // depends on the unfiltered set: 12 conversations filtered down to 0 say "Nenhuma conversa neste
  // filtro", while 0 read say "Nenhuma conversa ainda". Its clear action resets the search and
  // leaves the view and the period alone.
  const lista = (
    <ListaDaCaixa
      busca={busca}
      aoBuscar={texto => mudar({ busca: texto })}
      vistas={VISTAS_DA_CAIXA}
      vista={vista}
      aoEscolherVista={setVista}
      periodo={periodo}
      aoMudarPeriodo={setPeriodo}
      esperando={carregando && !conversas.length}
      janelaCheia={janelaCheia}
    >
      {visiveis.map(conversa => (
        <LinhaDaConversa
          key={conversa.chave}
          conversa={conversa}
          aberta={conversa.conversaId === abertaId}
          aoAbrir={() => abrir(conversa.conversaId)}
        />
      ))}
      {!carregando && !erro && !visiveis.length && (
        <Vazio
          aoLimpar={busca ? () => mudar({ busca: '' }) : undefined}
          titulo={conversas.length ? 'Nenhuma conversa neste filtro' : 'Nenhuma conversa ainda'}
          dica={
            conversas.length
              ? 'Veja em "Todas", ou escolha um período maior.'
              : 'Aqui aparecem as que estão com você, com o seu setor ou na fila.'
          }
        />
      )}
    </ListaDaCaixa>
  )

  // Below the lg breakpoint the title gives way to the open conversation. The key on
  // ConversaAberta remounts it when another conversation is chosen, so its local state does not
  // carry over. While the connection status is unknown, conectado is passed as true. "Not in your
  // view" is shown when loading has ended and the id in the URL still matches nothing; before that
  // the neutral invitation appears.
  return (
    <Pagina>
      <div className={abertaId ? 'max-lg:hidden' : undefined}>
        <TituloDaPagina
          acoes={
            <>
              {status && <SeloDaConexao status={status} />}
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setNova(true)}>
                Nova conversa
              </Botao>
            </>
          }
        />
      </div>
      {semConexao && <AvisoSemConexao />}
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as conversas')} />}
      <DuasColunas
        lista={lista}
        aberta={abertaId !== ''}
        conversa={
          aberta ? (
            <ConversaAberta
              key={aberta.conversaId}
              conversa={aberta}
              conectado={!semConexao}
              aoVoltar={() => abrir('')}
            />
          ) : (
            <Vazio
              icone={<MessageCircle />}
              titulo={abertaId && !carregando ? 'Esta conversa não está à sua vista' : 'Escolha uma conversa'}
              dica={
                abertaId && !carregando
                  ? 'Ela é de outro setor ou de outra pessoa. Um administrador pode encaminhá-la a você.'
                  : undefined
              }
            />
          )
        }
      />
      {nova && (
        <NovaConversa
          aoFechar={() => setNova(false)}
          aoAbrir={id => {
            // The window is local state, separate from the URL, so opening the conversation would
            // not close it by itself.
            setNova(false)
            abrir(id)
          }}
        />
      )}
    </Pagina>
  )
}
