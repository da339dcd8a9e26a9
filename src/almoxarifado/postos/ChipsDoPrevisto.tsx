/*
 * Shows each line of a post's expected equipment as a chip with a coloured dot and a text.
 * estadoDaLinha picks the state, which sets the colour and, together with `aoExplicar`, whether
 * the chip is a button or plain text.
 */
import type { Dia } from '@/data/calendario/dias'
import { juntarClasses } from '@/data/texto/basico'
import { type EstadoDaLinha, estadoDaLinha, type LinhaCruzada, textoDoPrevisto } from './estadoDaLinha'

/**
 * Being a Record over the states, it stops compiling if a new state is left without a colour.
 */
const PONTO: Readonly<Record<EstadoDaLinha, string>> = {
  'fora-do-previsto': 'bg-slate-400',
  completo: 'bg-emerald-500',
  vencido: 'bg-red-500',
  'sem-justificativa': 'bg-amber-500',
  justificado: 'bg-amber-200',
}

interface Props {
  linhas: readonly LinhaCruzada[]
  hojeISO: Dia
  /** Ausente, só se veem. */
  aoExplicar?: (linha: LinhaCruzada) => void
}

const CHIP =
  'inline-flex max-w-full items-center gap-2 rounded-lg border border-slate-200 px-3 py-1.5 text-left text-sm'

/** O que o contrato manda ter no posto, e o que há. */
export function ChipsDoPrevisto({ linhas, hojeISO, aoExplicar }: Props) {
  // An empty list gets guidance on what to register, not an empty row of chips.
  if (!linhas.length)
    return (
      <p className="text-sm text-slate-600">
        Nada previsto ainda. Cadastre os equipamentos que o contrato manda ter neste posto — é o que permite ver o
        buraco antes do cliente ver.
      </p>
    )
  return (
    <ul className="flex flex-wrap gap-2">
      {linhas.map(linha => {
        const estado = estadoDaLinha(linha)
        const conteudo = (
          <>
            <span aria-hidden className={juntarClasses('size-2 shrink-0 rounded-full', PONTO[estado])} />
            <span className="min-w-0 break-words">{textoDoPrevisto(linha, hojeISO)}</span>
          </>
        )
        // Only a line with something missing can be explained, so 'vencido' gives a button and
        // 'completo' does not, even with the callback present. Starting from `aoExplicar` also
        // lets TypeScript know it exists inside the click. The list below uses the category as
        // key, so each may appear only once.
        const explica = aoExplicar && estado !== 'completo' && estado !== 'fora-do-previsto'
        return (
          <li key={linha.categoria} className="max-w-full">
            {explica ? (
              <button
                type="button"
                title="Explicar esta falta"
                onClick={() => aoExplicar(linha)}
                className={juntarClasses(CHIP, 'alvo bg-white shadow-xs hover:bg-slate-50')}
              >
                {conteudo}
              </button>
            ) : (
              <span className={juntarClasses(CHIP, 'bg-slate-50')}>{conteudo}</span>
            )}
          </li>
        )
      })}
    </ul>
  )
}
