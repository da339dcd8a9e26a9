/*
 * Lists the day's visit routes for the people who follow them, with counters that double as
 * filters. Routes come from useRotasDaCentral, are ordered by group, then narrowed by the chosen
 * situation and the search text, both held in the screen's filters. A row with an execution opens
 * that execution; one without can only lead to planning, so its row id falls back to the route's.
 */
import { agoraEmMs, diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { formatarKm } from '@/frota/regras/valores'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { RotaDoDia } from '../../visitar/rotasDoDia'
import { SeloDaRota } from '../../visitar/SeloDaRota'
import type { RotaDeVisita } from '../../visitar/tipos'
import { horaDaVisita, visitaCompleta } from '../../visitar/visitaEstado'
import { kmDaRota } from '../../visitar/visitaFrota'
import { emOrdemDeGrupo, estaNoFiltro, SITUACOES_DE_HOJE, temPendencia } from './situacaoDeHoje'
import { useRotasDaCentral } from './useRotasDaCentral'

/**
 * A route not yet started has no execution and counts as 0.
 */
const completosDe = ({ execucao }: RotaDoDia): number => execucao?.visitas.filter(visitaCompleta).length ?? 0

const COLUNAS: Coluna<RotaDoDia>[] = [
  {
    key: 'rota',
    header: 'Rota',
    cede: { peso: 3, minimoPx: 220 },
    // An execution from an earlier day can still be in the list, and then its date is shown beside
    // the supervisor. Today is worked out on each render, because these columns are created once,
    // outside the component, and would otherwise keep the day on which the module loaded.
    render: ({ rota, execucao }) => (
      <ComApoio
        apoio={[
          rota.supervisorNome,
          execucao && execucao.data < diaNoFuso(agoraEmMs()) && `de ${diaBr(execucao.data)}`,
        ]}
      >
        {rota.nome || 'Rota de visitas'}
      </ComApoio>
    ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    // The seals are independent of each other: the situation is always there, and the two warnings
    // are added when they apply.
    render: da => (
      <span className="flex flex-wrap gap-1">
        <SeloDaRota execucao={da.execucao} />
        {temPendencia(da) && <Selo tom="atencao">com pendência</Selo>}
        {da.semQuemAFaca && <Selo tom="atencao">supervisor fora hoje</Selo>}
      </span>
    ),
  },
  {
    key: 'postos',
    header: 'Postos',
    align: 'right',
    // Once started, the total comes from the execution's visits; before that, from the planned
    // stops. Two complete visits out of five give "2 de 5", and an unstarted route with four stops
    // gives "0 de 4".
    render: da => `${completosDe(da)} de ${da.execucao?.visitas.length ?? da.rota.paradas.length}`,
  },
  {
    key: 'comecou',
    header: 'Começou',
    align: 'right',
    // Shows the actual start if there is one, otherwise the planned time marked as such, otherwise
    // a dash.
    render: ({ rota, execucao }) =>
      execucao ? horaDaVisita(execucao.iniciadaEm) : rota.horaInicio ? `marcada ${rota.horaInicio}` : '—',
  },
  {
    key: 'posicao',
    header: 'Última posição',
    align: 'right',
    render: ({ execucao }) => horaDaVisita(execucao?.ultimaPosicao?.em),
  },
  {
    key: 'km',
    header: 'Km',
    align: 'right',
    render: ({ execucao }) => (execucao ? formatarKm(kmDaRota(execucao)) : '—'),
  },
]

interface Props {
  aoAbrir: (execId: string) => void
  /** A que ainda não começou só se pode mudar. */
  aoPlanejar: (rota: RotaDeVisita) => void
}

export function RotasDeHoje({ aoAbrir, aoPlanejar }: Props) {
  // Derived from useAgora rather than read once, so when that value passes midnight in the time
  // zone the routes of the new day are asked for.
  const dia = diaNoFuso(useAgora())
  const { doDia, carregando, erro } = useRotasDaCentral(dia)
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', situacao: '' })
  // The search also looks at the names of the planned stops, so typing a post finds the routes
  // that go there.
  const achadas = emOrdemDeGrupo(doDia).filter(
    da =>
      estaNoFiltro(da, filtros.situacao) &&
      textoCasa(
        filtros.busca,
        da.rota.nome,
        da.rota.supervisorNome,
        ...da.rota.paradas.map(({ postoNome }) => postoNome),
      ),
  )
  // The counters are taken from doDia, not from achadas, so neither the search nor the chosen
  // situation changes them. While loading or after an error they show "…", since a 0 would read as
  // a real count.
  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={SITUACOES_DE_HOJE.map(({ id, nome }) => ({
            id,
            rotulo: nome,
            valor: carregando || erro ? '…' : doDia.filter(da => estaNoFiltro(da, id)).length,
            ativo: filtros.situacao === id,
            // Clicking the active counter again clears the situation; mudar is given only that
            // field, as the search box gives only its own.
            aoClicar: () => mudar({ situacao: filtros.situacao === id ? '' : id }),
          }))}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar rota, supervisor ou posto…"
          />
        }
        mostrando={achadas.length}
        total={doDia.length}
        nomeDoItem={['rota', 'rotas']}
        extraAtivo={!!filtros.situacao}
        aoLimpar={() => mudar({ busca: '', situacao: '' })}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rotas')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-14" />
      ) : (
        <DataTable
          columns={COLUNAS}
          data={achadas}
          getRowId={({ rota, execucao }) => execucao?.id ?? rota.id}
          aoAbrir={({ rota, execucao }) => (execucao ? aoAbrir(execucao.id) : aoPlanejar(rota))}
          emptyMessage={doDia.length ? 'Nenhuma rota com estes filtros.' : 'Nenhuma rota de visitas para hoje.'}
          noEndereco
        />
      )}
    </>
  )
}
