/*
 * Shows the spending of one cost centre in a window: the chosen month against earlier ones, the
 * year so far, a month-by-month series, the categories and the latest expenses. The centre's id is
 * first widened to a set with its children, and resumoDoCentro does all the sums over the expenses
 * that belong to that set. The rest is display, and each figure comes from that one summary.
 */
import { mesAnterior } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { centroEFilhos, rotuloDoCentro } from '../centrosDeCusto'
import { resumoDoCentro } from '../gastoDosCentros'
import { mesCurto } from './mesCurto'
import type { DadosDoPlano } from './useDadosDoPlano'

/**
 * Kept outside the components because the columns depend on no prop or state, so the same array is
 * used on every render.
 */
const COLUNAS: Coluna<Despesa>[] = [
  {
    key: 'descricao',
    header: 'Lançamento',
    cede: { peso: 1, minimoPx: 160 },
    render: d => <ComApoio apoio={[d.fornecedorNome]}>{d.descricao}</ComApoio>,
  },
  { key: 'competencia', header: 'Competência', render: d => diaBr(d.dataCompetencia) },
  { key: 'valor', header: 'Valor', align: 'right', render: d => formatarCentavos(d.valorCentavos) },
]

/**
 * Needs nothing but a summary, so it can be shown for any selection of expenses that
 * resumoDoCentro can sum up, not just for a centre.
 */
export const DeOndeVemOGasto = ({ resumo }: { resumo: ReturnType<typeof resumoDoCentro> }) => (
  <>
    <BlocoDaJanela titulo="Por categoria, no ano">
      <ListaDeBarras linhas={resumo.categorias.map(uma => ({ rotulo: uma.nome, valor: uma.valorCentavos }))} />
    </BlocoDaJanela>
    <BlocoDaJanela titulo="Últimos lançamentos">
      <DataTable
        columns={COLUNAS}
        data={resumo.ultimos}
        getRowId={linha => linha.id}
        emptyMessage="Nenhum em 12 meses."
      />
    </BlocoDaJanela>
  </>
)

export function DetalheDoCentro({ id, dados, aoFechar }: { id: string; dados: DadosDoPlano; aoFechar: () => void }) {
  const { centros, mes } = dados
  // The set includes the centre itself, so a size of 1 means that nothing is inside it. With two
  // children the size is 3 and the subtitle tells the reader that their spending is counted too.
  const dele = centroEFilhos(id, centros)
  // The pertence test decides which expenses enter the summary. An expense with no centre is
  // looked up as an empty string, since the set holds ids. The categories and the month come along
  // in dados.
  const resumo = resumoDoCentro({ ...dados, pertence: ({ centroCustoId }) => dele.has(centroCustoId ?? '') })
  // Entries counted in foraDaSoma are not part of the amounts, so the notice explains why the
  // totals can be lower than the expenses a reader would add up by hand.
  return (
    <Janela
      open
      size="xl"
      title={rotuloDoCentro(id, centros)}
      subtitulo={dele.size > 1 && 'Com os centros que estão dentro dele'}
      aoFechar={aoFechar}
    >
      <div className="flex flex-col gap-2">
        <Indicadores
          itens={[
            { rotulo: `Gasto em ${mesCurto(mes)}`, valor: formatarCentavos(resumo.mesAtualCentavos) },
            { rotulo: `Em ${mesCurto(mesAnterior(mes))}`, valor: formatarCentavos(resumo.mesAnteriorCentavos) },
            { rotulo: 'Média', apoio: 'dos 3 meses anteriores', valor: formatarCentavos(resumo.media3Centavos) },
            {
              rotulo: 'No ano',
              valor: formatarCentavos(resumo.anoCentavos),
              apoio: pluralizar(resumo.lancamentosNoAno, 'lançamento', 'lançamentos'),
            },
          ]}
        />
        {resumo.foraDaSoma > 0 && (
          <Aviso gravidade="info">
            Fora da soma, por não ser gasto da operação (investimento, financiamento ou uso de provisão):{' '}
            {pluralizar(resumo.foraDaSoma, 'lançamento', 'lançamentos')}.
          </Aviso>
        )}
        <BlocoDaJanela titulo="Mês a mês">
          <ListaDeBarras linhas={resumo.serie.map(um => ({ rotulo: mesCurto(um.mes), valor: um.valorCentavos }))} />
        </BlocoDaJanela>
        <DeOndeVemOGasto resumo={resumo} />
      </div>
    </Janela>
  )
}
