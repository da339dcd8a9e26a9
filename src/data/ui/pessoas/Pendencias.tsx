/*
 * Lists what is pending, grouped by subject, under a summary that counts the total and each
 * severity present. The items are split into ordered groups, and each row draws its own icon, text
 * and optional button. Nothing is kept in state: groups and counts are worked out again from itens
 * at each render, and the buttons only call back to the caller.
 */
import { type ReactNode, useId } from 'react'
import { compararTexto, pluralizar } from '../../texto/basico'
import { type Gravidade, IconeDeGravidade } from '../avisos/gravidade'
import { Botao } from '../pagina/Botao'

export interface Pendencia {
  /**
   * React key of the row, unique within its grupo.
   */
  chave: string
  grupo: string
  gravidade: Exclude<Gravidade, 'certo'>
  titulo: string
  /** A que se refere, numa linha. */
  sobre?: string
  detalhe?: ReactNode
  acao?: { rotulo: string; aoClicar: () => void }
}

interface PropsDasPendencias {
  itens: readonly Pendencia[]
  ordemDosGrupos?: readonly string[]
  vazio?: ReactNode
  /** O que uma pendência que impede não deixa fazer. */
  oQueImpede?: string
  /**
   * Replaces the whole phrase for the "impede" count, singular and plural; oQueImpede then has no
   * effect.
   */
  grave?: { um: string; varios: string }
}

/**
 * Sets the order both of the counts in the summary and of the rows inside a group. A severity
 * missing from this list would still count in the totals, but its rows would not be drawn.
 */
const GRAVIDADES = ['impede', 'atencao', 'info'] as const
const LIDA: Record<Pendencia['gravidade'], string> = { impede: 'Impede', atencao: 'Atenção', info: 'Informação' }

/**
 * Place of a group that ordemDosGrupos doesn't name. It sorts after the named ones as long as that
 * list has at most 99 entries, whose indexes end at 98.
 */
const FORA_DA_ORDEM = 99

/**
 * Named groups come first, in the given order, and the rest follow by name. With the order
 * Contrato, Ponto and the groups Ponto, Zelo, Abono, Contrato, the places are 1, 99, 99 and 0,
 * which gives Contrato, Ponto, Abono, Zelo. Names given in the order but absent from itens produce
 * no empty section.
 */
function gruposDasPendencias(itens: readonly Pendencia[], ordemDosGrupos: readonly string[] = []) {
  const lugar = (grupo: string) => (ordemDosGrupos.includes(grupo) ? ordemDosGrupos.indexOf(grupo) : FORA_DA_ORDEM)
  // The Set matches names exactly, so a different capital letter makes another group. The sort
  // works on this new array and leaves the caller's itens as they were.
  return [...new Set(itens.map(({ grupo }) => grupo))]
    .sort((a, b) => lugar(a) - lugar(b) || compararTexto(a, b))
    .map(grupo => ({
      grupo,
      itens: GRAVIDADES.flatMap(gravidade =>
        itens.filter(item => item.grupo === grupo && item.gravidade === gravidade),
      ),
    }))
}

export function Pendencias({ itens, ordemDosGrupos, vazio = null, oQueImpede = 'o uso', grave }: PropsDasPendencias) {
  // Returns before anything else, so a hook added to this component has to go above this line.
  if (itens.length === 0) return vazio
  // Each pair is spread into pluralizar as singular and plural. With oQueImpede "a folha", the
  // pair is "impede a folha" and "impedem a folha".
  const frases: Record<Pendencia['gravidade'], readonly [um: string, varios: string]> = {
    impede: grave ? [grave.um, grave.varios] : [`impede ${oQueImpede}`, `impedem ${oQueImpede}`],
    atencao: ['pede atenção', 'pedem atenção'],
    info: ['informação', 'informações'],
  }
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <p className="flex flex-wrap items-center gap-x-4 gap-y-1 text-sm text-slate-700 tabular-nums">
        <span className="font-semibold text-slate-900">{pluralizar(itens.length, 'pendência', 'pendências')}</span>
        {GRAVIDADES.map(gravidade => {
          // A severity with no items yields false here, which React doesn't draw, so no zero count
          // appears.
          const quantas = itens.filter(item => item.gravidade === gravidade).length
          return (
            quantas > 0 && (
              <span key={gravidade} className="flex items-center gap-1.5">
                <IconeDeGravidade gravidade={gravidade} />
                {pluralizar(quantas, ...frases[gravidade])}
              </span>
            )
          )
        })}
      </p>
      {gruposDasPendencias(itens, ordemDosGrupos).map(({ grupo, itens: doGrupo }) => (
        <section key={grupo} aria-label={grupo} className="cartao p-0">
          <h3 className="flex items-center gap-2 border-b border-slate-200 px-4 py-2.5 text-sm font-semibold">
            {grupo}
            <span aria-hidden className="rounded-full bg-slate-100 px-2 text-xs leading-5 font-medium text-slate-600">
              {doGrupo.length}
            </span>
            <span className="sr-only">({doGrupo.length})</span>
          </h3>
          <ul className="divide-y divide-slate-100">
            {doGrupo.map(item => (
              <LinhaDaPendencia key={item.chave} item={item} />
            ))}
          </ul>
        </section>
      ))}
    </div>
  )
}

function LinhaDaPendencia({ item }: { item: Pendencia }) {
  // Ties the button to its title through aria-describedby: several rows may carry the same label,
  // and the description tells them apart. useId keeps the id unique per row.
  const idDoTitulo = useId()
  const { gravidade, titulo, sobre, detalhe, acao } = item
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2.5">
      <div className="flex min-w-0 flex-1 basis-60 items-start gap-2.5">
        <IconeDeGravidade gravidade={gravidade} className="mt-0.5" />
        <div className="min-w-0 flex-1">
          <p className="flex min-w-0 flex-wrap text-sm leading-5">
            <span className="sr-only">{LIDA[gravidade]}: </span>
            <span id={idDoTitulo} className="font-medium">
              {titulo}
            </span>
            {sobre && (
              <span title={sobre} className="min-w-0 truncate text-slate-600 max-sm:basis-full">
                <span className="whitespace-pre max-sm:hidden"> · </span>
                {sobre}
              </span>
            )}
          </p>
          {detalhe && <p className="mt-0.5 text-sm text-slate-600">{detalhe}</p>}
        </div>
      </div>
      {acao && (
        <Botao variante="escritorio" aria-describedby={idDoTitulo} onClick={acao.aoClicar} className="max-sm:ml-6">
          {acao.rotulo}
        </Botao>
      )}
    </li>
  )
}
