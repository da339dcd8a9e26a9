/*
 * Warns about documents that appear in more than one record. One notice goes through a whole list
 * and shows each group of repeated records; the other compares the data of a single form with the
 * list and names the record already using the document. Both take the rule of what counts as
 * repeated from `chaves/repetidos`, show nothing when there is no repetition, and leave the
 * opening of a record to the caller through `aoAbrir`.
 */
import { type ReactNode, useMemo } from 'react'
import { documentoJaExistente, documentosRepetidos, type RegistroComNome } from '../../chaves/repetidos'
import { Aviso, AvisoEmLinha } from '../avisos/Aviso'

interface PropsDoLink {
  onClick: () => void
  children: ReactNode
}

/**
 * Looks like a link but is a button, since it runs a function and has no address. `type="button"`
 * keeps it from submitting a form it may sit in. The `after:` classes enlarge the area that takes
 * the click without moving the text around it.
 */
const Link = ({ onClick, children }: PropsDoLink) => (
  <button
    type="button"
    onClick={onClick}
    className="relative font-medium underline underline-offset-2 after:absolute after:-inset-x-1 after:-inset-y-1.5 hover:no-underline"
  >
    {children}
  </button>
)

interface PropsDosRepetidos<R extends RegistroComNome> {
  colecao: string
  itens: readonly R[]
  aoAbrir: (registro: R) => void
}

/**
 * Limits the groups listed, not the count in the heading: with 10 groups the heading says 10,
 * eight are listed and the last line says "e mais 2…".
 */
const GRUPOS_A_VISTA = 8

export function AvisoDeRepetidos<R extends RegistroComNome>({ colecao, itens, aoAbrir }: PropsDosRepetidos<R>) {
  // Stays above the early return because hooks must run in the same order on each render. The
  // search is repeated when `itens` is another array, so a caller that builds a new one on each
  // render gets no gain from the memo.
  const grupos = useMemo(() => documentosRepetidos(colecao, itens), [colecao, itens])
  if (grupos.length === 0) return null

  return (
    <Aviso>
      <p className="font-semibold">
        {grupos.length === 1 ? 'Um documento aparece' : `${grupos.length} documentos aparecem`} em mais de um cadastro
      </p>
      <p>
        Abra as fichas e deixe uma só: corrija o número que estiver errado ou desative a repetida. Cadastro novo com
        documento repetido já não entra.
      </p>
      <ul className="mt-1.5 flex flex-col gap-1.5">
        {grupos.slice(0, GRUPOS_A_VISTA).map(({ especie, registros }, i) => (
          <li key={i} className="flex flex-wrap gap-x-3 gap-y-1">
            <span>Mesmo {especie.rotulo}:</span>
            {registros.map(registro => (
              <Link key={registro.id} onClick={() => aoAbrir(registro)}>
                {registro.nome || 'sem nome'}
              </Link>
            ))}
          </li>
        ))}
        {grupos.length > GRUPOS_A_VISTA && <li>e mais {grupos.length - GRUPOS_A_VISTA}…</li>}
      </ul>
    </Aviso>
  )
}

interface PropsDoExistente<R extends RegistroComNome> {
  colecao: string
  dados: object
  itens: readonly R[]
  editId?: string | null
  /**
   * Without it the notice still names the existing record, but offers no link.
   */
  aoAbrir?: (registro: R) => void
}

export function AvisoDeDocumentoExistente<R extends RegistroComNome>({
  colecao,
  dados,
  itens,
  editId,
  aoAbrir,
}: PropsDoExistente<R>) {
  // `editId` keeps the record being edited from matching itself. Unlike
  // `mensagemDeDocumentoExistente`, nothing here asks whether the document changed, so an old
  // repetition goes on being shown even when saving is allowed.
  const achado = documentoJaExistente(colecao, dados, itens, editId)
  if (!achado) return null
  return (
    <AvisoEmLinha>
      Já existe um cadastro com este {achado.especie.rotulo}: <strong>{achado.existente.nome || 'sem nome'}</strong>
      {aoAbrir && (
        <>
          {' — '}
          <Link onClick={() => aoAbrir(achado.existente)}>abrir a ficha</Link>
        </>
      )}
    </AvisoEmLinha>
  )
}
