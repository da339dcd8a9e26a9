/*
 * Draws paired bars of sent and concluded documents for each point, with a legend that also shows
 * the numbers of the chosen point. GraficoDoModulo measures its container and holds the chosen
 * index; Desenho turns values into svg coordinates and reports pointer events back through
 * escolher. Choosing a point therefore redraws both the band behind its bars and the text in the
 * legend. Nothing is drawn until the container has a width above zero.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { escalaDoGrafico, lugaresDoGrafico, MARGENS, type PontoDoGrafico, textoDoRotulo } from './desenhoDoGrafico'

const CORES = {
  enviados: '#6366f1',
  concluidos: '#10b981',
  grade: '#f1f5f9',
  base: '#cbd5e1',
  texto: '#94a3b8',
  faixa: '#f8fafc',
}

interface Props {
  pontos: readonly PontoDoGrafico[]
  /** Em pixels. */
  altura?: number
  descricao: string
}

const Legenda = ({ cor, nome }: { cor: string; nome: string }) => (
  <span className="inline-flex items-center gap-1.5">
    <span aria-hidden className="size-2.5 rounded-xs" style={{ backgroundColor: cor }} />
    {nome}
  </span>
)

/**
 * Required makes altura mandatory here, so the default height is set in one place,
 * GraficoDoModulo. escolhido is an index into pontos, and null means no point is chosen.
 */
interface PropsDoDesenho extends Required<Props> {
  largura: number
  escolhido: number | null
  escolher: (ponto: number | null) => void
}

/**
 * Paint order matters: the band comes first, then the grid, then the bars, and each point ends
 * with a transparent rect over its full slot. That rect takes the pointer even where a bar has no
 * height.
 */
function Desenho({ pontos, altura, descricao, largura, escolhido, escolher }: PropsDoDesenho) {
  const { topo, marcas } = escalaDoGrafico(pontos)
  const { vaga, barra, comRotulo } = lugaresDoGrafico(pontos.length, largura)
  const base = altura - MARGENS.baixo
  // topo is at least 1, so this never divides by zero. With altura 170, base is 150 and 140 pixels
  // are left for bars; with topo 8, a value of 2 gets 2 / 8 * 140 = 35 pixels.
  const alturaDe = (valor: number) => (valor / topo) * (base - MARGENS.alto)
  const comecoDe = (i: number) => MARGENS.esquerda + i * vaga
  // The two bars of a point meet at this middle. With 30 points in 640 pixels, vaga is 20.2 and
  // barra 8.08, so for the first point the middle is 38.1 and the bars run from 30.02 to 46.18.
  const meioDe = (i: number) => comecoDe(i) + vaga / 2
  return (
    <svg
      role="img"
      aria-label={descricao}
      width={largura}
      height={altura}
      className="block"
      // Um toque acaba sempre por sair: os números ficam até se tocar noutro ponto.
      onPointerLeave={({ pointerType }) => pointerType !== 'touch' && escolher(null)}
    >
      {escolhido !== null && (
        <rect x={comecoDe(escolhido)} y={MARGENS.alto} width={vaga} height={base - MARGENS.alto} fill={CORES.faixa} />
      )}
      {marcas.map(marca => {
        // svg y grows downwards, so heights are subtracted from base. Mark 0 lands on base itself
        // and gets the darker line.
        const y = base - alturaDe(marca)
        return (
          <g key={marca}>
            <line
              x1={MARGENS.esquerda}
              x2={largura - MARGENS.direita}
              y1={y}
              y2={y}
              stroke={marca ? CORES.grade : CORES.base}
            />
            <text x={MARGENS.esquerda - 5} y={y + 3.5} textAnchor="end" fontSize={10.5} fill={CORES.texto}>
              {Math.round(marca)}
            </text>
          </g>
        )
      })}
      {pontos.map(({ rotulo, enviados, concluidos }, i) => (
        <g key={rotulo}>
          {[enviados, concluidos].map((valor, qual) => (
            <rect
              key={qual ? 'concluidos' : 'enviados'}
              x={meioDe(i) - (qual ? 0 : barra)}
              y={base - alturaDe(valor)}
              width={barra}
              height={alturaDe(valor)}
              rx={1.5}
              fill={qual ? CORES.concluidos : CORES.enviados}
            />
          ))}
          {comRotulo(i) && (
            <text
              x={meioDe(i)}
              y={altura - 5}
              textAnchor={i === pontos.length - 1 ? 'end' : 'middle'}
              fontSize={10.5}
              fill={CORES.texto}
            >
              {textoDoRotulo(rotulo)}
            </text>
          )}
          <rect
            x={comecoDe(i)}
            y={0}
            width={vaga}
            height={altura}
            fill="transparent"
            onPointerEnter={() => escolher(i)}
            onPointerDown={() => escolher(i)}
          />
        </g>
      ))}
    </svg>
  )
}

export function GraficoDoModulo({ pontos, altura = 170, descricao }: Props) {
  const [caixa, largura] = useLarguraDoConteiner()
  const [escolhido, setEscolhido] = useState<number | null>(null)
  // The choice is kept as an index, so the numbers shown come from the current pontos on each
  // render.
  const ponto = escolhido === null ? undefined : pontos[escolhido]
  // every is true for an empty list, so no points and all zeros both show the message, and Desenho
  // never divides the width by zero points.
  const vazio = pontos.every(({ enviados, concluidos }) => !enviados && !concluidos)
  return (
    <div ref={caixa} className="min-w-0">
      <div className="mb-1 flex min-h-5 flex-wrap items-center gap-x-4 text-xs text-slate-600">
        <Legenda cor={CORES.enviados} nome="Enviados" />
        <Legenda cor={CORES.concluidos} nome="Concluídos" />
        {ponto && (
          <span className="ml-auto tabular-nums">
            {textoDoRotulo(ponto.rotulo)}: {quantidadeComNome(ponto.enviados, 'enviado', 'enviados')} ·{' '}
            {quantidadeComNome(ponto.concluidos, 'concluído', 'concluídos')}
          </span>
        )}
      </div>
      {vazio ? (
        <p className="py-8 text-center text-sm text-slate-600">Nenhum documento enviado ou concluído no período.</p>
      ) : (
        largura > 0 && (
          <Desenho
            pontos={pontos}
            altura={altura}
            descricao={descricao}
            largura={largura}
            escolhido={escolhido}
            escolher={setEscolhido}
          />
        )
      )}
    </div>
  )
}
