/*
 * Shows the fuel records of a chosen period in a table, with totals, filters and a CSV export. The
 * period is handed to useAbastecimentos, while the car and payer filters only narrow, in memory,
 * what that hook returned. The narrowed list feeds the table, the totals, the count and the
 * export, so all four agree. Two overlays hang off local state: the detail drawer, found by id,
 * and the form for a new record.
 */
import { Fuel } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import { comMilhares, numeroBr } from '../regras/valores'
import { opcoesDosCarros } from '../regras/veiculo'
import { linhasDosAbastecimentos } from '../relatorios/planilhas'
import { type Abastecimento, PAGAMENTOS_DO_ABASTECIMENTO } from '../tipos'
import { DetalheDoAbastecimento } from './DetalheDoAbastecimento'
import { FormularioDeAbastecimento } from './FormularioDeAbastecimento'
import { SeloDoReembolso } from './SeloDoReembolso'
import { useAbastecimentos } from './useAbastecimentos'

/**
 * The accessor gives the plain value of a cell and render gives the text on screen. Missing
 * numbers become 0 in the accessor, so a row without litres sorts together with 0 L although it
 * reads "—".
 */
const COLUNAS: readonly Coluna<Abastecimento>[] = [
  { key: 'em', header: 'Quando', sortable: true, accessor: ({ em }) => em, render: ({ em }) => dataHoraBr(em) },
  { key: 'placa', header: 'Carro', sortable: true, accessor: ({ placa }) => placa },
  { key: 'quem', header: 'Quem abasteceu', sortable: true, accessor: ({ motoristaNome }) => motoristaNome },
  {
    key: 'km',
    header: 'Km',
    align: 'right',
    accessor: ({ km }) => km ?? 0,
    render: ({ km }) => (km === null ? 'sem km' : comMilhares(km)),
  },
  {
    key: 'litros',
    header: 'Litros',
    align: 'right',
    sortable: true,
    accessor: ({ litros }) => litros ?? 0,
    render: ({ litros }) => (litros === null ? '—' : numeroBr(litros)),
  },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    sortable: true,
    accessor: ({ valorCentavos }) => valorCentavos ?? 0,
    render: ({ valorCentavos }) => (valorCentavos === null ? '—' : formatarCentavos(valorCentavos)),
  },
  { key: 'pagamento', header: 'Quem pagou', render: feito => <SeloDoReembolso abastecimento={feito} /> },
]

/**
 * The period, the filters and the table are all given this one name, so a change here must keep
 * the three together.
 */
const LISTA = 'abastecidos'
const SEM_FILTRO = { carro: '', pagamento: '' }

export function AbaDeAbastecimentos({ frota: { veiculos } }: PropsDaAba) {
  const { ator } = useAuth()
  // Starts from periodoDosUltimosDias(30). A new period changes what useAbastecimentos is asked
  // for, unlike the filters below.
  const [periodo, setPeriodo] = useFiltrosDaTela(periodoDosUltimosDias(30), LISTA)
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTRO, LISTA)
  const { abastecimentos, carregando, erro } = useAbastecimentos(periodo)
  const [registrando, setRegistrando] = useState(false)
  // Holds the id of the open record, with the empty string meaning that the drawer is closed.
  const [aberto, setAberto] = useState('')
  // An empty filter lets each record through, and the two filters add up. filter returns a new
  // array, so the in-place sort leaves the hook's list untouched. The newest comes first: when a
  // is older than b the comparator gives 1 - 0 = 1 and b moves ahead, and equal moments give 0.
  const visiveis = abastecimentos
    .filter(
      ({ veiculoId, pagamento }) =>
        (!filtros.carro || veiculoId === filtros.carro) && (!filtros.pagamento || pagamento === filtros.pagamento),
    )
    .sort((a, b) => Number(a.em < b.em) - Number(a.em > b.em))
  // Searched in the unfiltered list, so a filter that hides the row doesn't close its drawer. A
  // record that leaves the list, for instance after being deleted, makes this undefined and the
  // drawer goes away.
  const feito = abastecimentos.find(({ id }) => id === aberto)
  // Unknown amounts count as zero: 40, null and 22.5 litres add up to 62.5, with no hint on screen
  // that one record had no figure.
  const litros = somaDe(visiveis, um => um.litros ?? 0)
  const valor = somaDe(visiveis, um => um.valorCentavos ?? 0)

  return (
    <div className="flex flex-col gap-4">
      <PeriodoRapido
        valor={periodo}
        aoMudar={setPeriodo}
        complemento={visiveis.length > 0 && `— ${numeroBr(litros)} L, ${formatarCentavos(valor)}`}
      />
      <FiltrosDaLista
        mostrando={visiveis.length}
        total={abastecimentos.length}
        nomeDoItem={['abastecimento', 'abastecimentos']}
        deOnde="do período"
        aoLimpar={() => filtrar(SEM_FILTRO)}
        filtros={[
          {
            rotulo: 'Carro',
            valor: filtros.carro,
            // Only the changed key is passed here, whereas aoLimpar passes the whole of SEM_FILTRO
            // to reset both.
            aoMudar: carro => filtrar({ carro }),
            opcoes: opcoesDosCarros(veiculos),
          },
          {
            rotulo: 'Quem pagou',
            valor: filtros.pagamento,
            aoMudar: pagamento => filtrar({ pagamento }),
            opcoes: PAGAMENTOS_DO_ABASTECIMENTO,
          },
        ]}
        acoes={
          <>
            <BotaoDeExportar
              exportar={() =>
                exportarCsv(linhasDosAbastecimentos(visiveis), `abastecimentos-${periodo.de}-a-${periodo.ate}`)
              }
            />
            <Botao icone={<Fuel aria-hidden size={16} />} onClick={() => setRegistrando(true)}>
              Registrar abastecimento
            </Botao>
          </>
        }
      />
      {erro ? (
        <ErroComTentar mensagem={erro} />
      ) : carregando ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <DataTable
          noEndereco={LISTA}
          columns={COLUNAS}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => setAberto(id)}
          emptyMessage={
            abastecimentos.length
              ? 'Nenhum abastecimento com estes filtros.'
              : 'Ninguém registrou abastecimentos neste período.'
          }
        />
      )}
      {feito && <DetalheDoAbastecimento feito={feito} aoFechar={() => setAberto('')} />}
      {registrando && ator && (
        <FormularioDeAbastecimento ator={ator} veiculos={veiculos} aoFechar={() => setRegistrando(false)} />
      )}
    </div>
  )
}
