/*
 * Lists the tickets of a period and lets the person filter them, open one or, as a client, create
 * one. Tickets, posts and clients are read separately and joined into rows, which are then
 * narrowed by the filters. A second read looks for open tickets outside the period, so that old
 * ones can be announced above the list. The drawer is chosen by an id in local state, while the
 * new ticket window can be opened by the button or by the address parameters.
 */
import { onde } from '@nuvem/cliente/banco'
import { MessageSquare } from 'lucide-react'
import { useState } from 'react'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { ChamadoAberto } from './ChamadoAberto'
import { type Chamado, STATUS_DO_CHAMADO, STATUS_EM_ABERTO } from './chamado'
import { JanelaDoChamado } from './JanelaDoChamado'

const DIAS_DE_SEMPRE = 30
/**
 * Serves both as the starting state and as what the clear button restores, so a new filter needs
 * its blank value here.
 */
const SEM_FILTROS = { busca: '', posto: '', status: '' }

/**
 * The ticket stores ids; the row adds the names that the columns, the filters and the search work
 * with.
 */
export interface LinhaDoChamado extends Chamado {
  posto: string
  cliente: string
}

const COLUNAS: Coluna<LinhaDoChamado>[] = [
  {
    key: 'titulo',
    header: 'Chamado',
    sortable: true,
    accessor: ({ titulo }) => titulo,
    cede: { peso: 2, minimoPx: 220 },
    render: ({ titulo, resposta }) => <ComApoio apoio={[resposta && `Resposta: ${resposta}`]}>{titulo}</ComApoio>,
  },
  {
    key: 'posto',
    header: 'Posto',
    sortable: true,
    accessor: ({ posto }) => posto,
    render: ({ posto, cliente }) => <ComApoio apoio={[cliente]}>{posto}</ComApoio>,
  },
  {
    key: 'criadoEm',
    header: 'Aberto em',
    sortable: true,
    // Sorting uses the instant and not the formatted text, where 02/10 would come before 30/09. A
    // ticket with no date counts as zero.
    accessor: ({ criadoEm }) => criadoEm?.toMillis() ?? 0,
    render: ({ criadoEm }) => dataHoraBr(criadoEm),
  },
  {
    key: 'status',
    header: 'Situação',
    sortable: true,
    accessor: ({ status }) => status,
    render: ({ status }) => <Selo tom={STATUS_DO_CHAMADO[status]}>{status}</Selo>,
  },
]

export function ChamadosPage() {
  const { role } = useAuth()
  const ehCliente = role === 'Cliente'
  const [periodo, mudarPeriodo] = usePeriodoRapido(DIAS_DE_SEMPRE)
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // The id is kept instead of the row, so the drawer receives the current row each time the list
  // is read again.
  const [aberto, setAberto] = useState('')
  const [novo, setNovo] = useState(false)
  const [parametros, trocarParametros] = useParametrosDaUrl()
  // Another screen can ask for a ticket through the address: `pedir` brings the title, `detalhe`
  // the description and `noPosto` the post.
  const pedido = parametros.get('pedir')
  const valido = periodoValido(periodo)
  const { de, ate } = limitesDoPeriodo(periodo)
  // Hooks must run on every render, so an invalid period swaps the collection for `semColecao`
  // instead of skipping the call. The `|| 0` gives the dates a valid value when a limit is empty.
  const { data, ...leitura } = useCollection(
    valido ? 'chamados' : semColecao,
    onde('criadoEm', '>=', new Date(de || 0)),
    onde('criadoEm', '<=', new Date(ate || 0)),
  )
  // This read ignores the period's dates on purpose: it feeds `deAntes`, which keeps the days
  // before `periodo.de`. If the period starts on 2026-09-10 and open tickets date from 2026-08-20
  // and 2026-09-01, the notice counts two and its button moves the start to 2026-08-20.
  const { data: emAberto } = useCollection(valido ? 'chamados' : semColecao, onde('status', 'in', STATUS_EM_ABERTO))
  const postos = mapaPorId(usePostosVisiveis().data)
  // A client does not read the client register, so the name stays empty in their rows.
  const clientes = mapaPorId(useCollection(ehCliente ? semColecao : 'clientes').data)

  // A post missing from the visible ones still leaves a row, under the generic name 'posto'. The
  // newest come first, and tickets without a date go last.
  const linhas = data
    .map(
      (chamado): LinhaDoChamado => ({
        ...chamado,
        posto: postos.get(chamado.postoId)?.nome ?? 'posto',
        cliente: clientes.get(chamado.clienteId)?.nome ?? '',
      }),
    )
    .sort((a, b) => (b.criadoEm?.toMillis() ?? 0) - (a.criadoEm?.toMillis() ?? 0))
  // The choices compare names and not ids, because the options for the post are themselves built
  // from the names in the rows.
  const escolhas = [
    { valor: filtros.posto, de: ({ posto }: LinhaDoChamado) => posto },
    { valor: filtros.status, de: ({ status }: LinhaDoChamado) => status },
  ]
  const achadas = filtrarPorValores(linhas, escolhas).filter(({ titulo, descricao, posto, cliente }) =>
    textoCasa(filtros.busca, titulo, descricao, posto, cliente),
  )
  // Um pedido esquecido não some da vista só porque o período é curto.
  const deAntes = emAberto
    .flatMap(({ criadoEm }) => diaNoFuso(criadoEm?.toMillis()) || [])
    .filter(dia => dia < periodo.de)
  // The search runs over `linhas` and not `achadas`, so changing a filter does not close the open
  // ticket. If the ticket leaves the period, nothing is found and the drawer goes away.
  const escolhido = linhas.find(({ id }) => id === aberto)

  return (
    <TelaDeLista
      novo={ehCliente && { texto: 'Novo chamado', aoClicar: () => setNovo(true) }}
      leitura={leitura}
      oQue="os chamados"
      vazio={{
        icone: <MessageSquare />,
        titulo: 'Nenhum chamado neste período',
        dica: 'O que o cliente pede sobre um posto fica aqui, com a resposta.',
      }}
      lista={{
        linhas,
        visiveis: achadas,
        filtros: {
          periodo: <PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />,
          busca: (
            <CaixaDeBusca
              valor={filtros.busca}
              aoMudar={busca => filtrar({ busca })}
              placeholder="Buscar chamado ou posto…"
            />
          ),
          filtros: [
            {
              rotulo: 'Posto',
              valor: filtros.posto,
              aoMudar: posto => filtrar({ posto }),
              opcoes: opcoesDosValores(linhas, ({ posto }) => posto),
            },
            {
              rotulo: 'Situação',
              valor: filtros.status,
              aoMudar: status => filtrar({ status }),
              opcoes: Object.keys(STATUS_DO_CHAMADO),
            },
          ],
          nomeDoItem: ['chamado', 'chamados'],
          aoLimpar: () => filtrar(SEM_FILTROS),
        },
      }}
      semAchados="Nenhum chamado com estes filtros."
      columns={COLUNAS}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => setAberto(id)}
    >
      {deAntes.length > 0 && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={() => mudarPeriodo({ de: deAntes.toSorted()[0]! })}>
              Mostrar
            </Botao>
          }
        >
          {pluralizar(deAntes.length, 'chamado em aberto é', 'chamados em aberto são')} de antes deste período.
        </Aviso>
      )}
      {ehCliente && (novo || pedido) && (
        <JanelaDoChamado
          postos={[...postos.values()]}
          titulo={pedido}
          descricao={parametros.get('detalhe')}
          postoId={parametros.get('noPosto')}
          aoFechar={() => {
            setNovo(false)
            // The window shows while either `novo` or `pedido` is set, so closing has to clear
            // both; with `pedir` still in the address it would stay open. `replace` keeps the Back
            // button from returning to the address that opened it.
            if (pedido) trocarParametros(comParametros({ pedir: '', detalhe: '', noPosto: '' }), { replace: true })
          }}
        />
      )}
      {escolhido && <ChamadoAberto key={aberto} chamado={escolhido} aoFechar={() => setAberto('')} />}
    </TelaDeLista>
  )
}
