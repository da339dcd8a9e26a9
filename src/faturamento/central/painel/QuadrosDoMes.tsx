/*
 * Draws the chosen month's figures: the clickable cards, the bridge from forecast to net, the
 * twelve-month series and the rankings by client and by company. The sums come from the
 * calculation modules, in cents; this code memoizes them, turns them into text and passes them to
 * the chart components. Cards and charts start from the same panel object, while the rankings need
 * only the invoices and the month.
 */
import { useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { GraficoCascata } from '@/data/ui/graficos/GraficoCascata'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras } from '@/data/ui/graficos/series'
import { useNavegar } from '@/shell/inicio/navegar'
import { enderecoNaCentral } from '../enderecos'
import type { Central } from '../useCentral'
import { cartoesDaCompetencia, destinoDoCartao } from './cartoesDaCompetencia'
import {
  faturadoPorEmpresa,
  maioresClientes,
  type Painel,
  pontePrevistoFaturado,
  serieDeDozeMeses,
} from './mesDoPainel'
import { Quadro } from './Quadro'

export function CartoesDoMes({ painel }: { painel: Painel }) {
  const navegar = useNavegar()
  // Depends on the panel object as a whole, so the caller must keep its identity stable between
  // renders.
  const cartoes = useMemo(() => cartoesDaCompetencia(painel), [painel])
  const { competencia } = painel
  return (
    <section aria-label="Números do mês" className="flex flex-col gap-2">
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-3 2xl:grid-cols-6">
        {cartoes.map(({ id, rotulo, centavos, textoQuantidade, apoio, tom }) => (
          <CartaoKpi
            key={id}
            rotulo={rotulo}
            valor={formatarCentavos(centavos)}
            apoio={[textoQuantidade, apoio].filter(Boolean).join(' · ')}
            tom={tom}
            aoClicar={() => navegar(enderecoNaCentral(destinoDoCartao(id, competencia), competencia))}
          />
        ))}
      </div>
      <details className="text-sm text-slate-600">
        <summary className="w-fit cursor-pointer py-1">Como cada número é calculado</summary>
        <dl className="mt-1 grid gap-3 md:grid-cols-2 xl:grid-cols-3">
          {cartoes.map(({ id, rotulo, definicao }) => (
            <div key={id}>
              <dt className="font-medium text-slate-900">{rotulo}</dt>
              <dd>{definicao}</dd>
            </div>
          ))}
        </dl>
      </details>
    </section>
  )
}

/**
 * Matched by position with the three values of each month in the twelve-month chart: reordering
 * one without the other would put amounts under the wrong name and colour.
 */
const SERIES = [
  { nome: 'Previsto', cor: PALETA_FINANCEIRA.neutro },
  { nome: 'Faturado', cor: PALETA_FINANCEIRA.resultado },
  { nome: 'Recebido', cor: PALETA_FINANCEIRA.receita },
]

export function GraficosDoMes({ painel }: { painel: Painel }) {
  const ponte = useMemo(() => pontePrevistoFaturado(painel), [painel])
  const serie = useMemo(() => serieDeDozeMeses(painel), [painel])
  return (
    <>
      <Quadro
        titulo="Do previsto ao líquido"
        apoio={`Bruto de ${formatarCentavos(ponte.brutoCentavos)}, líquido de ${formatarCentavos(ponte.liquidoCentavos)}.`}
      >
        <GraficoCascata passos={ponte.passos} descricao="Do previsto ao líquido" />
      </Quadro>
      <Quadro titulo="Doze meses" apoio="Previsto e faturado pela competência; recebido pelo dia do pagamento.">
        <GraficoDeBarras
          descricao="Previsto, faturado e recebido em doze meses"
          series={SERIES}
          grupos={serie.map(mes => ({
            rotulo: mes.rotulo,
            valores: [mes.previstoCentavos, mes.faturadoCentavos, mes.recebidoCentavos],
          }))}
        />
      </Quadro>
    </>
  )
}

/**
 * Clients are ranked over twelve months and companies over the chosen month alone, so the two
 * lists aren't expected to add up to the same total.
 */
export function QuemFaturou({ central: { faturas, competencia, nomes } }: { central: Central }) {
  const clientes = useMemo(() => maioresClientes(faturas, competencia), [faturas, competencia])
  const empresas = useMemo(() => faturadoPorEmpresa(faturas, competencia), [faturas, competencia])
  // Shared by both rankings, whose rows have the same shape. Invoices without a client or company
  // arrive grouped under an empty id, and the fallback label is used when the lookup returns no
  // name. The bar's length follows the cents, while the percentage appears only in the text.
  const barras = (somas: typeof clientes, nomeDe: (id: string) => string | undefined, semNome: string) => (
    <ListaDeBarras
      linhas={somas.map(({ id, centavos, pct }) => ({
        rotulo: nomeDe(id) ?? semNome,
        valor: centavos,
        texto: `${formatarCentavos(centavos)} · ${quantidadeEmTexto(pct)}%`,
      }))}
    />
  )
  return (
    <>
      <Quadro titulo="Maiores clientes" apoio={`Bruto faturado nos doze meses até ${mesBr(competencia)}.`}>
        {barras(clientes, nomes.cliente, 'Sem cliente')}
      </Quadro>
      <Quadro titulo="Faturado por empresa" apoio={`Bruto de ${mesBr(competencia)}.`}>
        {barras(empresas, nomes.empresa, 'Sem empresa')}
      </Quadro>
    </>
  )
}
