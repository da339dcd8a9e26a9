import type { TemaDoCampo } from './tema'

/** Um tema em miniatura: o fundo, a faixa do alto, um cartão e o destaque. */
export const AmostraDoTema = ({ tema: { cor, raio } }: { tema: TemaDoCampo }) => (
  <span
    aria-hidden
    className="flex h-12 w-10 shrink-0 flex-col overflow-hidden rounded border"
    style={{ background: cor.fundo, borderColor: cor.borda }}
  >
    <span className="h-2.5 w-full" style={{ background: cor.topo }} />
    <span
      className="m-1 flex flex-1 items-end border p-1"
      style={{ background: cor.cartao, borderColor: cor.borda, borderRadius: Math.min(raio, 10) / 3 }}
    >
      <span className="h-1.5 w-full rounded-full" style={{ background: cor.acento }} />
    </span>
  </span>
)
