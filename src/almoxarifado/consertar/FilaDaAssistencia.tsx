/*
 * Shows the repair orders as a filtered table, with indicators above and a summary per repair shop
 * below. The indicators, the list of goods without an order and the summary are worked out from
 * all orders, so filtering does not change them; only the main table follows the filters. An
 * order's deadline status, computed against today, drives its badge, the deadline filter and the
 * default order. Opening a row leads either to the order's window or to the item's own page,
 * depending on the order and on who is asking.
 */
import { useState } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import type { Ativo, OrdemDeManutencao } from '../tipos'
import { JanelaDaOrdem } from './JanelaDaOrdem'
import {
  alertaDaAssistencia,
  type DesempenhoDaAssistencia,
  desempenhoPorAssistencia,
  fraseDaOs,
  resumoDasOs,
  type SituacaoDoPrazo,
  situacaoDoPrazoDaOs,
} from './ordens'
import { cuidaDosConsertos } from './quemConserta'

/**
 * The order of the keys matters: URGENCIA is read from it, so moving an entry changes how orders
 * are sorted. A status missing here would have no label.
 */
const PRAZOS: Readonly<Record<SituacaoDoPrazo, { rotulo: string; tom: Tom }>> = {
  vencido: { rotulo: 'Prazo vencido', tom: 'grave' },
  'vence-hoje': { rotulo: 'Vence hoje', tom: 'atencao' },
  'sem-prazo': { rotulo: 'Sem prazo', tom: 'atencao' },
  'no-prazo': { rotulo: 'No prazo', tom: 'ok' },
  concluida: { rotulo: 'Fechada', tom: 'neutro' },
}
/**
 * Position is urgency: 'vencido' is 0 and 'concluida' is 4.
 */
const URGENCIA = Object.keys(PRAZOS)
/**
 * The keys are values of an order's situacao. Open is not among them because an empty choice
 * already stands for it.
 */
const FECHADAS = { concluida: 'Concluídas', cancelada: 'Canceladas' }
/**
 * An empty string means no choice was made. The same object is the starting point and what
 * clearing the filters goes back to.
 */
const SEM_FILTROS = { busca: '', assistencia: '', prazo: '', ordens: '' }

/**
 * Built for a given day, because both the status badge and its sentence depend on it.
 */
const colunas = (dia: string): Coluna<OrdemDeManutencao>[] => [
  {
    key: 'bem',
    header: 'Bem',
    sortable: true,
    accessor: ({ patrimonio }) => patrimonio,
    cede: { peso: 2, minimoPx: 180 },
    render: ({ patrimonio, categoria, defeito }) => (
      <ComApoio apoio={[defeito]}>
        {patrimonio} · {categoria}
      </ComApoio>
    ),
  },
  {
    key: 'situacao',
    header: 'Como está',
    sortable: true,
    // Gives the position in URGENCIA rather than the label, so 'Vence hoje' is 1 and comes before
    // 'No prazo', which is 3.
    accessor: ordem => URGENCIA.indexOf(situacaoDoPrazoDaOs(ordem, dia)),
    cede: { peso: 3, minimoPx: 220 },
    render(ordem) {
      const { rotulo, tom } = PRAZOS[situacaoDoPrazoDaOs(ordem, dia)]
      return (
        <ComApoio apoio={[fraseDaOs(ordem, dia)]}>
          <Selo tom={tom}>{rotulo}</Selo>
        </ComApoio>
      )
    },
  },
  { key: 'assistencia', header: 'Assistência', sortable: true, accessor: ({ fornecedor }) => fornecedor },
  {
    key: 'valor',
    header: 'Orçado',
    align: 'right',
    sortable: true,
    // A missing estimate counts as 0 here, although the cell shows a dash for it.
    accessor: ({ orcamentoCentavos = 0 }) => orcamentoCentavos,
    // The charged amount appears under the estimate only when it is above zero or otherwise
    // non-zero; the double negation turns a 0 into false, so it is not handed on as a value to
    // show.
    render: ({ orcamentoCentavos: orcado, cobradoCentavos: cobrado }) => (
      <ComApoio apoio={[!!cobrado && `cobrou ${formatarCentavos(cobrado)}`]}>
        {orcado ? formatarCentavos(orcado) : '—'}
      </ComApoio>
    ),
  },
]

const COLUNAS_DO_DESEMPENHO: readonly Coluna<DesempenhoDaAssistencia>[] = [
  {
    key: 'fornecedor',
    header: 'Assistência',
    cede: { peso: 3, minimoPx: 200 },
    // Any alert about the shop goes beneath its name, as supporting text.
    render: linha => <ComApoio apoio={[alertaDaAssistencia(linha)]}>{linha.fornecedor}</ComApoio>,
  },
  { key: 'consertos', header: 'Consertos', align: 'right', accessor: ({ consertos }) => consertos },
  { key: 'abertas', header: 'Lá agora', align: 'right', accessor: ({ abertas }) => abertas },
  { key: 'atrasadas', header: 'Com atraso', align: 'right', accessor: ({ atrasadas }) => atrasadas },
  {
    key: 'dias',
    header: 'Dias, em média',
    align: 'right',
    // Only a missing average becomes a dash; an average of 0 days is shown as 0.
    render: ({ diasMedios }) => diasMedios ?? '—',
  },
  {
    key: 'cobrado',
    header: 'Cobrado',
    align: 'right',
    render: ({ cobradoCentavos }) => formatarCentavos(cobradoCentavos),
  },
]

interface Props {
  ordens: readonly OrdemDeManutencao[]
  ativos: readonly Ativo[]
  aoAbrirBem: (ativoId: string) => void
}

export function FilaDaAssistencia({ ordens, ativos, aoAbrirBem }: Props) {
  const { ator } = useAuth()
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // The order whose window is open, or null when there is none. It is the object from the clicked
  // row, not a lookup by id.
  const [aberta, setAberta] = useState<OrdemDeManutencao | null>(null)
  const dia = useHoje()
  // Receives the unfiltered orders, plus the goods, which are needed to find those under repair
  // without an open order.
  const { abertas, vencidas, semPrazo, semOs, orcadoAbertoCentavos } = resumoDasOs(ordens, ativos, dia)
  // With no choice the list is limited to open orders. The search then looks in five fields,
  // including the shop's own number. Sorting goes by urgency and, within the same status, by the
  // latest opening first; it acts on the filtered copy, so the orders received keep their order.
  const visiveis = filtrarPorValores(ordens, [
    { valor: filtros.ordens || 'aberta', de: ({ situacao }) => situacao },
    { valor: filtros.assistencia, de: ({ fornecedor }) => fornecedor },
    { valor: filtros.prazo, de: ordem => situacaoDoPrazoDaOs(ordem, dia) },
  ])
    .filter(({ patrimonio, categoria, defeito, fornecedor, numeroFornecedor }) =>
      textoCasa(filtros.busca, patrimonio, categoria, defeito, fornecedor, numeroFornecedor),
    )
    .sort(
      (a, b) =>
        URGENCIA.indexOf(situacaoDoPrazoDaOs(a, dia)) - URGENCIA.indexOf(situacaoDoPrazoDaOs(b, dia)) ||
        b.abertaEm.localeCompare(a.abertaEm),
    )
  // Makes the click handler for an indicator. Clicking the active one clears the deadline, and
  // clicking the other replaces it. Either way the list returns to open orders, which are the ones
  // these indicators describe.
  const alternar = (prazo: string) => () => filtrar({ ordens: '', prazo: filtros.prazo === prazo ? '' : prazo })

  function abrir(ordem: OrdemDeManutencao) {
    // The order's window needs an open order and a signed-in actor who handles repairs. In every
    // other case the click opens the item's page, so the row still leads somewhere.
    if (ordem.situacao === 'aberta' && ator && cuidaDosConsertos(ator)) setAberta(ordem)
    else aoAbrirBem(ordem.ativoId)
  }

  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            { rotulo: 'Na assistência', valor: abertas.length },
            {
              rotulo: 'Prazo vencido',
              valor: vencidas.length,
              tom: vencidas.length ? 'grave' : 'neutro',
              ativo: filtros.prazo === 'vencido',
              aoClicar: alternar('vencido'),
            },
            {
              rotulo: 'Sem prazo',
              valor: semPrazo.length,
              tom: semPrazo.length ? 'atencao' : 'neutro',
              ativo: filtros.prazo === 'sem-prazo',
              aoClicar: alternar('sem-prazo'),
            },
            { rotulo: 'Orçado em aberto', valor: formatarCentavos(orcadoAbertoCentavos) },
          ]}
        />
      </AntesDaLista>
      {semOs.length > 0 && (
        <p className="text-sm text-slate-700">
          Em manutenção sem ordem aberta:{' '}
          {semOs.map(({ id, patrimonio }, i) => (
            <span key={id}>
              {i > 0 && ', '}
              <button
                type="button"
                className="font-medium text-marca-700 hover:underline"
                onClick={() => aoAbrirBem(id)}
              >
                {patrimonio}
              </button>
            </span>
          ))}
          .
        </p>
      )}
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Número, tipo, defeito…"
          />
        }
        filtros={[
          {
            rotulo: 'Ordens',
            valor: filtros.ordens,
            // Drops the deadline when the situation changes; otherwise a choice such as 'vencido'
            // would go on narrowing a list of finished orders. It mirrors alternar, which resets
            // the situation when a deadline is picked.
            aoMudar: escolhidas => filtrar({ ordens: escolhidas, prazo: '' }),
            opcoes: FECHADAS,
            todos: 'Abertas',
            ordenar: false,
          },
          {
            rotulo: 'Assistência',
            valor: filtros.assistencia,
            // Leaves the situation and the deadline alone, so it narrows the current list further.
            // The shops on offer come from all orders, so one with nothing in the present list can
            // still be chosen.
            aoMudar: assistencia => filtrar({ assistencia }),
            opcoes: opcoesDosValores(ordens, ({ fornecedor }) => fornecedor),
            todos: 'Todas',
          },
        ]}
        extraAtivo={filtros.prazo !== ''}
        aoLimpar={() => filtrar(SEM_FILTROS)}
        mostrando={visiveis.length}
        total={ordens.length}
        nomeDoItem={['ordem', 'ordens']}
      />
      <DataTable
        noEndereco
        columns={colunas(dia)}
        data={visiveis}
        getRowId={({ id }) => id}
        aoAbrir={abrir}
        emptyMessage={
          ordens.length
            ? 'Nenhuma ordem com estes filtros.'
            : 'Nenhum bem foi para conserto ainda. Abra a ficha de um e use "Mandar para conserto".'
        }
      />
      {ordens.length > 0 && (
        <SecaoDaPagina>
          <h3 className="mb-2 text-sm font-semibold text-slate-900">Cada assistência</h3>
          <DataTable
            columns={COLUNAS_DO_DESEMPENHO}
            data={desempenhoPorAssistencia(ordens, dia)}
            getRowId={({ fornecedor }) => fornecedor}
          />
        </SecaoDaPagina>
      )}
      {aberta && (
        <JanelaDaOrdem
          ordem={aberta}
          aoFechar={() => setAberta(null)}
          aoAbrirBem={() => {
            // Closes the window first, so it is not left over the item's page. The id can still be
            // read on the next line because aberta keeps its value for this render.
            setAberta(null)
            aoAbrirBem(aberta.ativoId)
          }}
        />
      )}
    </>
  )
}
