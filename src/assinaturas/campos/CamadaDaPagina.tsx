/*
 * Lays a transparent layer over one PDF page, showing the page's fields and reporting where a new
 * one should go. A click on the empty layer is converted to page pixels, and the keyboard gets a
 * button that uses the middle of the page. The actions on existing fields pass straight through to
 * each box.
 */
import type { MouseEvent } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { ROTULOS_DOS_CAMPOS } from '../envelope/constantes'
import type { CampoDeAssinatura, TipoDeCampo } from '../tipos'
import { type AcoesDoCampo, CaixaDoCampo, type PessoaDoEditor } from './CaixaDoCampo'
import type { TamanhoDaPagina } from './gestosDoCampo'

interface Props extends AcoesDoCampo {
  pagina: number
  tamanho: TamanhoDaPagina
  ferramenta: TipoDeCampo | null
  campos: readonly CampoDeAssinatura[]
  selecionado: string | null
  pessoas: readonly PessoaDoEditor[]
  posicoes: ReadonlyMap<string, number>
  /** Em pixels, a partir do canto de cima à esquerda da página. */
  aoColocar: (x: number, y: number) => void
}

export function CamadaDaPagina(props: Props) {
  const { pagina, tamanho, ferramenta, campos, selecionado, pessoas, posicoes, aoColocar, ...acoes } = props

  function aoClicar({ target, currentTarget, clientX, clientY }: MouseEvent<HTMLDivElement>) {
    // Clicks on the boxes and on the inner button bubble up to here. Without this test, selecting
    // a field would also place another on top of it.
    if (target !== currentTarget) return
    // The click comes in window coordinates: at 350, with the layer's left edge at 50, x is 300.
    const { left, top } = currentTarget.getBoundingClientRect()
    aoColocar(clientX - left, clientY - top)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: com o teclado, o botão de dentro põe o campo.
    <div
      data-camada-pagina={pagina}
      onClick={aoClicar}
      className={juntarClasses('absolute inset-0', ferramenta && 'cursor-crosshair')}
    >
      {ferramenta && (
        <button
          type="button"
          onClick={() => aoColocar(tamanho.w / 2, tamanho.h / 2)}
          className="pointer-events-none absolute top-2 left-2 z-3 rounded-md bg-marca-600 px-3 py-2 text-sm text-white opacity-0 focus-visible:opacity-100"
        >
          Pôr “{ROTULOS_DOS_CAMPOS[ferramenta]}” no meio da página {pagina}
        </button>
      )}
      {campos.map(campo => {
        // A signer missing from the map gives undefined, and the field is still drawn, without a
        // person.
        const posicao = posicoes.get(campo.signatarioId)
        return (
          <CaixaDoCampo
            key={campo.id}
            campo={campo}
            pagina={tamanho}
            selecionado={campo.id === selecionado}
            pessoa={posicao === undefined ? undefined : pessoas[posicao]}
            posicao={posicao}
            {...acoes}
          />
        )
      })}
    </div>
  )
}
