/*
 * Lists the platform's clients and hosts the windows opened from the list. Each row joins three
 * readings, the environments, the implantations and the WhatsApp connections; the table waits for
 * the first two, while the third may arrive later. Row gestures and the checklist in the client's
 * record lead to the same actions: a window in aberta, a support entry in alvo, or a move to the
 * implantation section. The search and the id of the open record live in the screen's filters, not
 * in local state.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { DoorOpen, ListChecks, MessageCircle, Plus } from 'lucide-react'
import { useState } from 'react'
import { useConexoesDosAmbientes } from '@/comunicacao/atender/conexao/useConexoesDosAmbientes'
import type { StatusDaConexao } from '@/comunicacao/contratos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ambiente } from '@/sessao/tipos'
import { useNavegar } from '@/shell/inicio/navegar'
import { CLIENTE_ABERTO, enderecoDaSecao } from '../console/enderecoDaSecao'
import { useAmbientes } from '../console/useAmbientes'
import { useOndeEstou } from '../console/useOndeEstou'
import type { ResumoDaImplantacao } from '../implantacao/colecoes'
import { resumoDaImplantacao } from '../implantacao/resumo'
import { useImplantacoes } from '../implantacao/useImplantacoes'
import { type AmbienteAlvo, EntrarNoAmbiente } from '../suporte/EntrarNoAmbiente'
import { ClienteCriadoJanela } from './ClienteCriadoJanela'
import type { ItemDoChecklistDoCliente } from './checklist'
import type { ClienteCriado } from './criarNovoCliente'
import { FichaDoCliente } from './FichaDoCliente'
import { JanelaDoAcesso } from './JanelaDoAcesso'
import { JanelaDoNovoCliente } from './JanelaDoNovoCliente'
import { JanelaDoWhatsapp } from './JanelaDoWhatsapp'
import { situacaoDoCliente } from './situacaoDoCliente'
import { estadoDoWhatsapp } from './whatsappDoCliente'

/**
 * Only the type of the server function is imported, which gives the call its argument and result
 * types without bringing its code here. The deadline of 600,000 ms is ten minutes, as a single
 * call covers all the environments.
 */
const semearAmbiente = noServidor<typeof import('./servidor/semearAmbiente.funcao')>('semearAmbiente', {
  prazoMs: 600_000,
})

interface Cliente extends Ambiente {
  /**
   * Undefined when no implantation was found for this client; the menu then describes the action
   * as 'Iniciar'.
   */
  implantacao: ResumoDaImplantacao | undefined
  /** Nulo enquanto não se sabe. */
  whatsapp: StatusDaConexao | null | undefined
}

/**
 * What a row can ask for. Passing these down lets the columns and the menu stay outside the
 * component, without touching its state.
 */
interface Gestos {
  aoAbrir: (cliente: Ambiente) => void
  aoVerImplantacao: (cliente: Ambiente) => void
  aoConectarWhatsapp: (cliente: Ambiente) => void
  aoEntrar: (cliente: Ambiente) => void
}

/**
 * The same fallback serves the cell, the sorting and the search, so a client without a name is
 * shown and found by its id everywhere.
 */
const nomeDe = ({ nome, id }: Ambiente) => nome || id

/**
 * Null is tested before estadoDoWhatsapp because it means the connections are not known yet,
 * whereas undefined means they were read and this client has none recorded. The support entry is
 * left out for the environment the user is already in.
 */
const acoesDoCliente = (cliente: Cliente, estaAqui: boolean, gestos: Gestos): AcaoDoMenu[] => [
  {
    id: 'implantacao',
    rotulo: 'Implantação por links',
    descricao: cliente.implantacao ? 'Links, respostas e o que falta' : 'Iniciar',
    icone: <ListChecks aria-hidden size={16} />,
    aoClicar: () => gestos.aoVerImplantacao(cliente),
  },
  {
    id: 'whatsapp',
    rotulo: 'WhatsApp',
    descricao: cliente.whatsapp === null ? 'Não se sabe agora' : estadoDoWhatsapp(cliente.whatsapp).emPalavras,
    icone: <MessageCircle aria-hidden size={16} />,
    aoClicar: () => gestos.aoConectarWhatsapp(cliente),
  },
  ...(estaAqui
    ? []
    : [
        {
          id: 'entrar',
          rotulo: 'Entrar no sistema dele',
          descricao: 'Como suporte',
          icone: <DoorOpen aria-hidden size={16} />,
          aoClicar: () => gestos.aoEntrar(cliente),
        },
      ]),
]

function Implantacao({ cliente, aoAbrir }: { cliente: Cliente; aoAbrir: () => void }) {
  // Four outcomes: no implantation or one 'encerrada' gives a dash, 'concluida' gives plain text,
  // and the others give a button with percentage and phrase. The summary takes the current time,
  // so it may change between renders with the same data.
  const resumo = cliente.implantacao && resumoDaImplantacao(cliente.implantacao, agoraEmISO())
  if (!resumo || resumo.situacao === 'encerrada') return '—'
  if (resumo.situacao === 'concluida') return 'Concluída'
  return (
    <button type="button" onClick={aoAbrir} className="alvo text-left">
      <span className="font-medium text-marca-700 tabular-nums">{resumo.pctGeral}%</span>
      <span className="block text-xs text-slate-600">{resumo.frase}</span>
    </button>
  )
}

function Whatsapp({ status, aoAbrir }: { status: Cliente['whatsapp']; aoAbrir: () => void }) {
  // estadoDoWhatsapp is not given null, so it is turned into undefined here. The words that come
  // back are then not used, since the null case draws '…' below. The button works in either case:
  // connecting need not wait for the reading.
  const { texto, tom, dica } = estadoDoWhatsapp(status ?? undefined)
  return (
    <button type="button" title="Conectar ou trocar o WhatsApp deste cliente" onClick={aoAbrir} className="alvo">
      {status === null ? (
        '…'
      ) : (
        <Selo tom={tom} title={dica || undefined}>
          {texto}
        </Selo>
      )}
    </button>
  )
}

/**
 * Called at each render of the list, so the cells always hold the current gestos and ondeEstou.
 */
const colunas = (ondeEstou: string, gestos: Gestos): Coluna<Cliente>[] => [
  {
    key: 'nome',
    header: 'Cliente',
    sortable: true,
    accessor: nomeDe,
    render: cliente => (
      <div className="min-w-0 py-0.5">
        <span className="flex flex-wrap items-center gap-x-2">
          <button
            type="button"
            title={nomeDe(cliente)}
            onClick={() => gestos.aoAbrir(cliente)}
            className="max-w-full truncate text-left font-medium text-marca-700 hover:underline"
          >
            {nomeDe(cliente)}
          </button>
          {cliente.id === ondeEstou && (
            <Selo tom="info" semPonto>
              você está aqui
            </Selo>
          )}
        </span>
        <span className="block truncate text-xs text-slate-600">
          <span className="font-mono">{cliente.id}</span>
          {cliente.adminEmail && ` · ${cliente.adminEmail}`}
        </span>
      </div>
    ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // Gives the column the same words the badge shows, so sorting follows the text on screen and
    // not how serious the situation is.
    accessor: cliente => situacaoDoCliente(cliente, cliente.implantacao, agoraEmISO()).texto,
    render: cliente => {
      const { texto, tom } = situacaoDoCliente(cliente, cliente.implantacao, agoraEmISO())
      return <Selo tom={tom}>{texto}</Selo>
    },
  },
  {
    key: 'implantacao',
    header: 'Implantação',
    render: cliente => <Implantacao cliente={cliente} aoAbrir={() => gestos.aoVerImplantacao(cliente)} />,
  },
  {
    key: 'whatsapp',
    header: 'WhatsApp',
    render: cliente => <Whatsapp status={cliente.whatsapp} aoAbrir={() => gestos.aoConectarWhatsapp(cliente)} />,
  },
  {
    key: 'acoes',
    header: <span className="sr-only">Ações</span>,
    align: 'right',
    // The comparison that shows 'você está aqui' in the first column also takes the support entry
    // out of this menu; the two should change together.
    render: cliente => (
      <MenuDeAcoes
        rotulo="Ações"
        rotuloAcessivel={`Ações de ${nomeDe(cliente)}`}
        variante="escritorio"
        itens={acoesDoCliente(cliente, cliente.id === ondeEstou, gestos)}
      />
    ),
  },
]

/**
 * Asks first, then has the server fill in the missing settings and puts the result into words. It
 * runs inside gravar, which receives the returned phrase.
 */
async function aplicarPadroesEmTodos(): Promise<string | null> {
  const pode = await pedirConfirmacao({
    titulo: 'Aplicar as configurações padrão em todos os ambientes?',
    tom: 'atencao',
    mensagem:
      'Só cria o que estiver faltando — nada que o cliente já ajustou é alterado.\n\nO sistema já faz isso sozinho toda madrugada; isto aqui é para aplicar agora.',
    detalhes: [
      { rotulo: 'Alcance', valor: 'todos os ambientes' },
      { rotulo: 'O que muda', valor: 'só o que estiver faltando' },
    ],
    confirmar: 'Aplicar agora',
    cancelar: 'Esperar a madrugada',
  })
  // Giving up leaves before the server is called, with null in place of a phrase.
  if (!pode) return null
  const { ambientes, resultado } = await semearAmbiente({ forcar: true })
  // Only environments where something was created are named. With results a: ['x'] and b: [], the
  // phrase says 1 completed and names a; if every criados is empty, it gives the total from
  // ambientes instead.
  const completados = resultado.filter(({ criados }) => criados.length > 0).map(({ orgId }) => orgId)
  return completados.length
    ? `${completados.length} ambiente(s) completados: ${completados.join(', ')}.`
    : `Tudo em dia: os ${ambientes} ambientes já estão completos.`
}

/**
 * One value for the three windows, so two of them cannot be open at once. 'novo' has no client
 * yet; the other two require one, and the type gives access to it only after janela has been
 * checked.
 */
type Aberta = { janela: 'novo' } | { janela: 'acesso' | 'whatsapp'; cliente: Ambiente } | null

/** Os clientes da plataforma: criar um, mandar o acesso, e ver o que falta a cada um. */
export function ClientesDaPlataforma() {
  const { ator } = useAuth()
  const ondeEstou = useOndeEstou()
  const navegar = useNavegar()
  const { ambientes, erro: erroDosAmbientes } = useAmbientes()
  const { implantacoes, erro: erroDasImplantacoes } = useImplantacoes()
  const conexoes = useConexoesDosAmbientes()
  // An empty CLIENTE_ABERTO means that no record is open. The same key carries the client's id in
  // the address of the implantation section.
  const [{ busca, [CLIENTE_ABERTO]: aberto }, filtrar] = useFiltrosDaTela({ busca: '', [CLIENTE_ABERTO]: '' })
  const [aberta, setAberta] = useState<Aberta>(null)
  // Kept apart from aberta because it carries the result of the creation, which must outlive the
  // window that produced it.
  const [criado, setCriado] = useState<ClienteCriado | null>(null)
  const [alvo, setAlvo] = useState<AmbienteAlvo | null>(null)
  // This gravar serves only the default settings action, hence an error phrase that speaks of
  // them.
  const { gravar, gravando } = useGravacao({
    frase: (falha, fazia) => mensagemDeErro(falha, fazia, 'Erro ao aplicar as configurações.'),
  })
  // If both readings failed, only the error of the environments is shown. The connections do not
  // take part, as the list is usable without them.
  const erro = erroDosAmbientes ?? erroDasImplantacoes
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os clientes')} />
  // Must stay below the hooks, which have to run at every render, and above the join, which calls
  // implantacoes.get. Showing rows sooner would make every client look as if it had no
  // implantation.
  if (!ambientes || !implantacoes) return <Esqueleto linhas={6} altura="h-12" />

  // whatsapp ends up in one of three states: null for everyone while the map is null, undefined
  // for a client missing from a loaded map, and otherwise the status found.
  const clientes = ambientes.map(ambiente => ({
    ...ambiente,
    implantacao: implantacoes.get(ambiente.id),
    whatsapp: conexoes.mapa === null ? null : conexoes.mapa[ambiente.id],
  }))
  const achados = clientes.filter(cliente => textoCasa(busca, nomeDe(cliente), cliente.id, cliente.adminEmail ?? ''))
  // Looked up among all clients and not in achados, so a search that hides the row does not close
  // its record. An id that matches no client opens nothing.
  const naFicha = clientes.find(({ id }) => id === aberto)
  const verImplantacao = (id: string) => navegar(enderecoDaSecao('implantacao', { [CLIENTE_ABERTO]: id }))
  // motivo is added only for a demonstration environment; for the others the spread adds no key at
  // all.
  const entrar = (cliente: Ambiente) =>
    setAlvo({
      orgId: cliente.id,
      nome: nomeDe(cliente),
      ...(cliente.demonstracao && { motivo: 'demonstracao' }),
    })
  const gestos: Gestos = {
    aoAbrir: ({ id }) => filtrar({ [CLIENTE_ABERTO]: id }),
    aoVerImplantacao: ({ id }) => void verImplantacao(id),
    aoConectarWhatsapp: cliente => setAberta({ janela: 'whatsapp', cliente }),
    aoEntrar: entrar,
  }
  const fecharFicha = () => filtrar({ [CLIENTE_ABERTO]: '' })
  // What each checklist target does. The Record makes a new target without an action fail to
  // compile. The record window passes back only the target's name, and the client is supplied
  // where agir is called.
  const agir: Record<ItemDoChecklistDoCliente['alvo'], (cliente: Ambiente) => void> = {
    convite: cliente => setAberta({ janela: 'acesso', cliente }),
    entrar,
    implantacao: ({ id }) => void verImplantacao(id),
    whatsapp: cliente => setAberta({ janela: 'whatsapp', cliente }),
  }
  const fechar = () => setAberta(null)
  // The client's record steps aside while aberta or alvo is set, but its id stays in the filters,
  // so closing the WhatsApp or access window brings it back without another click. The buttons for
  // default settings and for a new client are not drawn for a user with soAtende. The WhatsApp
  // window gets conexoes.recarregar so that a change made there can reach the rows.
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={busca} aoMudar={texto => filtrar({ busca: texto })} placeholder="Buscar cliente…" />
        }
        mostrando={achados.length}
        total={clientes.length}
        nomeDoItem={['cliente', 'clientes']}
        acoes={
          !ator?.soAtende && (
            <>
              <Botao variante="secundario" disabled={gravando} onClick={() => gravar(aplicarPadroesEmTodos)}>
                Aplicar configurações padrão
              </Botao>
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta({ janela: 'novo' })}>
                Novo cliente
              </Botao>
            </>
          )
        }
      />
      <DataTable
        noEndereco
        columns={colunas(ondeEstou, gestos)}
        data={achados}
        getRowId={({ id }) => id}
        emptyMessage={busca ? 'Nenhum cliente com esse nome.' : 'Nenhum cliente ainda.'}
      />
      {naFicha && !aberta && !alvo && (
        <FichaDoCliente
          cliente={naFicha}
          implantacao={naFicha.implantacao ?? null}
          whatsapp={naFicha.whatsapp?.conectado ?? null}
          aoAgir={acao => agir[acao](naFicha)}
          aoFechar={fecharFicha}
        />
      )}
      {aberta?.janela === 'novo' && (
        <JanelaDoNovoCliente
          aoFechar={fechar}
          aoCriar={feito => {
            // The creation window gives way to the outcome window. feito holds the invitation
            // text, and this state is where the list keeps it until the outcome is closed.
            fechar()
            setCriado(feito)
          }}
        />
      )}
      {aberta?.janela === 'acesso' && <JanelaDoAcesso cliente={aberta.cliente} aoFechar={fechar} />}
      {aberta?.janela === 'whatsapp' && (
        <JanelaDoWhatsapp cliente={aberta.cliente} aoMudar={conexoes.recarregar} aoFechar={fechar} />
      )}
      {criado && (
        <ClienteCriadoJanela
          feito={criado}
          aoFechar={() => setCriado(null)}
          abrirFicha={id => {
            // The record hides only for aberta and alvo, not for criado, so without this line it
            // would open together with the outcome window.
            setCriado(null)
            filtrar({ [CLIENTE_ABERTO]: id })
          }}
          abrirImplantacao={id => void verImplantacao(id)}
        />
      )}
      <EntrarNoAmbiente alvo={alvo} aoFechar={() => setAlvo(null)} />
    </>
  )
}
