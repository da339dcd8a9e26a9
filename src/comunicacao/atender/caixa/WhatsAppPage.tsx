import { MessageCircle, Plus } from 'lucide-react'
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { descreverPeriodo } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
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
import { useConversasDaCaixa } from '../../conversas/useConversasDaCaixa'
import { useConexaoWhatsApp } from '../conexao/useConexaoWhatsApp'
import { ConversaAberta } from './ConversaAberta'
import { filtrarConversas, VISTAS_DA_CAIXA } from './filtrarConversas'
import { NovaConversa } from './NovaConversa'

function SeloDaConexao({ status }: { status: StatusDaConexao | null }) {
  if (!status?.conectado) return <Selo tom="atencao">Não conectado</Selo>
  return (
    <Selo
      tom={status.ensaio ? 'info' : 'ok'}
    >{`${status.ensaio ? 'Ensaio' : 'Conectado'} · ${status.numeroExibicao}`}</Selo>
  )
}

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
  const { status, carregando: lendoConexao } = useConexaoWhatsApp(orgId)
  const [parametros, trocar] = useParametrosDaUrl()
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const [vista, setVista] = useVistaDaTela('vista', VISTAS_DA_CAIXA)
  const [nova, setNova] = useState(false)

  const abertaId = parametros.get('conversa') ?? ''
  const abrir = (conversa: string) => trocar(comParametros({ conversa }))
  const { conversas, janelaCheia, carregando, erro } = useConversasDaCaixa('oficial', { periodo, abertaId })
  const visiveis = filtrarConversas(conversas, { vista, busca, uid: uid ?? '', abertaId })
  const aberta = conversas.find(({ conversaId }) => conversaId === abertaId)

  const lista = (
    <>
      <div className="flex flex-col gap-2 border-b border-slate-200 p-3">
        <CaixaDeBusca valor={busca} onChange={texto => mudar({ busca: texto })} placeholder="Nome ou telefone" />
        <Segmentos rotulo="Quais conversas" valor={vista} opcoes={VISTAS_DA_CAIXA} onChange={setVista} />
        <details>
          <summary className="cursor-pointer text-sm text-slate-600">Período: {descreverPeriodo(periodo)}</summary>
          <PeriodoRapido className="mt-2" valor={periodo} onChange={setPeriodo} />
        </details>
      </div>
      <nav aria-label="Conversas" className="min-h-0 flex-1 overflow-y-auto">
        {carregando && !conversas.length && (
          <div className="p-3">
            <Esqueleto linhas={6} altura="h-12" />
          </div>
        )}
        {visiveis.map(conversa => (
          <LinhaDaConversa
            key={conversa.chave}
            conversa={conversa}
            aberta={conversa.conversaId === abertaId}
            aoAbrir={() => abrir(conversa.conversaId)}
          />
        ))}
        {!carregando && !visiveis.length && (
          <Vazio
            titulo={conversas.length ? 'Nenhuma conversa neste filtro' : 'Nenhuma conversa ainda'}
            dica={
              conversas.length
                ? 'Veja em "Todas", ou escolha um período maior.'
                : 'Aqui aparecem as que estão com você, com o seu setor ou na fila.'
            }
          />
        )}
        {janelaCheia && (
          <p className="p-3 text-center text-xs text-slate-600">
            Há mais conversas do que cabem aqui. Encurte o período para ver as mais antigas.
          </p>
        )}
      </nav>
    </>
  )

  return (
    <Pagina>
      <div className={abertaId ? 'max-lg:hidden' : undefined}>
        <TituloDaPagina
          acoes={
            <>
              {!lendoConexao && <SeloDaConexao status={status} />}
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setNova(true)}>
                Nova conversa
              </Botao>
            </>
          }
        />
      </div>
      {!lendoConexao && !status?.conectado && <AvisoSemConexao />}
      {erro && <Aviso gravidade="impede">{mensagemDeErro(erro, 'ler as conversas')}</Aviso>}
      <DuasColunas
        lista={lista}
        aberta={abertaId !== ''}
        conversa={
          aberta ? (
            <ConversaAberta
              key={aberta.conversaId}
              conversa={aberta}
              conectado={status?.conectado === true}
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
            setNova(false)
            abrir(id)
          }}
        />
      )}
    </Pagina>
  )
}
