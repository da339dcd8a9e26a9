/*
 * Builds the fleet report for a period, narrowed by car and by posto. AbaDeRelatorios owns the
 * filters, works out the chosen vehicles and a readable text of the filters, and mounts Relatorio
 * only with a valid period. Relatorio gets a painel and a uso from useRelatorioDaFrota, and the
 * indicators, tables, spreadsheets, papers and alerts all read from those two, so they agree with
 * one another. The columns are constants outside the components because they need nothing from a
 * render.
 */
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { exportarCsv } from '@/data/csv/csv'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoDosUltimosDias, periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { type AlertaDaFrota, emKmPorLitro } from '../abastecer/consumo'
import { BotoesDoPapel } from '../BotoesDoPapel'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import { comMilhares } from '../regras/valores'
import { opcoesDosCarros } from '../regras/veiculo'
import type { Veiculo } from '../tipos'
import type { Frota } from '../useFrota'
import { BarrasDoConsumo } from './BarrasDoConsumo'
import type { CarroNoRanking } from './painelDaFrota'
import { papelDaFrotaNoPeriodo, papelDoUsoPorMotorista, semCarros } from './papeisDaFrota'
import { linhasDeUsoPorPessoa, linhasDoRankingDaFrota } from './planilhas'
import {
  abasteceu,
  comSinalDeMais,
  emLitros,
  emReaisPorKm,
  litrosDaPessoa,
  NOTA_DA_ESTIMATIVA,
  reembolsosDaPessoa,
} from './textos'
import { useRelatorioDaFrota } from './useRelatorioDaFrota'
import type { UsoDaPessoa } from './usoPorPessoa'

/**
 * Where a column has both, accessor hands the table the raw value and render draws the cell, so
 * numbers stay numbers instead of being compared as formatted text.
 */
const COLUNAS_DOS_CARROS: readonly Coluna<CarroNoRanking>[] = [
  {
    key: 'placa',
    header: 'Veículo',
    sortable: true,
    accessor: ({ placa }) => placa,
    // An empty plate is replaced only in what is drawn; the accessor still returns it empty.
    render: ({ placa, modelo }) => (
      <>
        {placa || 'Sem placa'}
        <span className="block text-xs text-slate-600">{modelo}</span>
      </>
    ),
  },
  {
    key: 'km',
    header: 'Km',
    align: 'right',
    sortable: true,
    accessor: ({ km }) => km,
    render: ({ km }) => comMilhares(km),
  },
  {
    key: 'litros',
    header: 'Litros',
    align: 'right',
    sortable: true,
    accessor: ({ litros }) => litros,
    render: ({ litros }) => emLitros(litros),
  },
  {
    key: 'gasto',
    header: 'Combustível',
    align: 'right',
    sortable: true,
    accessor: ({ gastoCentavos }) => gastoCentavos,
    render: ({ gastoCentavos }) => formatarCentavos(gastoCentavos),
  },
  {
    key: 'custo',
    header: 'Custo/km',
    align: 'right',
    sortable: true,
    // A car without a cost per km counts as 0 here and so ranks level with a cost of zero. The
    // render below receives the original value, not this 0.
    accessor: ({ centavosPorKm }) => centavosPorKm ?? 0,
    render: ({ centavosPorKm }) => emReaisPorKm(centavosPorKm),
  },
  { key: 'consumo', header: 'Previsto × real', render: ({ previsto }) => <BarrasDoConsumo consumo={previsto} /> },
  { key: 'avarias', header: 'Avarias', align: 'right', sortable: true, accessor: ({ avarias }) => avarias },
]

/**
 * The columns for litres, fuelling and refunds pass their text functions directly as render, so
 * those functions receive the whole row. They have no accessor and are not sortable.
 */
const COLUNAS_DAS_PESSOAS: readonly Coluna<UsoDaPessoa>[] = [
  { key: 'nome', header: 'Pessoa', sortable: true, accessor: ({ nome }) => nome },
  {
    key: 'km',
    header: 'Km',
    align: 'right',
    sortable: true,
    accessor: ({ km }) => km,
    render: ({ km }) => comMilhares(km),
  },
  { key: 'litros', header: 'Litros (estim.)', align: 'right', render: litrosDaPessoa },
  {
    key: 'custo',
    header: 'Custo (estim.)',
    align: 'right',
    sortable: true,
    accessor: ({ custoEstimadoCentavos }) => custoEstimadoCentavos ?? 0,
    // Null means there is no estimate and becomes a dash, while an estimate of 0 is still printed
    // as money, even though both give 0 in the accessor.
    render: ({ custoEstimadoCentavos: custo }) => (custo === null ? '—' : formatarCentavos(custo)),
  },
  { key: 'abasteceu', header: 'Abasteceu', render: abasteceu },
  { key: 'reembolsos', header: 'Reembolsos', render: reembolsosDaPessoa },
]

/**
 * With no alerts this returns false, which React draws as nothing, so no empty card appears. The
 * key joins four fields because one car can have several alerts of the same type, even at the same
 * moment, told apart by their text.
 */
const Alertas = ({ alertas }: { alertas: readonly AlertaDaFrota[] }) =>
  alertas.length > 0 && (
    <Cartao>
      <CartaoTitulo>Para conferir ({alertas.length})</CartaoTitulo>
      <ul className="flex max-h-80 flex-col gap-2 overflow-y-auto">
        {alertas.map(({ tipo, peso, veiculoId, em, texto }) => (
          <li key={`${tipo}-${veiculoId}-${em}-${texto}`}>
            <Aviso gravidade={peso === 'forte' ? 'impede' : 'atencao'}>{texto}</Aviso>
          </li>
        ))}
      </ul>
    </Cartao>
  )

/**
 * The vehicles arrive already filtered, while frota is the whole fleet. The filtros field is text
 * for people, used on the paper and in the empty message of the ranking; it selects nothing.
 */
interface PropsDoRelatorio {
  periodo: Periodo
  veiculos: readonly Veiculo[]
  frota: Frota
  filtros: string
}

function Relatorio({ periodo, veiculos, frota, filtros }: PropsDoRelatorio) {
  // Hooks come before the early returns so that their order never changes between renders.
  const { relatorio, carregando, erro } = useRelatorioDaFrota(periodo, veiculos, frota)
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  if (erro) return <ErroComTentar mensagem={erro} />
  // Testing relatorio as well as the loading flag covers a moment with neither error nor data, and
  // lets TypeScript treat it as present from here on.
  if (carregando || !relatorio) return <Esqueleto linhas={10} altura="h-12" />
  const { painel, uso } = relatorio
  // When previsto.medidos is zero, the indicator shows a dash and "nenhum carro medido", since a
  // difference of 0 would read as a perfect match. In semVistoria, null days means never
  // inspected.
  const { previsto, consumoMedio, semVistoria } = painel
  // Suffix shared by the names of the papers and spreadsheets, so files of different periods don't
  // get the same name. The list of cars without a recent inspection has its own dias, a number of
  // days, which hides this one inside that map.
  const dias = `${periodo.de}-a-${periodo.ate}`
  // A function, not an object, so that emitidoEm is read when a paper is assembled rather than
  // when the screen was drawn. It carries what both papers need, with the period's fields spread
  // at the top level; the fleet paper adds painel and filtros.
  const pedido = () => ({ ...periodo, marca, uso, emitidoEm: agoraEmISO() })
  return (
    <>
      <div className="flex flex-wrap gap-x-6 gap-y-2">
        <BotoesDoPapel
          oQue="o relatório"
          nome="Relatório da frota"
          arquivo={`relatorio-frota-${dias}.pdf`}
          montar={() => papelDaFrotaNoPeriodo({ ...pedido(), painel, filtros })}
        />
        <BotoesDoPapel
          oQue="o relatório"
          nome="Uso por motorista"
          arquivo={`uso-por-motorista-${dias}.pdf`}
          montar={() => papelDoUsoPorMotorista(pedido())}
        />
      </div>
      <Indicadores
        itens={[
          { rotulo: 'Km rodados', valor: comMilhares(painel.kmNoPeriodo) },
          { rotulo: 'Combustível', valor: emLitros(painel.litros), apoio: formatarCentavos(painel.gastoCentavos) },
          {
            rotulo: 'Consumo médio',
            valor: consumoMedio === null ? '—' : emKmPorLitro(consumoMedio),
            apoio: emReaisPorKm(painel.centavosPorKm),
          },
          {
            rotulo: 'Previsto × real',
            valor: previsto.medidos
              ? comSinalDeMais(previsto.diferencaLitros, emLitros(previsto.diferencaLitros))
              : '—',
            apoio: previsto.medidos
              ? comSinalDeMais(previsto.diferencaCentavos, formatarCentavos(previsto.diferencaCentavos))
              : 'nenhum carro medido',
          },
        ]}
      />
      <section className="flex flex-col gap-2">
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h3 className="text-sm font-semibold text-slate-900">Carro a carro</h3>
          <BotaoDeExportar exportar={() => exportarCsv(linhasDoRankingDaFrota(painel.ranking), `frota-${dias}`)} />
        </div>
        <DataTable
          noEndereco="ranking"
          columns={COLUNAS_DOS_CARROS}
          data={painel.ranking}
          getRowId={({ id }) => id}
          emptyMessage={semCarros(filtros)}
        />
      </section>
      <section className="flex flex-col gap-2">
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h3 className="text-sm font-semibold text-slate-900">Uso por motorista (estimado)</h3>
          <BotaoDeExportar
            exportar={() => exportarCsv(linhasDeUsoPorPessoa(uso.pessoas), `uso-por-motorista-${dias}`)}
          />
        </div>
        <DataTable
          noEndereco="pessoas"
          columns={COLUNAS_DAS_PESSOAS}
          data={uso.pessoas}
          getRowId={({ uid }) => uid}
          emptyMessage="Nenhuma vistoria com km no período para atribuir o uso."
        />
        <p className="max-w-prose text-xs text-slate-600">{NOTA_DA_ESTIMATIVA}</p>
      </section>
      <Alertas alertas={[...uso.alertas, ...painel.alertas]} />
      {semVistoria.length > 0 && (
        <Cartao>
          <CartaoTitulo>Sem vistoria recente</CartaoTitulo>
          <ul className="flex flex-wrap gap-x-6 gap-y-1 text-sm text-slate-700">
            {semVistoria.map(({ placa, dias }) => (
              <li key={placa}>
                <b className="font-medium text-slate-900">{placa}</b> {dias === null ? 'nunca' : `há ${dias} dias`}
              </li>
            ))}
          </ul>
        </Cartao>
      )}
    </>
  )
}

const LISTA = 'relatorio'
/**
 * Serves as both the starting value and what the clear button applies. It has no dates, so
 * clearing empties car and posto without naming the period.
 */
const SEM_FILTRO = { carro: '', posto: '' }

export function AbaDeRelatorios({ frota }: PropsDaAba) {
  const { veiculos } = frota
  const [periodo, setPeriodo] = useFiltrosDaTela(periodoDosUltimosDias(30), LISTA)
  const [{ carro, posto }, filtrar] = useFiltrosDaTela(SEM_FILTRO, LISTA)
  // An empty filter lets every car through, and two filled ones must both match. With cars A and B
  // at posto 1 and C at posto 2, choosing posto 1 leaves A and B, while posto 1 with car C leaves
  // none. The memo keeps the same array between renders until an input changes, since it is passed
  // on to the report hook.
  const escolhidos = useMemo(
    () => veiculos.filter(({ id, postoId }) => (!carro || id === carro) && (!posto || postoId === posto)),
    [veiculos, carro, posto],
  )
  // Options for both filters come from all the vehicles, not from the chosen ones; otherwise
  // picking a car would remove the others from the list.
  const carros = opcoesDosCarros(veiculos)
  const postos = opcoesDistintas(
    veiculos,
    ({ postoId }) => postoId,
    (_, { alocacao }) => alocacao?.postoNome,
    'Posto',
  )
  // Turns a chosen id into its label. An id with no option gives undefined, which the
  // filter(Boolean) below drops: with only a posto chosen the text is just its name, and with
  // neither it is empty.
  const nomeDe = (opcoes: readonly { id: string; nome: string }[], id: string) =>
    opcoes.find(opcao => opcao.id === id)?.nome
  return (
    <div className="flex flex-col gap-4">
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        filtros={[
          { rotulo: 'Carro', valor: carro, aoMudar: novo => filtrar({ carro: novo }), opcoes: carros },
          { rotulo: 'Posto', valor: posto, aoMudar: novo => filtrar({ posto: novo }), opcoes: postos },
        ]}
      />
      {periodoValido(periodo) ? (
        <Relatorio
          periodo={periodo}
          veiculos={escolhidos}
          frota={frota}
          filtros={[nomeDe(carros, carro), nomeDe(postos, posto)].filter(Boolean).join(' · ')}
        />
      ) : (
        <Aviso>Escolha as duas datas do período.</Aviso>
      )}
    </div>
  )
}
