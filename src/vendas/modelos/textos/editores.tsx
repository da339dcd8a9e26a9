/*
 * Shows the value of a proposal block as read-only text and lets it be edited, either as a list of
 * strings or as a list of pairs. The editors keep no state: typing, moving, removing and adding
 * build a new array and hand it to aoMudar, and the screen changes once the parent sends that
 * array back as props. Both editors share the row buttons, the estimate of text box height and the
 * add button, which stops at the item limit. The foco callback goes to both focus and selection
 * events, so the caller also hears of cursor changes inside a field.
 */
import { ArrowDown, ArrowUp, Plus, X } from 'lucide-react'
import type { SyntheticEvent } from 'react'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { MAX_ITENS_DO_BLOCO, MAX_MARCA_DO_PAR, MAX_TEXTO_DO_BLOCO, MAX_TITULO_DO_PAR } from '../../propostas/blocos'
import { preencherCampos } from '../../propostas/campos'
import { textoPuro } from '../../propostas/textosDaProposta'
import type { ParDoBloco, ValorDoBloco } from '../../propostas/tipos'
import { moverItem } from './moverItem'

/** Para a tela saber em que campo se escreve. */
type AoEscreverEm = (evento: SyntheticEvent<HTMLInputElement | HTMLTextAreaElement>) => void

/**
 * Stands for an empty list; an empty string gets its own dash inside the paragraph.
 */
const NADA = <span className="text-slate-400">—</span>

interface PropsDaPrevia {
  valor: ValorDoBloco
  /** O texto de cada campo da proposta. */
  valores: Readonly<Record<string, string>>
}

export function PreviaDoBloco({ valor, valores }: PropsDaPrevia) {
  // The fields are filled in before textoPuro runs, so the values they bring in go through it as
  // well.
  const ler = (texto: string) => textoPuro(preencherCampos(texto, valores))
  // The dash depends on the text after filling and cleaning, so a non-empty source that comes out
  // empty shows it too. A string leaves here, and from this point on valor is a list.
  if (typeof valor === 'string') return <p className="break-words whitespace-pre-line">{ler(valor) || '—'}</p>
  if (!valor.length) return NADA
  return (
    <ul className="flex list-disc flex-col gap-1 pl-4 marker:text-slate-400">
      {valor.map((item, i) => (
        <li key={i} className="break-words">
          {typeof item === 'string' ? (
            ler(item)
          ) : (
            <>
              <span className="font-medium">
                {item.marca && `${ler(item.marca)} · `}
                {ler(item.titulo)}
              </span>
              {` — ${ler(item.texto)}`}
            </>
          )}
        </li>
      ))}
    </ul>
  )
}

interface PropsDosBotoes {
  i: number
  total: number
  mover: (de: number, para: number) => void
  tirar: (i: number) => void
}

/**
 * The ends of the list block the move that would leave it: with total 3, item 0 cannot go up and
 * item 2 cannot go down. A single item has both arrows disabled and can still be removed.
 */
export const BotoesDoItem = ({ i, total, mover, tirar }: PropsDosBotoes) => (
  <div className="flex shrink-0">
    <BotaoIcone title="Subir" disabled={i === 0} onClick={() => mover(i, i - 1)}>
      <ArrowUp aria-hidden size={16} />
    </BotaoIcone>
    <BotaoIcone title="Descer" disabled={i === total - 1} onClick={() => mover(i, i + 1)}>
      <ArrowDown aria-hidden size={16} />
    </BotaoIcone>
    <BotaoIcone title="Tirar" onClick={() => tirar(i)}>
      <X aria-hidden size={16} />
    </BotaoIcone>
  </div>
)

interface PropsDoMais {
  total: number
  rotulo: string
  coisas: string
  aoAcrescentar: () => void
}

/**
 * At the limit the button gives way to a notice. A list that already arrives above the limit also
 * gets the notice, and its rows can still be edited or removed.
 */
const AcrescentarItem = ({ total, rotulo, coisas, aoAcrescentar }: PropsDoMais) =>
  total < MAX_ITENS_DO_BLOCO ? (
    <Botao variante="escritorio" className="self-start" icone={<Plus aria-hidden size={14} />} onClick={aoAcrescentar}>
      {rotulo}
    </Botao>
  ) : (
    <p className="text-xs text-slate-600">{`Limite de ${MAX_ITENS_DO_BLOCO} ${coisas}.`}</p>
  )

/**
 * Estimates the height from the number of characters. With 90 per line and a maximum of 8, 200
 * characters give 3 rows and 1000 would give 12 but stop at 8. An empty text gives 0, which is
 * raised to 1 so the box never has zero rows.
 */
const linhasPara = (texto: string, porLinha: number, maximo: number) =>
  Math.min(maximo, Math.max(1, Math.ceil(texto.length / porLinha)))

/**
 * The result is spread straight into BotoesDoItem, so its keys must match that component's props.
 * The functions work on the list of the current render.
 */
const botoesDe = <T,>(lista: readonly T[], aoMudar: (lista: T[]) => void) => ({
  total: lista.length,
  // The spread turns the readonly result into the mutable array aoMudar asks for. It also means a
  // refused move still calls aoMudar, with an equal copy.
  mover: (de: number, para: number) => aoMudar([...moverItem(lista, de, para)]),
  // toSpliced returns a copy, which matters because lista is the parent's own array.
  tirar: (i: number) => aoMudar(lista.toSpliced(i, 1)),
})

interface PropsDaLista {
  itens: readonly string[]
  aoMudar: (itens: string[]) => void
  foco?: AoEscreverEm
}

/**
 * Rows are keyed by position because the strings have no id and may repeat, as two freshly added
 * empty items do. The new item is an empty string at the end.
 */
export function EditorDeLista({ itens, aoMudar, foco }: PropsDaLista) {
  const botoes = botoesDe(itens, aoMudar)
  return (
    <div data-campo-lista className="flex flex-col gap-2">
      {itens.map((item, i) => (
        <div key={i} className="flex items-start gap-2">
          <span className="w-5 shrink-0 pt-2 text-right text-xs text-slate-500 tabular-nums">{i + 1}</span>
          <CaixaDeTexto
            aria-label={`Item ${i + 1}`}
            rows={linhasPara(item, 90, 8)}
            maxLength={MAX_TEXTO_DO_BLOCO}
            value={item}
            aoMudar={texto => aoMudar(itens.with(i, texto))}
            onFocus={foco}
            onSelect={foco}
          />
          <BotoesDoItem i={i} {...botoes} />
        </div>
      ))}
      <AcrescentarItem
        total={itens.length}
        rotulo="Acrescentar um item"
        coisas="itens"
        aoAcrescentar={() => aoMudar([...itens, ''])}
      />
    </div>
  )
}

interface PropsDosPares {
  pares: readonly ParDoBloco[]
  /** O nome do título, do texto e, se houver, da marca. */
  rotulos: readonly string[]
  aoMudar: (pares: ParDoBloco[]) => void
  foco?: AoEscreverEm
}

export function EditorDePares({ pares, rotulos, aoMudar, foco }: PropsDosPares) {
  // The defaults apply only to a missing label, not to an empty one. The third has no default on
  // purpose of the layout: without it the marca input is not drawn and new pairs are created
  // without that key.
  const [rotuloDoTitulo = 'Título', rotuloDoTexto = 'Texto', rotuloDaMarca] = rotulos
  const botoes = botoesDe(pares, aoMudar)
  // Gathers the props that the three inputs of a pair have in common. An absent marca becomes an
  // empty string, which keeps the input controlled.
  const campo = (par: ParDoBloco, i: number, chave: keyof ParDoBloco, rotulo: string) => ({
    'aria-label': rotulo,
    placeholder: rotulo,
    value: par[chave] ?? '',
    // Replaces row i with a copy that differs in one key; the other rows keep their references.
    aoMudar: (texto: string) => aoMudar(pares.with(i, { ...par, [chave]: texto })),
    onFocus: foco,
    onSelect: foco,
  })
  return (
    <div data-campo-pares className="flex flex-col gap-2">
      {pares.map((par, i) => (
        <div key={i} className="flex items-start gap-2 rounded-md border border-slate-200 p-2">
          <div className="grid min-w-0 flex-1 gap-2 sm:grid-cols-[2fr_3fr]">
            <div className="flex min-w-0 flex-col gap-2">
              {rotuloDaMarca && <CampoTexto maxLength={MAX_MARCA_DO_PAR} {...campo(par, i, 'marca', rotuloDaMarca)} />}
              <CampoTexto maxLength={MAX_TITULO_DO_PAR} {...campo(par, i, 'titulo', rotuloDoTitulo)} />
            </div>
            <CaixaDeTexto
              rows={linhasPara(par.texto, 60, 6)}
              maxLength={MAX_TEXTO_DO_BLOCO}
              {...campo(par, i, 'texto', rotuloDoTexto)}
            />
          </div>
          <BotoesDoItem i={i} {...botoes} />
        </div>
      ))}
      <AcrescentarItem
        total={pares.length}
        rotulo="Acrescentar uma linha"
        coisas="linhas"
        aoAcrescentar={() =>
          aoMudar([...pares, rotuloDaMarca ? { titulo: '', texto: '', marca: '' } : { titulo: '', texto: '' }])
        }
      />
    </div>
  )
}
