import { formatarCentavos, formatarCentavosCurto, formatarCentavosMinimo } from '../../texto/dinheiro'
import { CORPO_DO_ROTULO, type PassoDaCascata, rotulosDaCascata, trechosDaCascata, VIRADA_EM_GRAUS } from './cascata'
import { type Area, alturaDoValor, areaDoGrafico, Grade, SemDados } from './eixos'
import {
  faixaDosValores,
  LARGURA_SEM_MEDIDA,
  larguraDoTexto,
  linhasDaGrade,
  margemDosRotulos,
  noIntervalo,
} from './medidas'
import { PALETA_FINANCEIRA } from './paleta'
import { useLarguraDoConteiner } from './useLarguraDoConteiner'

interface PropsDaCascata {
  passos: readonly PassoDaCascata[]
  altura?: number
  descricao?: string
}

const TOPO = 16
const FOLGA = 0.16

function corDoPasso({ tipo, valorCentavos }: PassoDaCascata): string {
  if (tipo === 'entrada') return PALETA_FINANCEIRA.receita
  return tipo === 'total' && valorCentavos >= 0 ? PALETA_FINANCEIRA.resultado : PALETA_FINANCEIRA.gasto
}

function valorQueCabe(centavos: number, vaga: number, barra: number) {
  const corpo = barra >= 26 ? 9.5 : 8.5
  const textos = barra >= 18 ? [formatarCentavosCurto(centavos), formatarCentavosMinimo(centavos)] : []
  return { corpo, texto: textos.find(texto => larguraDoTexto(texto, corpo) <= vaga - 3) }
}

export function GraficoCascata({ passos, altura = 230, descricao }: PropsDaCascata) {
  const [caixa, medida] = useLarguraDoConteiner()
  if (passos.length === 0) return <SemDados>Sem dados no período.</SemDados>

  const largura = medida || LARGURA_SEM_MEDIDA
  const trechos = trechosDaCascata(passos)
  const faixa = faixaDosValores(
    trechos.flatMap(({ de, ate }) => [de, ate]),
    FOLGA,
  )
  const margem = margemDosRotulos(linhasDaGrade(faixa).map(formatarCentavosCurto))
  const vaga = (largura - margem - 10) / passos.length
  const rotulos = rotulosDaCascata(passos, vaga)
  const area = areaDoGrafico(largura, TOPO, altura - TOPO - rotulos.altura, faixa, formatarCentavosCurto)
  const barra = noIntervalo(vaga * 0.62, 6, 48)
  const meio = (i: number) => margem + (i + 0.5) * vaga
  const base = altura - rotulos.altura

  return (
    <div ref={caixa} style={{ height: altura }}>
      {medida > 0 && (
        <svg
          role="img"
          aria-label={descricao ?? `Da receita ao resultado em ${passos.length} passos`}
          width={largura}
          height={altura}
          className="block overflow-visible"
        >
          <Grade area={area} formatar={formatarCentavosCurto} />
          {trechos.map(({ passo, de, ate }, i) => (
            <g key={i}>
              {i > 0 && passo.tipo !== 'total' && (
                <line
                  x1={meio(i - 1) + barra / 2}
                  x2={meio(i) - barra / 2}
                  y1={alturaDoValor(area, de)}
                  y2={alturaDoValor(area, de)}
                  strokeDasharray="3 3"
                  className="stroke-slate-400"
                />
              )}
              <BarraDoPasso area={area} passo={passo} de={de} ate={ate} meio={meio(i)} barra={barra} vaga={vaga} />
              {rotulos.comRotulo.has(i) && (
                <text
                  textAnchor={rotulos.virados ? 'end' : 'middle'}
                  transform={
                    rotulos.virados
                      ? `translate(${meio(i) + 4} ${base + 12}) rotate(-${VIRADA_EM_GRAUS})`
                      : `translate(${meio(i)} ${base + 16})`
                  }
                  fontSize={CORPO_DO_ROTULO}
                  className="fill-slate-600"
                >
                  {rotulos.textos[i]}
                </text>
              )}
            </g>
          ))}
        </svg>
      )}
    </div>
  )
}

interface PropsDaBarra {
  area: Area
  passo: PassoDaCascata
  de: number
  ate: number
  meio: number
  barra: number
  vaga: number
}

function BarraDoPasso({ area, passo, de, ate, meio, barra, vaga }: PropsDaBarra) {
  const y = alturaDoValor(area, Math.max(de, ate))
  const { texto, corpo } = valorQueCabe(passo.valorCentavos, vaga, barra)
  return (
    <g className="hover:opacity-80">
      <rect
        x={meio - barra / 2}
        y={y}
        width={barra}
        height={Math.max(2, alturaDoValor(area, Math.min(de, ate)) - y)}
        rx={2}
        fill={corDoPasso(passo)}
        opacity={passo.tipo === 'total' ? 1 : 0.85}
      >
        <title>{`${passo.rotulo}: ${formatarCentavos(passo.valorCentavos)}`}</title>
      </rect>
      {texto && (
        <text
          x={meio}
          y={y - 4}
          textAnchor="middle"
          fontSize={corpo}
          className={passo.valorCentavos < 0 ? 'fill-red-700' : 'fill-slate-700'}
        >
          {texto}
        </text>
      )}
    </g>
  )
}
