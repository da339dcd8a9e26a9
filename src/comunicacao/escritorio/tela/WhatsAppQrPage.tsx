/*
 * Puts together the office WhatsApp page: conversations, people, groups and connection, one tab at
 * a time. The address holds the tab, the open conversation and the filter that the notice sets, so
 * moving around means replacing its parameters through `trocar`. Rights are worked out once here
 * and passed down. Groups are read before people, because having any group is one of the reasons
 * to read the people; the two are then joined for the groups tab and for the notice about new
 * people.
 */
import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { CaixaDeConversas, type VistaDaCaixa } from '../../conversas/tela/CaixaDeConversas'
import { AbaDaConexao } from '../conexao/AbaDaConexao'
import { SeloDoConector } from '../conexao/SeloDoConector'
import { useEstadoDoConector } from '../conexao/useEstadoDoConector'
import { useGestaoDaConexao } from '../conexao/useGestaoDaConexao'
import * as direitos from '../direitos'
import { AbaDaAgenda } from './AbaDaAgenda'
import { AbaDosGrupos } from './AbaDosGrupos'
import { useGrupos, usePublicoDosGrupos } from './useGrupos'
import { usePessoasDoWhatsApp } from './usePessoasDoWhatsApp'

const ABAS = [
  { valor: 'conversas', rotulo: 'Conversas' },
  { valor: 'agenda', rotulo: 'Agenda' },
  { valor: 'grupos', rotulo: 'Grupos' },
  { valor: 'conexao', rotulo: 'Conexão' },
] as const

/**
 * A view without `mostra` applies no filter. `grupos` here narrows the conversation list and is
 * separate from the tab of the same name.
 */
const VISTAS: readonly VistaDaCaixa[] = [
  { valor: 'todas', rotulo: 'Todas' },
  { valor: 'por-ler', rotulo: 'Por ler', mostra: ({ naoLidas }) => naoLidas > 0 },
  { valor: 'grupos', rotulo: 'Grupos', mostra: ({ grupo }) => grupo },
]

/** Uma tela que manda para cá pode dizer que conversa abrir, no endereço ou no estado da navegação. */
function useConversaPedida() {
  const { state } = useLocation()
  const [parametros, trocar] = useParametrosDaUrl()
  // Router state has no type and is null on a direct visit, hence the cast and the optional
  // access.
  const pedida = (state as { conversa?: string } | null)?.conversa
  useEffect(() => {
    // Copies the request into the address, which from then on is the single source. `replace`
    // avoids an extra history entry, so going back does not land on the same page without the
    // conversation.
    if (pedida) trocar(comParametros({ conversa: pedida }), { replace: true })
  }, [pedida, trocar])
  // When the request came by navigation state, `conversa` is still empty on the first render and
  // is filled once the effect has run.
  return { conversa: parametros.get('conversa') ?? '', trocar }
}

export function WhatsAppQrPage() {
  const { ator } = useAuth()
  // Without an actor both rights are false, so the groups query reads nothing.
  const ehAdmin = !!ator && direitos.ehAdmin(ator)
  const podeCriarGrupo = !!ator && direitos.podeCriarGrupo(ator)
  const conector = useEstadoDoConector()
  const gestao = useGestaoDaConexao()
  // This is the bare id. The conversation box works with prefixed keys, so `abc` goes in as
  // `qr:abc` and loses the prefix again in `aoAbrir`.
  const { conversa, trocar } = useConversaPedida()

  // Administrators keep the connection tab even when `gestao.pode` is false; the server lets them
  // choose new managers once none is left.
  const abas = ABAS.filter(({ valor }) => valor !== 'conexao' || gestao.pode || ehAdmin)
  const [aba] = useVistaDaTela('aba', abas)
  const grupos = useGrupos({ ehAdmin, podeCriarGrupo })
  // Whole collections are read, so this waits for a reason: the people tab is open, or there is at
  // least one group whose new people must be counted. The second holds on every tab, since the
  // notice is shown on all of them.
  const leitura = usePessoasDoWhatsApp(aba === 'agenda' || grupos.data.length > 0)
  const comPublico = usePublicoDosGrupos(grupos.data, leitura)
  // Counts groups, not people: audiences with 0, 3 and 1 new people give 2.
  const gruposComGenteNova = comPublico.filter(({ publico }) => publico.novos > 0).length

  // Cada aba tem a sua busca e os seus filtros.
  const irPara = (nova: string) => trocar(new URLSearchParams(nova === 'conversas' ? {} : { aba: nova }))
  // Starts from fresh parameters, so `aba` and the filters of the tab being left are dropped. An
  // empty id leads to the same bare address `irPara` uses for the conversations.
  const abrirConversa = (id: string) => trocar(new URLSearchParams(id ? { conversa: id } : {}))
  const { estado, conectado } = conector

  return (
    <Pagina>
      {/* No celular, a conversa aberta fica com a tela toda. */}
      <div className={juntarClasses('flex flex-col gap-4', aba === 'conversas' && conversa && 'max-lg:hidden')}>
        <TituloDaPagina
          titulo="WhatsApp do escritório (QR)"
          subtitulo="Número próprio conectado pelo computador do escritório. Fora do expediente o número fica fora do ar e as mensagens esperam na fila."
          acoes={<SeloDoConector s={conector} />}
        />
        {gruposComGenteNova > 0 && (
          <Aviso
            gravidade="info"
            acoes={
              <Botao variante="escritorio" onClick={() => trocar(new URLSearchParams({ aba: 'grupos', novos: 'sim' }))}>
                ver
              </Botao>
            }
          >
            {gruposComGenteNova === 1
              ? '1 grupo tem gente nova fora'
              : `${gruposComGenteNova} grupos têm gente nova fora`}{' '}
            — gente do cadastro que combina com o grupo e nunca foi convidada.
          </Aviso>
        )}
        <Segmentos rotulo="O que mostrar" opcoes={abas} valor={aba} aoMudar={irPara} />
      </div>
      {aba === 'conversas' && (
        <CaixaDeConversas
          origens={['qr']}
          vistas={VISTAS}
          aberta={conversa && `qr:${conversa}`}
          aoAbrir={chave => trocar(comParametros({ conversa: chave.replace(/^qr:/, '') }))}
          dicaSemNenhuma={'Comece uma na aba "Agenda".'}
        />
      )}
      {aba === 'agenda' && (
        <AbaDaAgenda
          leitura={leitura}
          grupos={grupos.data}
          podeCriarGrupo={podeCriarGrupo}
          conector={estado}
          aoAbrirConversa={abrirConversa}
          aoCriarGrupo={() => irPara('grupos')}
        />
      )}
      {aba === 'grupos' && (
        <AbaDosGrupos
          grupos={comPublico}
          carregando={grupos.carregando}
          erro={grupos.erro}
          conectado={conectado}
          podeCriarGrupo={podeCriarGrupo}
          conector={estado}
          pediramSair={leitura.pediramSair}
          aoAbrirConversa={abrirConversa}
        />
      )}
      {aba === 'conexao' && <AbaDaConexao conector={conector} gestao={gestao} />}
    </Pagina>
  )
}
