/*
 * Lists the absences of a chosen period across the team and opens a window with one person's
 * absences. Records are read by date, cut down to the visible operation, enriched with names and
 * labels, and only then narrowed by the person and text filters. The filtered rows feed both the
 * table and the counter, while the unfiltered ones decide whether the period is really empty.
 * Clicking a row and asking for a new absence go through the same window, told apart by one flag.
 */
import { onde } from '@nuvem/cliente/banco'
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { pessoaOpcoes } from '@/cadastro/equipe/pessoaOpcoes'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useRecorteDaOperacao } from '@/data/empresa/useRecorteDaOperacao'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { textoCasa } from '@/data/ui/listas/busca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BarraFiltros } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { type Ausencia, temFaixaDeHorario } from '@/escalas/jornada/ausenciasPorDia'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { AusenciasDe } from './AusenciasDaFicha'
import { rotuloDaAusencia } from './agruparAusencias'
import { jaAbonadas } from './jaAbonadas'
import { daMaisRecente } from './ordemDaLista'
import { SeloDaAusencia } from './SeloDaAusencia'

/**
 * An absence plus the texts looked up for it. Storing them on the row lets the columns, the
 * sorting and the search work from the same values.
 */
interface Linha extends Ausencia {
  nome: string
  posto: string
  rotulo: string
  jaAbonadaPor: Ausencia | undefined
}

/**
 * Hours win over dates: a record with a time range shows only the hours. Otherwise a `dataFim`
 * later than `data` gives "Até …", and one that is missing or equal to `data` counts as a whole
 * day.
 */
function duracao(ausencia: Ausencia): string {
  const { data, dataFim, horaInicio, horaFim } = ausencia
  if (temFaixaDeHorario(ausencia)) return `${horaInicio} às ${horaFim}`
  return dataFim && dataFim > data ? `Até ${diaBr(dataFim)}` : 'Dia inteiro'
}

const COLUNAS: readonly Coluna<Linha>[] = [
  {
    key: 'nome',
    header: 'Pessoa',
    sortable: true,
    accessor: l => l.nome,
    render: l => <span className="font-medium">{l.nome}</span>,
  },
  {
    key: 'data',
    header: 'Dia',
    sortable: true,
    // Sorts by the stored date, not the displayed one. Text in year-month-day order sorts
    // chronologically, whereas 18/11/2026 would sort by day of the month first.
    accessor: l => l.data,
    render: l => <span className="tabular-nums">{diaBr(l.data)}</span>,
  },
  { key: 'duracao', header: 'Duração', render: duracao },
  { key: 'rotulo', header: 'Motivo', sortable: true, accessor: l => l.rotulo },
  { key: 'posto', header: 'Posto', sortable: true, accessor: l => l.posto, cede: { peso: 1, minimoPx: 120 } },
  { key: 'efeito', header: 'Na folha', render: l => <SeloDaAusencia ausencia={l} jaAbonadaPor={l.jaAbonadaPor} /> },
]

export function OcorrenciasPage() {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoRapido()
  // An empty string means no filter, for the text as for the person.
  const [{ busca, pessoa: pessoaId }, filtrar] = useFiltrosDaTela({ busca: '', pessoa: '' })
  /** De quem é a janela aberta; vazio enquanto se escolhe. */
  const [aberta, setAberta] = useState<string | null>(null)
  // Passed on to the person's panel, to tell a request for a new absence from a simple look at the
  // existing ones.
  const [paraRegistrar, setParaRegistrar] = useState(false)
  // Hooks must run on each render, so an invalid period swaps the collection for `semColecao`
  // instead of skipping the call. Both bounds are inclusive and compare `data`, the first day of
  // the record, not `dataFim`.
  const { data, carregando, erro } = useOcorrencias(
    periodoValido(periodo) ? AUSENCIAS : semColecao,
    onde('data', '>=', periodo.de),
    onde('data', '<=', periodo.ate),
  )
  const quadro = useQuadroDaEquipe().data
  const postos = usePostosVisiveis().data
  const recorte = useRecorteDaOperacao(postos, useCollection('contratos').data)
  // Indexed by id because it serves twice: to name each row and to find the person shown in the
  // window.
  const pessoas = useMemo(() => mapaPorId(quadro), [quadro])
  const opcoes = useMemo(() => pessoaOpcoes(quadro), [quadro])
  // The text and person filters stay out of this memo, so typing in the search box does not repeat
  // the lookups and the sorting. A name falls back from the team record to the one saved on the
  // absence, then to a generic word; an unknown post becomes a dash.
  const doPeriodo = useMemo(() => {
    const lugares = mapaPorId(postos)
    // Computed from all the records read, before the cut by post, so an absence that covers the
    // day still counts even if its own row is filtered out.
    const abonadas = jaAbonadas(data)
    // The filter returns a new array, which is what lets the sort that follows work in place
    // without reordering the data held by the reading hook.
    return data
      .filter(({ postoId }) => recorte.passa(postoId))
      .sort(daMaisRecente)
      .map(ausencia => ({
        ...ausencia,
        nome: pessoas.get(ausencia.funcionarioId)?.nome || ausencia.funcionarioNome || 'Colaborador',
        posto: lugares.get(ausencia.postoId ?? '')?.nome ?? '—',
        rotulo: rotuloDaAusencia(ausencia),
        jaAbonadaPor: abonadas.get(ausencia.id),
      }))
  }, [data, pessoas, postos, recorte])
  // Both conditions must hold. Someone chosen in the selector is matched by id, so people with the
  // same name are not mixed.
  const linhas = doPeriodo.filter(
    ({ funcionarioId, nome, posto, rotulo }) =>
      (!pessoaId || funcionarioId === pessoaId) && textoCasa(busca, nome, posto, rotulo),
  )
  // Tells an empty period from filters that hide everything, which changes the table's message and
  // hides the filter bar. It waits for a valid period and a finished, successful read, so the bar
  // does not vanish while loading.
  const nenhumaNoPeriodo = periodoValido(periodo) && !carregando && !erro && !doPeriodo.length
  // Undefined while nobody is chosen, and also if the id is not in the team list; the window then
  // shows just the selector.
  const daJanela = pessoas.get(aberta ?? '')

  // `aberta` has three states: null closes the window, an empty string opens it with nobody
  // chosen, and an id opens it on that person. A new absence starts with whoever the page is
  // filtered by, which may be nobody.
  function abrirJanela(deQuem: string, registrar: boolean) {
    setAberta(deQuem)
    setParaRegistrar(registrar)
  }

  function lista() {
    // The error is tested before loading, so a failed read shows its message rather than the
    // skeleton or an empty table.
    if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as ausências')} />
    if (carregando) return <Esqueleto linhas={6} altura="h-10" />
    return (
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={linhas}
        getRowId={({ id }) => id}
        pageSize={25}
        aoAbrir={({ funcionarioId }) => abrirJanela(funcionarioId, false)}
        emptyMessage={
          nenhumaNoPeriodo ? 'Nenhuma ausência neste período.' : 'Nenhuma ausência aqui. Mude o período ou os filtros.'
        }
      />
    )
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Ausências"
        subtitulo="Faltas, atestados e licenças de todos, dia a dia."
        acoes={
          ator &&
          atorPode(ator, 'inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrirJanela(pessoaId, true)}>
              Nova ausência
            </Botao>
          )
        }
      />
      <PeriodoRapido
        valor={periodo}
        aoMudar={setPeriodo}
        complemento={!carregando && !erro && `— ${pluralizar(linhas.length, 'registro', 'registros')}`}
      />
      {!nenhumaNoPeriodo && (
        <BarraFiltros
          busca={busca}
          aoBuscar={texto => filtrar({ busca: texto })}
          placeholder="Buscar por nome, posto ou motivo…"
        >
          <SeletorPessoa
            opcoes={opcoes}
            valor={pessoaId}
            aoMudar={(pessoa: string) => filtrar({ pessoa })}
            permiteVazio={true}
            rotulo="Filtrar por pessoa"
            placeholder="Todas as pessoas"
            className="w-full sm:w-72"
          />
        </BarraFiltros>
      )}
      {lista()}
      <Janela open={aberta !== null} size="xl" title="Ausências da pessoa" aoFechar={() => setAberta(null)}>
        <div className="flex flex-col gap-5">
          <div data-sem-aviso>
            <CampoForm label="Pessoa">
              <SeletorPessoa opcoes={opcoes} valor={aberta ?? ''} aoMudar={setAberta} />
            </CampoForm>
          </div>
          {daJanela && <AusenciasDe pessoa={daJanela} paraRegistrar={paraRegistrar} />}
        </div>
      </Janela>
    </Pagina>
  )
}
