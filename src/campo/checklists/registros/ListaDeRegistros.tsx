/*
 * Lists the checklists done within a chosen period, narrows them by place, score band and free
 * text, and turns what is left into a printed report. Two reads share the same date conditions:
 * the executions feed the table, while the corrective actions serve the report alone. Stored
 * documents become Registro rows when the data changes, and the filters run over those rows. The
 * report takes the filtered rows, so it covers the same checklists as the table. Opening a row
 * hands its id to the parent.
 */
import { onde } from '@nuvem/cliente/banco'
import { FileText } from 'lucide-react'
import { useMemo, useState } from 'react'
import { hoje, horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { AnelDaNota } from '../AnelDaNota'
import { indicadoresDasAcoes, lerAcao } from '../acoes'
import { type ExecucaoLida, faixaDaNota, lerExecucao, type NotaDoChecklist, notaDaExecucao } from '../checklistMotor'
import { abrirRelatorioDoPeriodo } from './imprimir'

/**
 * A read execution plus values derived from it. They are worked out while the rows are built, so
 * the columns, the filters and the search share one result instead of each computing its own.
 */
interface Registro extends ExecucaoLida {
  nota: NotaDoChecklist
  local: string
  faixa: string
  falhos: string[]
  fotos: number
  enviado: boolean
}

const DIAS_DE_SEMPRE = 7

/**
 * Kept outside the component so the array keeps the same identity from one render to the next.
 */
const COLUNAS: Coluna<Registro>[] = [
  {
    key: 'checklist',
    header: 'Checklist',
    sortable: true,
    accessor: ({ checklistNome }) => checklistNome,
    cede: { peso: 2, minimoPx: 220 },
    // Conditions that fail leave `false` in the support list, so ComApoio has to accept entries
    // that are not content.
    render: ({ checklistNome, nota, meta, falhos, fotos, enviado }) => (
      <span className="flex items-center gap-3">
        <AnelDaNota {...nota} meta={meta} tamanho={46} />
        <span className="min-w-0">
          <ComApoio
            apoio={[
              falhos.length > 0 && <span className="text-red-700">{falhos.join(' · ')}</span>,
              fotos > 0 && `${fotos} foto(s)`,
            ]}
          >
            {checklistNome} {enviado && <Selo tom="ok">enviado</Selo>}
          </ComApoio>
        </span>
      </span>
    ),
  },
  {
    key: 'quando',
    header: 'Quando',
    sortable: true,
    // Sorts by the instant, so two checklists of the same day keep their order by hour; a record
    // with an empty `em` falls back to its day.
    accessor: ({ em, data }) => em || data,
    // An empty day or hour is dropped together with the joining word, so a record without an
    // instant shows just its date.
    render: ({ em, data }) => [diaBr(data), horaDoInstante(em)].filter(Boolean).join(' às '),
  },
  { key: 'quem', header: 'Quem', sortable: true, accessor: ({ funcionarioNome }) => funcionarioNome },
  { key: 'local', header: 'Local', sortable: true, accessor: ({ local }) => local || 'Sem local' },
]

/** Os checklists feitos num período. */
export function ListaDeRegistros({ aoAbrir }: { aoAbrir: (id: string) => void }) {
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const [periodo, mudarPeriodo] = usePeriodoRapido(DIAS_DE_SEMPRE)
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', local: '', faixa: '' })
  const [montando, setMontando] = useState(false)
  // Both ends are included: a checklist dated on the first or the last day of the period is in the
  // list.
  const noPeriodo = [onde('data', '>=', periodo.de), onde('data', '<=', periodo.ate)]
  const valido = periodoValido(periodo)
  // Hooks can't be called conditionally, so an invalid period swaps the collection for semColecao
  // instead of skipping the call.
  const { data, carregando, erro: falha } = useCollection(valido ? 'checklists_execucoes' : semColecao, ...noPeriodo)
  // Actions are matched by their own `data` field here; the link to the executions on screen is
  // made later, through execId.
  const dasAcoes = useCollection(valido ? 'checklists_acoes' : semColecao, ...noPeriodo)

  // Rebuilt when the data changes, not on each keystroke in the search box. The sort works on the
  // new array made by `map`, so the array returned by the hook is not reordered. Newest comes
  // first, and rows with an empty `em` end up last.
  const registros = useMemo(
    () =>
      data
        .map((guardada): Registro => {
          const execucao = lerExecucao(guardada)
          const nota = notaDaExecucao(execucao)
          return {
            ...execucao,
            nota,
            local: execucao.postoNome || execucao.clienteNome,
            faixa: faixaDaNota(nota, execucao.meta).nome,
            falhos: execucao.itens.filter(({ resultado }) => resultado === 'nao-conforme').map(({ nome }) => nome),
            fotos: execucao.itens.reduce((soma, item) => soma + item.fotos.length, 0),
            enviado: !!guardada.relatorio?.enviadoEm,
          }
        })
        .sort((a, b) => b.em.localeCompare(a.em)),
    [data],
  )
  // The exact filters run first and the text search goes over what they leave. Names of failed
  // items are searched too, so typing the name of a faulty item finds the checklists where it
  // failed.
  const achados = filtrarPorValores(registros, [
    { valor: filtros.local, de: ({ local }) => local },
    { valor: filtros.faixa, de: ({ faixa }) => faixa },
  ]).filter(({ checklistNome, funcionarioNome, local, falhos }) =>
    textoCasa(filtros.busca, checklistNome, funcionarioNome, local, ...falhos),
  )

  // The state passed here is that of the actions, because the correction figures depend on them;
  // the executions are already on screen when the button can be pressed.
  const lerORelatorio = useDepoisDeLer(estadoDasLeituras(dasAcoes), () => {
    // Actions of checklists that the filters removed must not count in the figures, so they are
    // matched against the ids still listed.
    const ids = new Set(achados.map(({ id }) => id))
    const dosAchados = dasAcoes.data.filter(({ execId }) => ids.has(execId)).map(acao => lerAcao(acao))
    return {
      periodo,
      execucoes: achados,
      correcoes: indicadoresDasAcoes(dosAchados, hoje()),
      marca: marcaDaIdentidade(identidade),
    }
  })
  // Nothing may be awaited before abrirRelatorioDoPeriodo, which opens the window during the
  // click. A failed build comes back as a message instead of an exception, so the button is
  // enabled again on that path too.
  async function relatorio() {
    setMontando(true)
    const erro = await abrirRelatorioDoPeriodo(lerORelatorio)
    if (erro) notify(erro, 'error')
    setMontando(false)
  }

  // A read error takes precedence over loading, and loading over the table. The empty message
  // looks at `registros`, not `achados`, to tell a period without checklists from filters that
  // match none.
  return (
    <>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />}
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar checklist, pessoa, local ou item…"
          />
        }
        filtros={[
          {
            rotulo: 'Local',
            valor: filtros.local,
            // The choices come from the whole period rather than from the filtered rows, so
            // picking a band does not remove places from this list.
            aoMudar: local => mudar({ local }),
            opcoes: opcoesDosValores(registros, ({ local }) => local),
          },
          {
            rotulo: 'Resultado',
            valor: filtros.faixa,
            aoMudar: faixa => mudar({ faixa }),
            opcoes: opcoesDosValores(registros, ({ faixa }) => faixa),
          },
        ]}
        mostrando={achados.length}
        total={registros.length}
        nomeDoItem={['checklist', 'checklists']}
        aoLimpar={() => mudar({ busca: '', local: '', faixa: '' })}
        acoes={
          <Botao
            variante="secundario"
            icone={<FileText aria-hidden size={16} />}
            disabled={montando || !achados.length}
            onClick={relatorio}
          >
            Relatório
          </Botao>
        }
      />
      {falha ? (
        <ErroComTentar mensagem={mensagemDeErro(falha, 'ler os checklists feitos')} />
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-14" />
      ) : (
        <DataTable
          columns={COLUNAS}
          data={achados}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => aoAbrir(id)}
          emptyMessage={
            registros.length ? 'Nenhum checklist com estes filtros.' : 'Nenhum checklist feito neste período.'
          }
          noEndereco
        />
      )}
    </>
  )
}
