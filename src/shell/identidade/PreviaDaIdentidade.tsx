/*
 * Draws a small menu, some buttons and a paper heading with the colours still being edited, before
 * anything is saved. The palette enters as CSS variables on the outer element, so the ordinary
 * `marca` classes inside it take the draft colours while the rest of the system keeps its own. The
 * menu and the paper do not depend on the palette: their colours go in as inline styles. There is
 * no state here, so each edit in the form redraws it through the props.
 */
import { Building2, CalendarDays, Users } from 'lucide-react'
import type { CSSProperties } from 'react'
import { coresDoMenu } from './coresDoMenu'
import type { IdentidadeVisual } from './identidade'
import { mesAnoAtual } from './mesAnoAtual'
import { PASSOS_DA_MARCA, type PaletaDaMarca } from './paleta'

interface Props {
  identidade: IdentidadeVisual
  /**
   * Computed by the parent, not here, so the preview and the contrast seals beside the form read
   * the same scale.
   */
  paleta: PaletaDaMarca
}

/**
 * Fixed sample entries that lead nowhere. `as const` keeps each pair a tuple; without it, the icon
 * and the label would share one union type and the icon could not be rendered as a component.
 */
const MENU = [
  [Users, 'Funcionários'],
  [CalendarDays, 'Escalas'],
  [Building2, 'Clientes'],
] as const

// As classes de cor leem estas variáveis já resolvidas na raiz: aqui dentro é preciso trocar as finais.
const coresDaPaleta = ({ escala }: PaletaDaMarca): CSSProperties =>
  Object.fromEntries(PASSOS_DA_MARCA.map(passo => [`--color-marca-${passo}`, escala[passo]]))

/**
 * With no logo it renders nothing, which avoids a broken image and lets the name take the space.
 * The `alt` is empty because the company name is written right beside it in both places. The
 * caller sets the size: smaller in the menu, larger on the paper.
 */
const Logo = ({ identidade, className }: { identidade: IdentidadeVisual; className: string }) =>
  identidade.logoDataUrl ? (
    <img src={identidade.logoDataUrl} alt="" className={`shrink-0 object-contain ${className}`} />
  ) : null

/** O menu, os botões e o papel como ficam com o que está no formulário. */
export function PreviaDaIdentidade({ identidade, paleta }: Props) {
  // Background and text come from `coresDoMenu`, not straight from the identity fields, whereas
  // the paper below uses `corPrimaria` as it stands. An empty name shows as a dash in both, so
  // neither heading collapses while the field is being retyped.
  const menu = coresDoMenu(identidade)
  return (
    <div className="flex flex-col gap-4" style={coresDaPaleta(paleta)}>
      <figure>
        <figcaption className="mb-1.5 text-xs font-medium text-slate-600">No sistema</figcaption>
        <div className="flex overflow-hidden rounded-lg border border-slate-200 shadow-xs">
          <div
            className="flex w-2/5 flex-col gap-2.5 p-3 text-xs"
            style={{ backgroundColor: menu.fundo, color: menu.texto }}
          >
            <div className="mb-1 flex min-w-0 items-center gap-2">
              <Logo identidade={identidade} className="size-6 rounded" />
              <span className="min-w-0 truncate font-semibold">{identidade.nomeExibicao || '—'}</span>
            </div>
            {MENU.map(([Icone, rotulo]) => (
              <span key={rotulo} className="flex min-w-0 items-center gap-2">
                <Icone aria-hidden size={14} className="shrink-0" />
                <span className="truncate">{rotulo}</span>
              </span>
            ))}
          </div>
          <div className="flex min-w-0 flex-1 flex-col items-start gap-2.5 bg-slate-50 p-3 text-xs">
            <span className="rounded-md bg-marca-600 px-3 py-1.5 font-medium text-white">Salvar</span>
            <span className="font-medium text-marca-700 underline">Ver detalhes</span>
            <span className="rounded-full bg-marca-50 px-2 py-0.5 font-medium text-marca-700">Em andamento</span>
          </div>
        </div>
      </figure>
      <figure>
        <figcaption className="mb-1.5 text-xs font-medium text-slate-600">No papel</figcaption>
        <div className="rounded-sm border border-slate-200 bg-white p-4 text-xs shadow-sm">
          <div className="flex items-center gap-3 border-b-2 pb-2.5" style={{ borderColor: identidade.corPrimaria }}>
            <Logo identidade={identidade} className="size-9" />
            <div className="min-w-0 flex-1">
              <p className="truncate text-sm font-semibold" style={{ color: identidade.corPrimaria }}>
                {identidade.nomeExibicao || '—'}
              </p>
              <p className="truncate text-slate-600">{identidade.slogan}</p>
            </div>
            <span className="shrink-0 text-slate-600">{mesAnoAtual()}</span>
          </div>
          <div aria-hidden className="mt-3 flex flex-col gap-1.5 *:h-1.5 *:rounded-full *:bg-slate-200">
            <span className="w-1/2" />
            <span />
            <span />
            <span className="w-4/5" />
          </div>
        </div>
      </figure>
    </div>
  )
}
