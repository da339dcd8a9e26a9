/*
 * Lists the portal's requests for the team and opens one at a time over the list. The chosen view
 * decides the query; the records are then read, limited to the company and sorted, and after that
 * narrowed by view, by type and by search. The open request lives in the address, while the desk
 * registration and settings windows live in local state. Changing between the views of open
 * requests keeps the same query restrictions and just filters the result again.
 */
import { onde } from '@nuvem/cliente/banco'
import { Plus, Settings2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { dataHoraBr, formatarHoras, quantidadeComNome } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { resumoDosDados } from '../dadosDoPedido'
import { nomeDoTipo } from '../especies'
import {
  ESTADOS_NA_FILA,
  estatisticasDosPedidos,
  lerPedidosDoPortal,
  ordenarPedidosDoPortal,
  pedidoNaVisao,
  rotuloDoPrazo,
  VISOES_DA_FILA,
} from '../fila'
import { type PedidoDoPortal, TIPOS_DE_PEDIDO } from '../tipos'
import { ConfigDosPedidos } from './ConfigDosPedidos'
import { PainelDoPedido } from './PainelDoPedido'
import { RegistrarNoBalcao } from './RegistrarNoBalcao'
import { usePodeNosPedidos } from './usePodeNosPedidos'

/**
 * Serves both as the starting value and as what the clear button puts back, so a new filter has to
 * be added here too.
 */
const SEM_FILTROS = { busca: '', tipo: '' }
const VISOES = VISOES_DA_FILA.map(({ id, rotulo }) => ({ valor: id, rotulo }))
const OPCOES_DE_TIPO = TIPOS_DE_PEDIDO.map(id => ({ id, nome: nomeDoTipo(id) }))
/**
 * The keys are the tones that rotuloDoPrazo can return.
 */
const COR_DO_PRAZO = { grave: 'font-semibold text-red-700', atencao: 'font-semibold text-amber-800', neutro: '' }
/**
 * Title and hint for an empty list, in that order, since the page takes them apart by position.
 * The keys are the view ids, and a new view without an entry here fails to compile.
 */
const NADA = {
  abertos: ['Nenhum pedido em aberto', 'O que os colaboradores pedirem pelo portal aparece aqui na hora.'],
  novos: ['Nenhum pedido novo', 'Todos os que chegaram já foram abertos.'],
  vencidos: ['Nenhum pedido vencido', 'Todos estão dentro do prazo.'],
  meus: ['Nenhum pedido com você', 'Abra um pedido e aperte "Assumir" para cuidar dele.'],
  respondidos: ['Nenhum pedido encerrado neste período', 'Mude o período para ver os mais antigos.'],
} as const

function Prazo({ pedido, hoje }: { pedido: PedidoDoPortal; hoje: string }) {
  // A closed request shows when it was decided instead of its deadline, which matches the header
  // that the column takes in that view. A dash stands for a missing date.
  if (!pedido.aberto) return dataHoraBr(pedido.decididoEm) || '—'
  const { texto, tom } = rotuloDoPrazo(pedido, hoje)
  return <span className={COR_DO_PRAZO[tom]}>{texto || '—'}</span>
}

/**
 * Built by a function because the deadline cells need today and one header changes with the view.
 */
const colunasDaFila = (hoje: string, encerrados: boolean): Coluna<PedidoDoPortal>[] => [
  {
    key: 'pessoa',
    header: 'Pessoa',
    cede: { peso: 2, minimoPx: 160 },
    render: ({ funcionarioNome, funcao, postoNome }) => (
      <ComApoio apoio={[[funcao, postoNome].filter(Boolean).join(' · ') || '—']}>
        <span title={funcionarioNome}>{funcionarioNome}</span>
      </ComApoio>
    ),
  },
  {
    key: 'tipo',
    header: 'Pedido',
    cede: { peso: 3, minimoPx: 200 },
    render: ({ tipo, urgente, aberto, dados, nomes, protocolo }) => {
      // The summary is cut at two lines on screen, so its full text also goes in the title. When
      // it is empty the filter leaves just the number, with no stray separator.
      const resumo = resumoDosDados(tipo, dados, nomes)
      return (
        <ComApoio
          apoio={[
            <span key="resumo" title={resumo} className="line-clamp-2">
              {[resumo, `nº ${protocolo}`].filter(Boolean).join(' · ')}
            </span>,
          ]}
        >
          {nomeDoTipo(tipo)}
          {urgente && aberto && <strong className={`ml-2 ${corDoTexto.grave}`}>Urgente</strong>}
        </ComApoio>
      )
    },
  },
  {
    key: 'estado',
    header: 'Situação',
    render: ({ estado }) => <Selo tom={ESTADOS_NA_FILA[estado].tom}>{ESTADOS_NA_FILA[estado].rotulo}</Selo>,
  },
  {
    key: 'prazo',
    header: encerrados ? 'Encerrado em' : 'Prazo',
    render: pedido => <Prazo pedido={pedido} hoje={hoje} />,
  },
  {
    key: 'responsavel',
    header: 'Com quem',
    cede: { peso: 1, minimoPx: 110 },
    render: ({ responsavelNome }) => responsavelNome || <span className="text-slate-500">Ninguém ainda</span>,
  },
]

/**
 * The same request as a single block, for DataTable to use in place of a row. It shares Prazo and
 * the state labels with the columns, so a change there reaches both.
 */
const CartaoDoPedido = ({ pedido, hoje }: { pedido: PedidoDoPortal; hoje: string }) => {
  const { estado, tipo, funcionarioNome, dados, nomes, urgente, aberto } = pedido
  return (
    <div className="flex flex-col gap-1 text-sm">
      <div className="flex items-start justify-between gap-3">
        <span className="font-medium text-marca-700">{funcionarioNome}</span>
        <span className="shrink-0">
          <Selo tom={ESTADOS_NA_FILA[estado].tom}>{ESTADOS_NA_FILA[estado].rotulo}</Selo>
        </span>
      </div>
      <span>
        {nomeDoTipo(tipo)}
        {urgente && aberto && <strong className={`ml-2 ${corDoTexto.grave}`}>Urgente</strong>}
      </span>
      <span className="line-clamp-2 text-slate-600">{resumoDosDados(tipo, dados, nomes)}</span>
      <Prazo pedido={pedido} hoje={hoje} />
    </div>
  )
}

/**
 * Receives the company's requests of the period before view, type and search are applied, so the
 * numbers do not move while someone searches. Requests from the period that are still open are in
 * the list too: they count for the most asked type and the reopened ones, but not for the
 * answered.
 */
function NumerosDoPeriodo({ pedidos }: { pedidos: readonly PedidoDoPortal[] }) {
  const { respondidos, recusados, reabertos, medianaHoras, maisPedido } = estatisticasDosPedidos(pedidos)
  return (
    <Indicadores
      itens={[
        { rotulo: 'Respondidos', valor: respondidos, apoio: `${recusados} não atendidos` },
        { rotulo: 'Tempo até a resposta', valor: formatarHoras(medianaHoras), apoio: 'metade saiu antes disso' },
        { rotulo: 'Abertos de novo', valor: reabertos },
        {
          rotulo: 'O que mais se pede',
          valor: maisPedido ? nomeDoTipo(maisPedido.tipo) : '—',
          apoio: maisPedido && quantidadeComNome(maisPedido.quantos, 'pedido', 'pedidos'),
        },
      ]}
    />
  )
}

export function PedidosDoPortalPage() {
  const { uid } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const pode = usePodeNosPedidos()
  const quadro = useQuadroDaEquipe()
  const [visao, setVisao] = useVistaDaTela('fila', VISOES)
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  // The id in the address is what opens the panel, so a link or a reload can bring the same
  // request back. An empty value means none is open.
  const aberto = endereco.get('pedido')
  // Uma entrada no histórico: no celular o pedido cobre a tela, e o botão de voltar devolve a fila.
  const abrir = (pedido: string) => trocarEndereco(comParametros({ pedido }))
  // Replaces the entry instead of adding one; otherwise the back button would reopen the request
  // just closed.
  const fechar = () => trocarEndereco(comParametros({ pedido: '' }), { replace: true })
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [janela, setJanela] = useState<'balcao' | 'config' | null>(null)
  const hoje = useHoje()
  const encerrados = visao === 'respondidos'
  const { de, ate } = limitesDoPeriodo(periodo)
  // Open requests are fetched with no date limit, so an old one still waiting is not missed. The
  // closed view is limited by the day of creation, not of decision, and does not ask for closed
  // ones: the open ones that come along are dropped later by pedidoNaVisao and serve the period's
  // numbers.
  const restricoes = encerrados
    ? [onde('criadoEm', '>=', de), onde('criadoEm', '<=', ate)]
    : [onde('aberto', '==', true)]
  const { data, carregando, erro } = useCollection('portal_pedidos', ...restricoes)

  // Kept between renders because reading, filtering and sorting the whole list need not be
  // repeated on each key typed in the search. It is redone when the requests, the staff records or
  // the company test change.
  const daEmpresa = useMemo(() => {
    const fichas = mapaPorId(quadro.data)
    // De quem já não tem ficha, o pedido continua na fila.
    const ehDaqui = ({ funcionarioId }: PedidoDoPortal) => {
      // The company is taken from the person's staff record, not from the request, hence the map
      // by id.
      const ficha = fichas.get(funcionarioId)
      return !ficha || pertenceEmpresa(ficha.empresaId)
    }
    // Reading comes first because the company filter and the sort count on the fields it fills in.
    return ordenarPedidosDoPortal(lerPedidosDoPortal(data).filter(ehDaqui))
  }, [data, quadro.data, pertenceEmpresa])
  // Kept apart from the filtered list below: its length is the total shown beside the filters, and
  // it tells an empty view from a search that found nothing.
  const daVisao = daEmpresa.filter(pedido => pedidoNaVisao(pedido, visao, hoje, uid))
  // An empty type lets them all through. The search looks at the type's displayed name and the
  // summary, so people can type the words they see in the list.
  const visiveis = daVisao.filter(
    ({ tipo, dados, nomes, funcionarioNome, protocolo, postoNome }) =>
      (!filtros.tipo || tipo === filtros.tipo) &&
      textoCasa(
        filtros.busca,
        funcionarioNome,
        protocolo,
        postoNome,
        nomeDoTipo(tipo),
        resumoDosDados(tipo, dados, nomes),
      ),
  )
  const opcoes = VISOES.map(({ valor, rotulo }) => {
    // In the closed view the loaded records are those of a period, not the open queue, so counts
    // for the other views would be wrong and are left out. Elsewhere a request may count in
    // several views: with 12 open, 3 of them 'enviado', the labels read "Em aberto (12)" and
    // "Novos (3)". A zero shows no number.
    const quantos = encerrados ? 0 : daEmpresa.filter(pedido => pedidoNaVisao(pedido, valor, hoje, uid)).length
    return { valor, rotulo: quantos ? `${rotulo} (${quantos})` : rotulo }
  })
  const [titulo, dica] = NADA[visao]

  // The panel is keyed by the request id, so moving to another one mounts a new panel and no image
  // or half-written state passes from one to the next. It sits outside the loading and error
  // branches, so it can open from the address before the list is ready, and shows a request even
  // if the current view does not list it.
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="O que os colaboradores pedem pelo portal, e a resposta de cada um."
        acoes={
          <>
            {pode.configurar && (
              <Botao
                variante="secundario"
                icone={<Settings2 aria-hidden size={16} />}
                onClick={() => setJanela('config')}
              >
                Ajustes
              </Botao>
            )}
            {pode.responder && (
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setJanela('balcao')}>
                Registrar no balcão
              </Botao>
            )}
          </>
        }
      />
      <Segmentos rotulo="Pedidos" valor={visao} opcoes={opcoes} aoMudar={setVisao} />
      {encerrados && (
        <AntesDaLista titulo="Período e números">
          <PeriodoRapido valor={periodo} aoMudar={setPeriodo} complemento="pelo dia em que se pediu" />
          {!carregando && <NumerosDoPeriodo pedidos={daEmpresa} />}
        </AntesDaLista>
      )}
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os pedidos')} />
      ) : carregando ? (
        <Esqueleto linhas={8} altura="h-14" />
      ) : (
        <>
          <FiltrosDaLista
            busca={
              <CaixaDeBusca
                valor={filtros.busca}
                aoMudar={busca => mudar({ busca })}
                placeholder="Nome, número ou assunto"
              />
            }
            filtros={[
              { rotulo: 'Tipo', valor: filtros.tipo, opcoes: OPCOES_DE_TIPO, aoMudar: tipo => mudar({ tipo }) },
            ]}
            mostrando={visiveis.length}
            total={daVisao.length}
            nomeDoItem={['pedido', 'pedidos']}
            aoLimpar={() => mudar(SEM_FILTROS)}
          />
          <DataTable
            noEndereco
            columns={colunasDaFila(hoje, encerrados)}
            data={visiveis}
            getRowId={({ id }) => id}
            aoAbrir={({ id }) => abrir(id)}
            cartao={pedido => <CartaoDoPedido pedido={pedido} hoje={hoje} />}
            classeDaLinha={({ id }) => id === aberto && 'bg-marca-50'}
            emptyMessage={
              daVisao.length ? (
                <Vazio titulo="Nenhum pedido assim" dica="Mude a busca ou o tipo." />
              ) : (
                <Vazio titulo={titulo} dica={dica} />
              )
            }
          />
        </>
      )}
      {aberto && <PainelDoPedido key={aberto} id={aberto} aoFechar={fechar} />}
      {janela === 'balcao' && (
        <RegistrarNoBalcao
          aoFechar={() => setJanela(null)}
          aoRegistrar={id => {
            // The registration window gives way to the panel of the new request, opened through
            // the address just as a click on a row would do.
            setJanela(null)
            abrir(id)
          }}
        />
      )}
      {janela === 'config' && <ConfigDosPedidos aoFechar={() => setJanela(null)} />}
    </Pagina>
  )
}
