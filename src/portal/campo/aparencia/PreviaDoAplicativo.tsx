/*
 * Paints a still picture of the field app's first screen from the theme it receives. The colours
 * go in as inline styles because they are known only at run time, while the layout stays in
 * classes. The header, the two cards and the bottom bar each read their own group of colours, so a
 * change to the theme shows at once in the part it affects. Buttons and tabs are plain spans, so
 * nothing in it can be pressed or focused.
 */
import { CircleEllipsis, Clock, Footprints, House, type LucideIcon, ShieldCheck, SquareCheckBig } from 'lucide-react'
import type { CSSProperties } from 'react'
import type { TemaDoCampo } from './tema'

interface Props {
  tema: TemaDoCampo
  /**
   * When false, neither the logo nor the shield that stands in for it is drawn.
   */
  mostrarLogo: boolean
  /**
   * Empty shows "Sua empresa", so the header keeps its line of text.
   */
  empresa: string
  /**
   * Empty falls back to the shield icon, provided mostrarLogo is true.
   */
  logoDataUrl: string
}

/**
 * The order matters: the bar marks the tab at index 0 as the open one, so whichever comes first
 * gets barraAtivo and the heavier weight. The name is also the React key and must not repeat.
 */
const ABAS: readonly [string, LucideIcon][] = [
  ['Início', House],
  ['Ponto', Clock],
  ['Ronda', Footprints],
  ['Aprovar', SquareCheckBig],
  ['Mais', CircleEllipsis],
]

/** O início do aplicativo como ele fica no celular, com as cores que estão no editor. */
export function PreviaDoAplicativo({ tema, mostrarLogo, empresa, logoDataUrl }: Props) {
  // The cards take raio as it is, but the button and the icon squares stop at 10: a radius of 28
  // gives 28 and 10, a radius of 4 gives 4 in both.
  const { cor, raio, sombra } = tema
  const cartao: CSSProperties = {
    background: cor.cartao,
    border: `1px solid ${cor.borda}`,
    borderRadius: raio,
    boxShadow: sombra,
  }
  // Each row is text, background, ink and icon. "as const" keeps the tuples, so the destructuring
  // below gets a component for the icon and not a union of all the values. The text doubles as the
  // React key, and rows after the first get a dividing line on top.
  const linhas = [
    ['2 ajustes de ponto para aprovar', cor.avisoFundo, cor.aviso, SquareCheckBig],
    ['Ronda das 22:00', cor.acentoFundo, cor.acentoForte, Footprints],
  ] as const
  return (
    <figure
      aria-label="Prévia do aplicativo"
      className="w-[300px] max-w-full overflow-hidden rounded-3xl border-8 border-[#1e293b] text-sm"
      style={{ background: cor.fundo, color: cor.texto }}
    >
      <div className="flex items-center gap-2.5 px-3 py-3" style={{ background: cor.topo, color: cor.topoTexto }}>
        {mostrarLogo &&
          (logoDataUrl ? (
            <img src={logoDataUrl} alt="" className="size-8 object-contain" />
          ) : (
            <span
              className="grid size-8 place-items-center rounded-md"
              style={{ background: cor.acentoFundo, color: cor.acentoForte }}
            >
              <ShieldCheck aria-hidden size={18} />
            </span>
          ))}
        <span className="min-w-0 leading-tight">
          <span className="block truncate font-semibold">{empresa || 'Sua empresa'}</span>
          <span className="block text-xs" style={{ color: cor.topoSuave }}>
            Maria da Silva
          </span>
        </span>
      </div>
      <div className="flex flex-col gap-3 p-3">
        <div className="flex flex-col gap-2 p-3" style={cartao}>
          <span className="text-xs" style={{ color: cor.suave }}>
            Seu turno de hoje
          </span>
          <span className="font-semibold">Portaria principal</span>
          <span style={{ color: cor.suave }}>19:00 às 07:00</span>
          <span
            className="px-3 py-2.5 text-center font-semibold"
            style={{ background: cor.acento, color: cor.acentoTexto, borderRadius: Math.min(raio, 10) }}
          >
            Bater ponto de entrada
          </span>
          <span className="text-xs" style={{ color: cor.ok }}>
            Você está dentro da cerca do posto
          </span>
        </div>
        <div style={cartao}>
          {linhas.map(([texto, fundo, letra, Icone], i) => (
            <div
              key={texto}
              className="flex items-center gap-2.5 p-2.5"
              style={i > 0 ? { borderTop: `1px solid ${cor.borda}` } : undefined}
            >
              <span
                className="grid size-8 shrink-0 place-items-center"
                style={{ background: fundo, color: letra, borderRadius: Math.min(raio, 10) }}
              >
                <Icone aria-hidden size={16} />
              </span>
              {texto}
            </div>
          ))}
        </div>
        <span className="font-medium" style={{ color: cor.acentoForte }}>
          Ver o histórico do mês
        </span>
      </div>
      <div className="flex border-t py-1.5" style={{ background: cor.barra, borderColor: cor.borda }}>
        {ABAS.map(([nome, Icone], i) => (
          <span
            key={nome}
            className="flex flex-1 flex-col items-center gap-0.5 text-[0.6875rem]"
            style={i ? { color: cor.barraTexto, fontWeight: 500 } : { color: cor.barraAtivo, fontWeight: 600 }}
          >
            <Icone aria-hidden size={18} />
            {nome}
          </span>
        ))}
      </div>
    </figure>
  )
}
