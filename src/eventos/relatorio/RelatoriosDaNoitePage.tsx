/*
 * Lists the nights of a period with the state of each report, and opens one of them to fill in its
 * report or see its occurrences. The id held by useRegistroAberto decides which of the two views
 * is drawn. The list makes two reads with the same date limits, events and report summaries, and
 * joins them by id into Linha rows that feed both the table columns and the cards. The open night
 * reads its own event document and does not depend on the rows.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft } from 'lucide-react'
import { useMemo } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Selo } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { nomeDoEvento } from '../agenda/alertas'
import type { RelatorioEmLista } from '../tiposDaNoite'
import { FechamentoDaNoite } from './FechamentoDaNoite'
import { OcorrenciasDaNoite } from './OcorrenciasDaNoite'
import { SeloDoRelatorio } from './SeloDoRelatorio'
import { SemEvento } from './SemEvento'

/**
 * The keys serve as the values of the aba filter and as the Aba type, so renaming one also changes
 * the comparison in NoiteAberta.
 */
const ABAS = { relatorio: 'Relatório', ocorrencias: 'Ocorrências' }
type Aba = keyof typeof ABAS

/**
 * Keeps the back button outside the check for the event, so one can return to the list while the
 * event is loading or failed to load.
 */
function NoiteAberta({ id, aoVoltar }: { id: string; aoVoltar: () => void }) {
  const { data: evento, ...leitura } = useDoc('eventos', id)
  // The filter is a plain string: a value other than 'ocorrencias' shows the closing form,
  // although no segment may match it.
  const [{ aba }, trocar] = useFiltrosDaTela<{ aba: string }>({ aba: 'relatorio' })
  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-3xl flex-col gap-4">
        <div className="flex items-center gap-2">
          <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
            Noites
          </Botao>
          {evento && (
            <h2 className="min-w-0 truncate font-semibold text-slate-900">
              {nomeDoEvento(evento)} · {diaEMes(evento.data)}
            </h2>
          )}
        </div>
        {evento ? (
          <>
            <Segmentos<Aba>
              rotulo="O que mostrar"
              opcoes={ABAS}
              valor={aba as Aba}
              aoMudar={nova => trocar({ aba: nova })}
            />
            {aba === 'ocorrencias' ? (
              <OcorrenciasDaNoite evento={evento} />
            ) : (
              <FechamentoDaNoite key={evento.id} evento={evento} />
            )}
          </>
        ) : (
          <SemEvento {...leitura} />
        )}
      </div>
    </Pagina>
  )
}

/**
 * The join of an event with its report summary; relatorio is undefined when the period's summaries
 * hold none for that night.
 */
interface Linha {
  id: string
  data: string
  nome: string
  relatorio: RelatorioEmLista | undefined
}

/**
 * With no report, the tone depends on the day: a night dated 2026-03-20 is neutral on the 20th
 * itself and asks for attention from the 21st on. With a report that has no status, the draft seal
 * is used; status comes after the spread so that this fallback wins.
 */
const situacaoDe = ({ data, relatorio }: Linha) =>
  relatorio ? (
    <SeloDoRelatorio {...relatorio} status={relatorio.status ?? 'rascunho'} />
  ) : (
    <Selo tom={data < diaDeHoje() ? 'atencao' : 'neutro'}>Por fazer</Selo>
  )
const entregaDe = ({ relatorio }: Linha) => (relatorio?.enviadoEm ? diaBr(relatorio.enviadoEm) : '—')

const COLUNAS: readonly Coluna<Linha>[] = [
  { key: 'data', header: 'Noite', sortable: true, accessor: ({ data }) => data, render: ({ data }) => diaBr(data) },
  { key: 'nome', header: 'Casa', sortable: true, accessor: ({ nome }) => nome },
  { key: 'situacao', header: 'Relatório', render: situacaoDe },
  { key: 'entrega', header: 'Entregue à casa', render: entregaDe },
]

/** As noites que já começaram, e como está o relatório de cada uma. */
export function RelatoriosDaNoitePage() {
  const { aberto, abrir, voltar } = useRegistroAberto('noite')
  // The key remounts the view when another id is opened, so local state of one night does not
  // carry over to the next.
  return aberto ? <NoiteAberta key={aberto} id={aberto} aoVoltar={voltar} /> : <Noites aoAbrir={abrir} />
}

/**
 * Reads the period, joins, then searches. The period narrows what is queried, while the search
 * works on the rows already read.
 */
function Noites({ aoAbrir }: { aoAbrir: (id: string) => void }) {
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // A casa pode perguntar por uma noite de há meses.
  const [periodo, mudarPeriodo] = usePeriodoRapido(7)
  const { de, ate } = periodo
  const valido = periodoValido(periodo)
  const hoje = useHoje()
  // Both ends are included, and both queries share these limits so that a night and its report
  // fall in the same window.
  const limites = [onde('data', '>=', de), onde('data', '<=', ate)]
  // An invalid period swaps the collection for semColecao instead of skipping the hook, because
  // hooks must run in the same order on each render.
  const { data: eventos, ...dosEventos } = useCollection(valido ? 'eventos_em_lista' : semColecao, ...limites)
  const { data: relatorios, ...dosRelatorios } = useCollection(
    valido ? 'eventos_fechamentos_em_lista' : semColecao,
    ...limites,
  )
  // Looks reports up through a map instead of scanning the list for each event. The join needs the
  // report summary to have the same id as its event.
  const linhas = useMemo(() => {
    const porNoite = mapaPorId(relatorios)
    // Cancelled nights and those after today are left out; today's stays in. Since filter and map
    // build new arrays, the sort, newest first, does not reorder the data that was read.
    return eventos
      .filter(({ status, data }) => status !== 'Cancelado' && data <= hoje)
      .map(
        (evento): Linha => ({
          id: evento.id,
          data: evento.data,
          nome: nomeDoEvento(evento),
          relatorio: porNoite.get(evento.id),
        }),
      )
      .sort((a, b) => b.data.localeCompare(a.data))
  }, [eventos, relatorios, hoje])
  // Kept apart from linhas so that the total still counts the whole period, and the empty message
  // can tell a search without matches from a period without nights.
  const achadas = linhas.filter(({ nome }) => textoCasa(busca, nome))
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Preencha, feche e mande à casa o relatório de cada noite." />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Buscar casa ou evento…"
          />
        }
        mostrando={achadas.length}
        total={linhas.length}
        nomeDoItem={['noite', 'noites']}
        periodo={<PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />}
      />
      <AguardarLeitura leitura={estadoDasLeituras(dosEventos, dosRelatorios)} oQue="as noites">
        <DataTable
          noEndereco
          columns={COLUNAS}
          data={achadas}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => aoAbrir(id)}
          cartao={linha => (
            <div className="flex items-center justify-between gap-3">
              <span className="min-w-0">
                <span className="block truncate font-medium text-slate-900">{linha.nome}</span>
                <span className="text-xs text-slate-600">{diaBr(linha.data)}</span>
              </span>
              <span className="shrink-0">{situacaoDe(linha)}</span>
            </div>
          )}
          emptyMessage={
            linhas.length ? 'Nenhuma noite com esta busca.' : 'Nenhuma noite neste período. Escolha um período maior.'
          }
        />
      </AguardarLeitura>
    </Pagina>
  )
}
