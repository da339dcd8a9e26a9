/*
 * Shows how well the posts were visited in a period, sums up each supervisor, lists the findings
 * and prints it all as a report. Executions are read for the period, cut down by supervisor,
 * client and selected company, and that single cut feeds the tables, the findings and the paper,
 * so they agree with each other. The screen reads the lighter collection without the trail; the
 * full records are fetched only when the report is asked for.
 */
import { onde } from '@nuvem/cliente/banco'
import { FileText } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { enderecoDaFoto } from '@/data/fotos/enderecos'
import { estadoDasLeituras, oQueFaltaLer, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { usePostosComOsDeAntes } from '@/escalas/postos/usePostosComOsDeAntes'
import { useEmpresa } from '@/sessao/empresa'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { comJanela, lerFotos } from '../../checklists/registros/imprimir'
import { lerExecucaoVisita } from '../../visitar/leitura'
import { corDaNota } from '../corDaNota'
import {
  haQuantosDias,
  type ResumoDoPosto,
  type ResumoDoSupervisor,
  resumoPorPosto,
  resumoPorSupervisor,
} from '../relatorio/visitaPostoRelatorio'
import { AchadosDasVisitas } from './AchadosDasVisitas'
import { achadosDasVisitas } from './achados'
import { fotosDasVisitas, papelDasVisitas } from './papelDasVisitas'
import { recortarVisitas } from './recorteDasVisitas'

const DIAS_DE_SEMPRE = 7
/**
 * The table takes this many from the front of cobertura, so the order given by resumoPorPosto
 * decides which posts appear. With 55 posts, 40 are spread over four pages of ten and a note below
 * gives the 55.
 */
const POSTOS_NA_TABELA = 40
const POSTOS_POR_PAGINA = 10

/**
 * Compares with null rather than testing for truth, because 0 is a real score: it shows as "0%" in
 * red, while a dash means there was no score at all.
 */
const nota = (pct: number | null) => (pct === null ? '—' : <span className={corDaNota(pct)}>{pct}%</span>)
/**
 * Here too 0 is a value, shown as "0 min"; only null becomes a dash.
 */
const minutos = (valor: number | null) => (valor === null ? '—' : `${valor} min`)

/**
 * The count of "relampagos" works the other way from the score and the time: there 0 does become a
 * dash, so only rows that have some stand out.
 */
const COLUNAS_DOS_SUPERVISORES: Coluna<ResumoDoSupervisor>[] = [
  { key: 'nome', header: 'Supervisor', cede: { peso: 2, minimoPx: 160 }, render: ({ nome }) => nome },
  {
    key: 'postos',
    header: 'Postos completos',
    align: 'right',
    render: ({ completos, postos }) => `${completos} de ${postos}`,
  },
  { key: 'nota', header: 'Checklist', align: 'right', render: ({ notaMedia }) => nota(notaMedia) },
  { key: 'tempo', header: 'Tempo médio', align: 'right', render: ({ minutosMedios }) => minutos(minutosMedios) },
  { key: 'relampagos', header: 'Relâmpago', align: 'right', render: ({ relampagos }) => relampagos || '—' },
]

/**
 * A function rather than a constant, because the cells need the client names read by the screen
 * and the day from which the last visit's age is counted.
 */
const colunasDosPostos = (nomeDoCliente: (id: string) => string | undefined, dia: Dia): Coluna<ResumoDoPosto>[] => [
  {
    key: 'posto',
    header: 'Posto',
    cede: { peso: 3, minimoPx: 200 },
    render: ({ postoNome, clienteId }) => <ComApoio apoio={[nomeDoCliente(clienteId ?? '')]}>{postoNome}</ComApoio>,
  },
  {
    key: 'ultima',
    header: 'Última visita completa',
    // Keeps apart three cases: a complete visit, with its date and age; visits that were all left
    // incomplete; and no visit in the period. The last two are in red.
    render: ({ ultimaCompleta, visitas }) =>
      ultimaCompleta ? (
        `${diaBr(ultimaCompleta)} · ${haQuantosDias(ultimaCompleta, dia)}`
      ) : (
        <span className="text-red-700">{visitas ? 'só visita incompleta' : 'sem visita no período'}</span>
      ),
  },
  {
    key: 'visitas',
    header: 'Visitas',
    align: 'right',
    // Complete over total: three visits with one left incomplete read "2/3".
    render: ({ completas, visitas }) => `${completas}/${visitas}`,
  },
  { key: 'nota', header: 'Checklist', align: 'right', render: ({ notaMedia }) => nota(notaMedia) },
  { key: 'tempo', header: 'Tempo médio', align: 'right', render: ({ minutosMedios }) => minutos(minutosMedios) },
  { key: 'ocorrencias', header: 'Ocorrências', align: 'right', render: ({ ocorrencias }) => ocorrencias || '—' },
]

interface Props {
  aoAbrir: (execId: string) => void
}

/** A cobertura dos postos num período, e o que os supervisores acharam. */
export function VisitasDoPeriodo({ aoAbrir }: Props) {
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const [periodo, mudarPeriodo] = usePeriodoRapido(DIAS_DE_SEMPRE)
  const [filtros, mudar] = useFiltrosDaTela({ cliente: '', supervisor: '' })
  // True while the report is being put together; it disables the button, so a second click can't
  // start another one.
  const [montando, setMontando] = useState(false)
  const dosPostos = usePostosComOsDeAntes()
  const { data: clientes } = useCollection('clientes')
  const { empresaSelecionada } = useEmpresa()
  // Contracts are read only when a company is selected; otherwise semColecao takes the
  // collection's place, because a hook can't be skipped.
  const dosContratos = useCollection(empresaSelecionada ? 'contratos' : semColecao)
  // Both ends are included, so a period whose two dates are the same covers that one day. The
  // report reuses these same bounds.
  const doPeriodo = [onde('data', '>=', periodo.de), onde('data', '<=', periodo.ate)]
  // With an invalid period nothing is asked of the database, and semColecao keeps the hook call in
  // place.
  const dasVisitas = useCollection(periodoValido(periodo) ? 'visitas_sem_trilha' : semColecao, ...doPeriodo)
  const { data } = dasVisitas
  // The client reading is left out of this state, so the tables don't wait for it and client names
  // may fill in afterwards.
  const leitura = estadoDasLeituras(dasVisitas, dosPostos, seTiverAcesso(dosContratos))
  // Converts the records again only when the reading changes, not on each change of filter.
  const todas = useMemo(() => data.map(feita => lerExecucaoVisita(feita)), [data])
  const postosPorId = mapaPorId(dosPostos.data)
  const clientesPorId = mapaPorId(clientes)
  // Falls back to a generic word, so a visit whose post isn't among those read still gets a label
  // on the screen and on paper.
  const nomeDoPosto = (id: string) => postosPorId.get(id)?.nome ?? 'Posto'

  // The supervisor filter comes first and touches only the executions; the posts are passed whole.
  // Choosing a supervisor therefore doesn't by itself take posts out of what is handed over, and
  // posts that person didn't visit can still show up as uncovered.
  const doRecorte = recortarVisitas(
    todas.filter(({ supervisorId }) => !filtros.supervisor || supervisorId === filtros.supervisor),
    {
      postos: dosPostos.data,
      contratos: dosContratos.data,
      clienteId: filtros.cliente,
      empresaId: empresaSelecionada,
      ate: periodo.ate,
    },
  )
  // Most recent start first, an order the findings and the report receive as well. sort works in
  // place, but todas keeps its own order, since filter had already made a new array.
  const execucoes = doRecorte.execucoes.sort((a, b) => b.iniciadaEm.localeCompare(a.iniciadaEm))

  const cobertura = resumoPorPosto(doRecorte.cobertos, execucoes)
  // Counts posts with at least one complete visit; a post with only incomplete ones stays out.
  const cobertos = cobertura.filter(({ completas }) => completas).length
  const achados = achadosDasVisitas(execucoes)

  // Runs the whole report inside comJanela, which gives back a message when something went wrong
  // and nothing to show otherwise. The button is released after either result.
  async function relatorio() {
    setMontando(true)
    const erro = await comJanela('o relatório de visitas', async () => {
      // Gathers the photo paths from the findings and from the visits. Findings without a photo
      // add nothing, since flatMap drops the empty list.
      const citadas = [
        ...achados.flatMap(({ foto }) => foto ?? []),
        ...fotosDasVisitas(execucoes, nomeDoPosto).map(({ caminho }) => caminho),
      ]
      // Os quilômetros saem da trilha, que só o papel mostra.
      const inteiras = mapaPorId(await lerUmaVez('visitas_execucoes', ...doPeriodo))
      // Each execution is taken from its full record, or from the one on screen if the full one
      // wasn't found. visitas is written last on purpose: it keeps the visits as recortarVisitas
      // left them, where the full record would bring back those outside the chosen cut.
      return papelDasVisitas({
        periodo,
        execucoes: execucoes.map(feita => ({
          ...lerExecucaoVisita(inteiras.get(feita.id) ?? feita),
          visitas: feita.visitas,
        })),
        nomeDoPosto,
        fotos: await lerFotos(citadas, enderecoDaFoto),
        marca: marcaDaIdentidade(identidade),
      })
    })
    if (erro) notify(erro, 'error')
    setMontando(false)
  }

  return (
    <>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />}
        filtros={[
          {
            rotulo: 'Cliente',
            valor: filtros.cliente,
            aoMudar: cliente => mudar({ cliente }),
            opcoes: clientes,
          },
          {
            rotulo: 'Supervisor',
            valor: filtros.supervisor,
            // The options come from todas, before any filter, so choosing one supervisor or client
            // doesn't remove the other supervisors from the list.
            aoMudar: supervisor => mudar({ supervisor }),
            opcoes: opcoesDistintas(
              todas,
              ({ supervisorId }) => supervisorId,
              (_, { supervisorNome }) => supervisorNome,
            ),
          },
        ]}
        mostrando={execucoes.length}
        total={todas.length}
        nomeDoItem={['rota feita', 'rotas feitas']}
        aoLimpar={() => mudar({ cliente: '', supervisor: '' })}
        acoes={
          <Botao
            variante="secundario"
            icone={<FileText aria-hidden size={16} />}
            disabled={montando || !execucoes.length || !!oQueFaltaLer(leitura)}
            onClick={relatorio}
          >
            Relatório
          </Botao>
        }
      />
      <AguardarLeitura leitura={leitura} oQue="as visitas">
        <section aria-label="Cobertura dos postos no período" className="flex flex-col gap-2">
          <h3 className="font-semibold text-slate-900">Cobertura dos postos no período</h3>
          <p
            className={juntarClasses(
              'text-sm font-medium',
              cobertos === cobertura.length ? 'text-emerald-700' : 'text-amber-800',
            )}
          >
            {cobertos} de {cobertura.length} postos com visita completa
          </p>
          <DataTable
            columns={colunasDosPostos(id => clientesPorId.get(id)?.nome, hoje())}
            data={cobertura.slice(0, POSTOS_NA_TABELA)}
            pageSize={POSTOS_POR_PAGINA}
            getRowId={({ postoId }) => postoId}
            classeDaLinha={({ completas }) => !completas && 'bg-red-50!'}
            emptyMessage={dosPostos.data.length ? 'Nenhum posto com estes filtros.' : 'Nenhum posto cadastrado ainda.'}
          />
          {cobertura.length > POSTOS_NA_TABELA && (
            <p className="text-sm text-slate-600">
              Mostrando os {POSTOS_NA_TABELA} postos que mais precisam de atenção (de {cobertura.length}). Use os
              filtros para ver um cliente.
            </p>
          )}
        </section>
        {execucoes.length > 0 && (
          <section aria-label="Por supervisor" className="flex flex-col gap-2">
            <h3 className="font-semibold text-slate-900">Por supervisor</h3>
            <DataTable
              columns={COLUNAS_DOS_SUPERVISORES}
              data={resumoPorSupervisor(execucoes)}
              getRowId={({ supervisorId }) => supervisorId}
            />
          </section>
        )}
        {achados.length > 0 && <AchadosDasVisitas achados={achados} nomeDoPosto={nomeDoPosto} aoAbrir={aoAbrir} />}
      </AguardarLeitura>
    </>
  )
}
