/*
 * Offers a place to insert a block: a button that opens a chooser, and a line that marks where a
 * dragged block would land. Whether it is open is decided by the parent, which receives each click
 * through `aoAbrir`. The chooser is mounted just while open and hands a finished block to
 * `aoEscolher`, leaving the insertion itself to the parent.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { Plus } from 'lucide-react'
import { useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { type BlocoDoModelo, TIPOS_DE_BLOCO, type TipoDeBloco } from '../modelo'
import { blocoNovoDoModelo } from '../modeloNovo'
import { IMAGENS_ACEITAS, lerImagemDoBloco } from './lerImagemDoBloco'

interface PropsDaEscolha {
  aoEscolher: (bloco: BlocoDoModelo) => void
  avisar: (frase: string) => void
}

/**
 * Most types yield a new block at the click. An image goes first through the hidden file input, so
 * its block is created after the file has been read and accepted; cancelling or a refused file
 * creates none.
 */
function EscolhaDeBloco({ aoEscolher, avisar }: PropsDaEscolha) {
  const arquivo = useRef<HTMLInputElement>(null)
  return (
    <div className="my-1 grid grid-cols-2 gap-1 rounded-lg border border-slate-200 bg-white p-1.5 font-sans shadow-lg sm:grid-cols-5">
      {Object.entries(TIPOS_DE_BLOCO).map(([tipo, { rotulo, ajuda }]) => (
        <button
          key={tipo}
          type="button"
          title={ajuda}
          onClick={() =>
            tipo === 'imagem' ? arquivo.current?.click() : aoEscolher(blocoNovoDoModelo(tipo as TipoDeBloco))
          }
          className="alvo rounded-md px-2 text-sm text-slate-800 hover:bg-marca-50 hover:text-marca-900"
        >
          {rotulo}
        </button>
      ))}
      <input
        ref={arquivo}
        type="file"
        hidden
        accept={IMAGENS_ACEITAS}
        onChange={({ target }) => {
          // The file is taken from the input as the call begins, before the reset further down
          // empties it. No `catch` is needed for a failed read, which `lerImagemDoBloco` already
          // turns into a notice.
          void lerImagemDoBloco(
            target.files?.[0],
            dataUrl => aoEscolher({ id: novoId(), tipo: 'imagem', dataUrl, larguraPct: 40 }),
            avisar,
          )
          // O mesmo arquivo pode ser escolhido outra vez.
          target.value = ''
        }}
      />
    </div>
  )
}

interface Props extends PropsDaEscolha {
  aberto: boolean
  /** Um bloco arrastado cairia aqui. */
  destino: boolean
  /** Depois do último bloco. */
  noFim?: boolean
  /**
   * Runs on every click of the button, open or not, so the parent has to toggle.
   */
  aoAbrir: () => void
}

/**
 * Between blocks the gap has a fixed height and the chooser floats over what follows, so opening
 * it does not push the sheet. At the end it sits in the normal flow and makes the sheet grow.
 */
export const PontoDeInsercao = ({ aberto, destino, noFim, aoAbrir, ...escolha }: Props) => (
  <div className={juntarClasses('group/ponto relative', noFim ? 'mt-4' : 'h-3')}>
    {destino && <div className="absolute inset-x-0 top-1 h-0.5 rounded bg-marca-500" />}
    {noFim ? (
      <div className="flex justify-center font-sans">
        <Botao
          variante="secundario"
          data-guia="acrescentar"
          aria-expanded={aberto}
          icone={<Plus aria-hidden size={16} />}
          onClick={aoAbrir}
        >
          Acrescentar bloco
        </Botao>
      </div>
    ) : (
      <button
        type="button"
        title="Acrescentar bloco aqui"
        aria-label="Acrescentar bloco aqui"
        aria-expanded={aberto}
        onClick={aoAbrir}
        className={juntarClasses(
          'absolute top-1/2 left-1/2 z-10 flex size-6 -translate-1/2 items-center justify-center rounded-full border border-slate-300 bg-white text-slate-600 shadow-xs transition-opacity hover:border-marca-500 hover:text-marca-700',
          !aberto &&
            'opacity-0 group-hover/ponto:opacity-100 focus-visible:opacity-100 [@media(hover:none)]:opacity-100',
        )}
      >
        <Plus aria-hidden size={14} />
      </button>
    )}
    {aberto && (
      <div className={noFim ? undefined : 'absolute inset-x-0 top-full z-20'}>
        <EscolhaDeBloco {...escolha} />
      </div>
    )}
  </div>
)
