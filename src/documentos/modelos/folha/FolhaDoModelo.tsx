/*
 * Draws the editable sheet of a template: a sticky bar for the chosen block, the title, then the
 * blocks, with an insertion gap before each one and another at the end. The template arrives as a
 * prop and goes back changed through `mudar`, so the state kept here is just the open gap, the
 * drag in progress and the last focused field. Inserting, dragging and moving by keyboard all
 * count places as gaps, from 0 to `blocos.length`. A drag starts on a block's handle,
 * `passarPorCima` picks the gap, `soltar` applies the move, and the end of the drag clears it.
 */
import { GripVertical } from 'lucide-react'
import { type DragEvent, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { rotuloDoCampo } from '../campos/camposAutomaticos'
import { type BlocoDoModelo, limitesDoModelo, type ModeloDeDocumento, TIPOS_DE_BLOCO } from '../modelo'
import { BarraDoBloco } from './BarraDoBloco'
import { type CampoComCursor, EditorDeTextoComCampos } from './EditorDeTextoComCampos'
import { EditorDoBloco } from './EditorDoBloco'
import { copiaDoBloco, moverBloco } from './mudarBlocos'
import { PontoDeInsercao } from './PontoDeInsercao'

interface Props {
  modelo: ModeloDeDocumento
  /** `texto` é o nome do que se está a escrever: as letras seguidas se desfazem juntas. */
  mudar: (modelo: ModeloDeDocumento, texto?: string) => void
  registrarFoco: (campo: CampoComCursor) => void
  escolhido: string | null
  escolher: (id: string | null) => void
  avisar: (frase: string) => void
}

/** A folha em que se escreve o título e os blocos, na ordem em que saem. */
export function FolhaDoModelo({ modelo, mudar, registrarFoco, escolhido, escolher, avisar }: Props) {
  const { blocos, campos, alvo } = modelo
  // Index of the gap whose chooser is open. A single number means that opening one gap closes the
  // other.
  const [aberto, setAberto] = useState<number | null>(null)
  // `para` stays null until the pointer passes over a block, and a drop before that moves nothing.
  const [arrasto, setArrasto] = useState<{ id: string; para: number | null } | null>(null)
  // A ref, because a change of focus needs no new render: the value is read when the bar asks for
  // bold, and with no field focused yet that request does nothing.
  const comFoco = useRef<CampoComCursor | null>(null)
  const anotarFoco = (campo: CampoComCursor) => {
    comFoco.current = campo
    registrarFoco(campo)
  }
  const trocarBlocos = (novos: BlocoDoModelo[], texto?: string) => {
    // `moverBloco` hands back the same array when the order stays equal, so comparing by identity
    // keeps a move to the same place from reaching `mudar`.
    if (novos !== blocos) mudar({ ...modelo, blocos: novos }, texto)
  }

  function acrescentar(lugar: number, bloco: BlocoDoModelo) {
    setAberto(null)
    // Duplicating a block also passes through here, so the limit holds for copies as well as for
    // new blocks.
    if (blocos.length >= limitesDoModelo.blocos)
      return avisar(`O documento chegou ao limite de ${limitesDoModelo.blocos} blocos.`)
    trocarBlocos(blocos.toSpliced(lugar, 0, bloco))
    escolher(bloco.id)
  }

  const ponto = (lugar: number) => (
    <PontoDeInsercao
      noFim={lugar === blocos.length}
      aberto={aberto === lugar}
      destino={arrasto?.para === lugar}
      aoAbrir={() => setAberto(aberto === lugar ? null : lugar)}
      aoEscolher={bloco => acrescentar(lugar, bloco)}
      avisar={avisar}
    />
  )

  function passarPorCima(evento: DragEvent, lugar: number) {
    if (!arrasto) return
    const { top, height } = evento.currentTarget.getBoundingClientRect()
    // The upper half of a block means the gap before it, the lower half the gap after. For block 2
    // with top 100 and height 40, a pointer at 110 gives gap 2 and one at 130 gives gap 3.
    const para = evento.clientY < top + height / 2 ? lugar : lugar + 1
    // The browser repeats this event while the pointer hovers, so the state changes only when the
    // gap does.
    if (para !== arrasto.para) setArrasto({ ...arrasto, para })
  }

  function soltar(evento: DragEvent) {
    // Something dragged from elsewhere, such as a file or selected text, has no `arrasto` and
    // keeps the browser's own handling.
    if (!arrasto) return
    evento.preventDefault()
    if (arrasto.para !== null) trocarBlocos(moverBloco(blocos, arrasto.id, arrasto.para))
    setArrasto(null)
  }

  function gestosDe(lugar: number) {
    // Needs a valid index: the map supplies one, and `barraDoEscolhido` checks that the block
    // exists before calling.
    const { id } = blocos[lugar]!
    // `para` is a gap, not a final index. For block 2, going up uses gap 1; going down uses gap 4,
    // since gap 3 is the block's own lower edge and would change nothing.
    const mover = (para: number) => () => trocarBlocos(moverBloco(blocos, id, para))
    return {
      // The block's id goes in front of the text's name, so typing in the same kind of field in
      // two blocks is not undone as one. Without a name, the change is passed on without one.
      trocar: (novo: BlocoDoModelo, texto?: string) =>
        trocarBlocos(blocos.with(lugar, novo), texto && `${id}:${texto}`),
      subir: lugar > 0 ? mover(lugar - 1) : undefined,
      descer: lugar < blocos.length - 1 ? mover(lugar + 2) : undefined,
    }
  }

  function barraDoEscolhido() {
    // With nothing chosen, or an id no longer in the list, `findIndex` gives -1, `blocos[-1]` is
    // undefined and the hint appears instead of the bar.
    const lugar = blocos.findIndex(({ id }) => id === escolhido)
    const bloco = blocos[lugar]
    if (!bloco) return <p>Clique num bloco para mudar o lugar dele ou dizer quando sai.</p>
    const { trocar, subir, descer } = gestosDe(lugar)
    return (
      <BarraDoBloco
        bloco={bloco}
        modelo={modelo}
        trocar={trocar}
        negritar={() => comFoco.current?.negritar()}
        aoSubir={subir}
        aoDescer={descer}
        aoDuplicar={() => acrescentar(lugar + 1, copiaDoBloco(bloco))}
        aoTirar={() => {
          // The selection is cleared along with the block, because its id no longer points to
          // anything in the list.
          trocarBlocos(blocos.toSpliced(lugar, 1))
          escolher(null)
        }}
      />
    )
  }

  // Starts again at every render and grows as the map below runs in order. With clause, text,
  // clause, the editors receive 1, 1 and 2.
  let clausulas = 0
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só recebe o bloco que se arrasta; pelo teclado, ele anda com Alt e as setas.
    <div
      data-guia="folha"
      onDragOver={evento => arrasto && evento.preventDefault()}
      onDrop={soltar}
      className="mx-auto w-full max-w-[794px] rounded-sm border border-slate-200 bg-white px-4 pb-6 text-sm leading-6 text-slate-900 shadow-md sm:px-12 sm:pb-10"
    >
      {/* No alto, e não no bloco: ali empurraria a folha, e ele sairia de baixo do ponteiro de quem o escolhe ou arrasta. */}
      <div className="sticky top-0 z-20 -mx-4 mb-4 flex min-h-12 items-center border-b max-sm:min-h-22 border-slate-200 bg-white px-4 py-1.5 text-xs text-slate-600 sm:-mx-12 sm:mb-6 sm:px-12">
        {barraDoEscolhido()}
      </div>
      <div className="mb-3">
        <p className="mb-1 font-sans text-xs text-slate-500">Título no papel</p>
        <EditorDeTextoComCampos
          valor={modelo.titulo}
          aoMudar={titulo => mudar({ ...modelo, titulo }, 'titulo')}
          registrarFoco={anotarFoco}
          onFocus={() => escolher(null)}
          campos={campos}
          alvo={alvo}
          umaLinha
          semNegrito
          teto={limitesDoModelo.titulo}
          rotulo="Título no papel"
          placeholder="Título do documento"
          className="text-lg font-bold"
        />
      </div>
      {blocos.map((bloco, lugar) => {
        const { id, tipo, se } = bloco
        const rotulo = TIPOS_DE_BLOCO[tipo].rotulo
        const marcado = escolhido === id
        const { subir, descer, trocar } = gestosDe(lugar)
        if (tipo === 'clausula') clausulas++
        return (
          <div key={id}>
            {ponto(lugar)}
            {/* biome-ignore lint/a11y: o bloco se escolhe também ao entrar nele com o teclado. */}
            <div
              data-bloco={id}
              data-tipo={tipo}
              data-marcado={marcado || undefined}
              onClick={() => marcado || escolher(id)}
              onFocus={() => marcado || escolher(id)}
              onDragOver={evento => passarPorCima(evento, lugar)}
              className={juntarClasses(
                'group/bloco relative -mx-3 scroll-my-24 rounded-md border px-3 py-1.5 transition-colors',
                marcado ? 'border-marca-400 bg-marca-50/30' : 'border-transparent hover:border-slate-200',
                arrasto?.id === id && 'opacity-40',
              )}
            >
              {/* biome-ignore lint/a11y/useSemanticElements: nem todo navegador deixa arrastar um botão. */}
              <span
                role="button"
                tabIndex={0}
                draggable
                aria-label={`Arrastar ${rotulo}`}
                title="Arraste para mudar de lugar (ou use Alt e as setas)"
                onDragStart={({ dataTransfer }) => {
                  dataTransfer.effectAllowed = 'move'
                  // Some browsers do not start a drag without data. The drop does not read this
                  // value; it takes the id from `arrasto`.
                  dataTransfer.setData('text/plain', id)
                  setArrasto({ id, para: null })
                }}
                onDragEnd={() => setArrasto(null)}
                onKeyDown={evento => {
                  // Other keys find nothing here, and neither does an arrow at the edge of the
                  // list, where `subir` or `descer` is undefined; the key then keeps its usual
                  // effect.
                  const mover = evento.altKey && { ArrowUp: subir, ArrowDown: descer }[evento.key]
                  if (!mover) return
                  evento.preventDefault()
                  mover()
                }}
                className={juntarClasses(
                  'absolute top-1.5 -left-6 cursor-grab rounded p-0.5 text-slate-400 transition-opacity hover:text-slate-700 max-sm:hidden',
                  !marcado && 'opacity-0 group-hover/bloco:opacity-100 focus-visible:opacity-100',
                )}
              >
                <GripVertical aria-hidden size={16} />
              </span>
              {se && (
                <p className="font-sans text-xs text-amber-800">Só sai se "{rotuloDoCampo(se, campos)}" tiver valor</p>
              )}
              <EditorDoBloco
                bloco={bloco}
                numero={clausulas}
                modelo={modelo}
                trocar={trocar}
                registrarFoco={anotarFoco}
                avisar={avisar}
              />
            </div>
          </div>
        )
      })}
      {ponto(blocos.length)}
    </div>
  )
}
