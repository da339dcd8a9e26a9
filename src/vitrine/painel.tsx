/*
 * Draws the same set of dashboard charts on three backgrounds to compare their styles. Each entry
 * of SUPERFICIES pairs a style with a background, and Superficie passes that style to each chart
 * while the figures stay fixed. Any difference between the columns therefore comes from the style
 * or the background, not from the data.
 */
import { TriangleAlert } from 'lucide-react'
import type { CSSProperties } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import type { EstiloDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { MedidorPercentual } from '@/data/ui/graficos/MedidorPercentual'
import { RoscaDoPainel } from '@/data/ui/graficos/RoscaDoPainel'
import { ContextoDoSelo } from '@/data/ui/graficos/SeloDaEmpresa'

/**
 * Sets explicit colours on top of the dark flag. The main blue appears three times, as bom, as the
 * first serie colour and as destaque, so changing it in one place only would split them.
 */
const NA_TV: EstiloDoGrafico = {
  escuro: true,
  cores: { bom: '#5b8def', ruim: '#f2555a', atencao: '#f2a93b', serie: ['#5b8def', '#a5a8ad', '#6c6f75', '#43464d'] },
  tema: {
    texto: '#eceef1',
    texto2: '#b8bec7',
    texto3: '#8e95a1',
    trilho: '#26282d',
    destaque: '#5b8def',
    cartao: '#16171b',
  },
}

/**
 * The styles go from an empty object, which overrides nothing, through the dark flag alone, to the
 * full TV set. Names must be unique because they serve as React keys.
 */
const SUPERFICIES: { nome: string; estilo: EstiloDoGrafico; fundo: string }[] = [
  { nome: 'No painel', estilo: {}, fundo: '#ffffff' },
  { nome: 'Numa superfície escura', estilo: { escuro: true }, fundo: '#0f172a' },
  { nome: 'Na TV', estilo: NA_TV, fundo: '#0b0c0f' },
]

/**
 * The cast is needed because CSSProperties does not accept custom properties by itself. The border
 * repeats the trilho colour of NA_TV.
 */
const VARIAVEIS_DA_TV = { '--tv-borda': '#26282d', '--tv-px': '1.25rem', '--tv-py': '1rem' } as CSSProperties

/**
 * The variables are set on all three surfaces, not just the TV one. The figures agree with each
 * other: 312 of 334 is 93.4%, and the six slices add up to the 468 written in the centre, which is
 * fixed text and must be changed along with them.
 */
const Superficie = ({ nome, estilo, fundo }: (typeof SUPERFICIES)[number]) => (
  <section
    aria-label={nome}
    className="flex min-w-0 flex-col gap-5 rounded-lg border border-slate-200 p-4"
    style={{ ...VARIAVEIS_DA_TV, backgroundColor: fundo }}
  >
    <ContextoDoSelo value="Ipê Portaria e Limpeza">
      <div className="grid gap-3 sm:grid-cols-2">
        <CartaoDeIndicador
          valor={formatarCentavos(184_320_000)}
          rotulo="A receber"
          apoio="38 faturas"
          estilo={estilo}
        />
        <CartaoDeIndicador valor={7} rotulo="Em atraso" tom="ruim" icone={<TriangleAlert />} estilo={estilo} />
      </div>
    </ContextoDoSelo>
    <MedidorPercentual pct={93.4} rotulo="Presença agora" apoio="312 de 334" estilo={estilo} />
    <RoscaDoPainel
      rotuloCentro="468"
      estilo={estilo}
      fatias={[
        { rotulo: 'Vigilância', valor: 214 },
        { rotulo: 'Limpeza', valor: 131 },
        { rotulo: 'Portaria', valor: 72 },
        { rotulo: 'Eventos', valor: 30 },
        { rotulo: 'Jardinagem', valor: 12 },
        { rotulo: 'Escritório', valor: 9 },
      ]}
    />
    <BarrasHorizontais
      estilo={estilo}
      linhas={[
        { rotulo: 'Hospital São Lucas — Centro', valor: 12, tom: 'ruim', apoio: 'faltas' },
        { rotulo: 'Shopping do Vale', valor: 5, tom: 'bom' },
        { rotulo: 'Condomínio Aurora', valor: 0 },
      ]}
    />
  </section>
)

export const SecaoDoPainel = () => (
  <div className="grid items-start gap-4 lg:grid-cols-3">
    {SUPERFICIES.map(superficie => (
      <Superficie key={superficie.nome} {...superficie} />
    ))}
  </div>
)
