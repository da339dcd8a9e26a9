/*
 * Shows options as a row of wrapping buttons, each switching one id through aoAlternar. The chosen
 * ids belong to the parent; only the search text is state here. A short list is shown whole, while
 * a long one gets a search box and is cut down to the options that are on and those whose name
 * matches. Locked ids look chosen and can't be clicked.
 */
import { Check, Lock } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses, normalizarTexto } from '@/data/texto/basico'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'

export interface OpcaoDasFichas {
  id: string
  nome: string
}

interface Props {
  opcoes: readonly OpcaoDasFichas[]
  escolhidos: readonly string[]
  aoAlternar: (id: string) => void
  /** Escolhidas em outro lugar: aqui não se tiram. */
  travado?: (id: string) => boolean
  origem?: string
  rotulo: string
}

/**
 * Both the longest list shown without a search box and the base of the cap on visible buttons: 24
 * options appear whole, 25 bring up the search.
 */
const SEM_BUSCA = 24

/** Várias de uma lista, cada uma num botão. Numa lista comprida ficam à vista as escolhidas e as que a busca acha. */
export function Fichas({ opcoes, escolhidos, aoAlternar, travado = () => false, origem = 'do grupo', rotulo }: Props) {
  const [busca, setBusca] = useState('')
  const comprida = opcoes.length > SEM_BUSCA
  const marcadas = new Set(escolhidos)
  // A locked id counts as on even when it isn't in escolhidos, so it also stays visible in a long
  // list.
  const ligada = ({ id }: OpcaoDasFichas) => marcadas.has(id) || travado(id)
  // The same normalisation is applied to the names below, so both sides compare in one form. Text
  // of spaces alone becomes empty and counts as no search.
  const procurado = normalizarTexto(busca).trim()
  // The test of procurado has to come before includes, since every string includes the empty one
  // and the whole list would show. With 100 options, 3 of them on and no search, 3 buttons appear.
  const achadas = comprida
    ? opcoes.filter(o => ligada(o) || (procurado && normalizarTexto(o.nome).includes(procurado)))
    : opcoes
  // The cap grows with the number chosen: with 3 chosen it is 27, so 40 found options show 27
  // buttons and the note "+ 13". A short list has at most 24 and is never cut.
  const aVista = achadas.slice(0, SEM_BUSCA + marcadas.size)

  return (
    <div className="flex flex-col gap-2">
      {comprida && <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder={`Buscar em ${opcoes.length}…`} />}
      <fieldset aria-label={rotulo} className="flex flex-wrap gap-1.5">
        {aVista.map(opcao => {
          const preso = travado(opcao.id)
          return (
            <button
              key={opcao.id}
              type="button"
              aria-pressed={ligada(opcao)}
              disabled={preso}
              title={preso ? `Vem ${origem} — para tirar, edite o grupo` : undefined}
              onClick={() => aoAlternar(opcao.id)}
              className={juntarClasses(
                'inline-flex min-h-8 max-w-full items-center gap-1.5 rounded-full border px-3 text-left text-sm transition-colors max-sm:min-h-11 pointer-coarse:min-h-11 disabled:cursor-not-allowed',
                ligada(opcao)
                  ? 'border-marca-300 bg-marca-50 font-medium text-marca-800'
                  : 'border-slate-300 bg-white text-slate-700 hover:border-slate-400',
              )}
            >
              {ligada(opcao) && (preso ? <Lock aria-hidden size={12} /> : <Check aria-hidden size={14} />)}
              <span className="truncate">{opcao.nome}</span>
            </button>
          )
        })}
      </fieldset>
      {achadas.length > aVista.length && (
        <p className="text-xs text-slate-600">+ {achadas.length - aVista.length} — escreva mais para afinar.</p>
      )}
      {comprida && procurado && achadas.every(ligada) && (
        <p className="text-xs text-slate-600">Nada mais com esse texto.</p>
      )}
    </div>
  )
}
