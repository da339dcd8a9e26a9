/*
 * Opens a window on one branch of the margin tree, with the month's figures, a six-month chart and
 * the origin of its spending. One read covers the whole series, and the margin is then worked out
 * month by month from that same request. The spending block takes another path: it starts from the
 * expenses in `dados`, splits the benefit bills and keeps what falls on the branch's postos.
 */
import { useMemo } from 'react'
import { ratearContasDeBeneficio } from '@/beneficios/pagar/rateioDoBeneficio'
import { mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras } from '@/data/ui/graficos/series'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { resumoDoCentro } from '../../plano/gastoDosCentros'
import { DeOndeVemOGasto } from '../../plano/tela/DetalheDoCentro'
import { mesCurto } from '../../plano/tela/mesCurto'
import type { DadosDoPlano } from '../../plano/tela/useDadosDoPlano'
import type { RamoDaMargem } from '../arvoreDasMargens'
import { type ComResultado, margemClientes } from '../margemClientes'
import { margemPostos } from '../margemPostos'
import type { PedidoDaMargem } from '../movimentoDoPeriodo'
import { useDadosDaMargem } from './useDadosDaMargem'

/**
 * Counts the month shown, hence the minus one when the start is computed: for 2025-06 the series
 * runs from 2025-01 to 2025-06.
 */
const MESES_NA_SERIE = 6

/**
 * The order must match `valores` in the chart below: revenue first, direct cost second.
 */
const SERIES = [
  { nome: 'Receita', cor: PALETA_FINANCEIRA.entrada },
  { nome: 'Custo direto', cor: PALETA_FINANCEIRA.saida },
]

/**
 * A branch with no line in the month yields an empty object, so its fields are undefined and the
 * readers below turn them into zero.
 */
const margemDe = ({ tipo, id }: RamoDaMargem, pedido: PedidoDaMargem): Partial<ComResultado> =>
  (tipo === 'posto'
    ? margemPostos(pedido).linhas.find(({ postoId }) => postoId === id)
    : margemClientes(pedido).linhas.find(({ clienteId }) => clienteId === id)) ?? {}

const numero = (rotulo: string, centavos = 0, apoio?: string) => ({
  rotulo,
  apoio,
  valor: formatarCentavos(centavos),
  ...(centavos < 0 && { tom: 'grave' as const }),
})

interface Props {
  ramo: RamoDaMargem
  dados: DadosDoPlano
  aoFechar: () => void
}

export function DetalheDaMargem({ ramo, dados: { mes, despesas, categorias }, aoFechar }: Props) {
  const { pedido, leitura } = useDadosDaMargem(mesAnterior(mes, MESES_NA_SERIE - 1), mes)
  // Narrowing `de` and `ate` to a single month reuses the request already loaded instead of
  // reading again for each point.
  const serie = useMemo(
    () => mesesEntre(pedido.de, pedido.ate).map(um => ({ mes: um, ...margemDe(ramo, { ...pedido, de: um, ate: um }) })),
    [ramo, pedido],
  )
  const gasto = useMemo(() => {
    // The branch itself may be a posto or merely contain some; entries of another type flatten to
    // nothing.
    const postos = new Set([ramo, ...ramo.postos].flatMap(({ tipo, id }) => (tipo === 'posto' ? id : [])))
    // The split comes before the filter, because belonging is decided by the posto on each
    // resulting line.
    const linhas = ratearContasDeBeneficio(despesas).despesas
    return resumoDoCentro({ mes, categorias, despesas: linhas, pertence: ({ postoId }) => postos.has(postoId ?? '') })
  }, [ramo, mes, despesas, categorias])
  // The range ends at `mes` and is never empty, so the last item is the month in the title.
  const doMes = serie.at(-1)!
  // With zero or missing revenue a percentage of it means nothing, so the supporting text is left
  // out.
  const daReceita = (pct = 0) => (doMes.receitaCentavos ? `${formatarPercentual(pct, 1)} da receita` : undefined)
  return (
    <Janela open size="xl" title={ramo.nome} subtitulo={`Margem de ${mesCurto(mes)}`} aoFechar={aoFechar}>
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        <Indicadores
          itens={[
            numero('Receita', doMes.receitaCentavos, ramo.receitaNoCliente ? 'ficou no cliente' : undefined),
            numero('Custo direto', doMes.custoDiretoCentavos),
            numero('Margem direta', doMes.margemDiretaCentavos, daReceita(doMes.margemDiretaPct)),
            numero('Depois da estrutura', doMes.resultadoCentavos, daReceita(doMes.resultadoPct)),
          ]}
        />
        <BlocoDaJanela titulo="Mês a mês">
          <GraficoDeBarras
            series={SERIES}
            grupos={serie.map(um => ({
              rotulo: mesCurto(um.mes),
              valores: [um.receitaCentavos ?? 0, um.custoDiretoCentavos ?? 0],
            }))}
          />
        </BlocoDaJanela>
        <DeOndeVemOGasto resumo={gasto} />
      </AguardarLeitura>
    </Janela>
  )
}
