/*
 * Shows each document of the envelope in full, with the person's fields laid over the pages they
 * belong to. The bytes come from the download hook by document id, and a document still on its way
 * shows a loading text. What happens on the pages, such as loading, viewing, drawing and tapping,
 * is reported upwards with the document id added; nothing is recorded here except the enlarged
 * view. One shared error notice, with a retry, stands below all the documents.
 */
import { ZoomIn, ZoomOut } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { caixaEmPixels } from '../campos/gestosDoCampo'
import { PaginasDoPdf } from '../campos/PaginasDoPdf'
import type { VistaDeQuemAssina } from '../contratos'
import type { CampoDeAssinatura } from '../tipos'
import { CampoNoPapel } from './CampoNoPapel'
import { Carregando } from './pecas/botoes'
import type { Preenchimento } from './preenchimento'
import type { useDocumentosDoLink } from './useDocumentosDoLink'

interface Props {
  vista: VistaDeQuemAssina
  /**
   * The result of the hook is passed in rather than called here, because the parent needs the same
   * downloads to send the answer.
   */
  arquivos: ReturnType<typeof useDocumentosDoLink>
  preenchimento: Preenchimento
  cor: string
  /** O lugar em que a pessoa está. */
  emFoco: string | undefined
  /**
   * Fired when a PDF has loaded, not when its bytes arrive; the guide and the focus in the parent
   * wait for this from each document.
   */
  aoAbrir: (documentoId: string) => void
  /**
   * The page number is the one PaginasDoPdf reports, the same numbering that campo.pagina is
   * matched against.
   */
  aoVerPagina: (documentoId: string, pagina: number) => void
  /**
   * inteira is handed on untouched; the parent uses these reports to find pages that did not
   * appear.
   */
  aoDesenharPagina: (documentoId: string, pagina: number, inteira: boolean) => void
  aoAbrirArquivo: (documentoId: string) => void
  aoTocar: (campo: CampoDeAssinatura) => void
}

/** As páginas inteiras, com os lugares da pessoa por cima. */
export function DocumentosParaLer({ vista, arquivos, preenchimento, cor, emFoco, ...props }: Props) {
  const { envelope, eu } = vista
  // erro covers the downloads as a whole. When it is set, the loading texts disappear, but
  // documents already in baixados stay readable.
  const { baixados, erro, tentarDeNovo } = arquivos
  // Worked out once per render, so all the date fields show the same day.
  const data = diaBr(hoje())
  // Matters only on narrow screens: 350 pixels of room become 770 at 220%, scrolled sideways
  // inside the section. From the sm breakpoint up the width is full again and the button is
  // hidden. The fields grow along, as their boxes are computed from the size the page reports.
  const [grande, setGrande] = useState(false)
  // The capital letter is required: JSX would take a lower-case name for an HTML tag.
  const Lupa = grande ? ZoomOut : ZoomIn
  return (
    <>
      {/* Uma folha inteira na largura de um celular tem letras que ninguém lê ao sol. */}
      <Botao
        variante="secundario"
        className="self-start text-base! sm:hidden"
        icone={<Lupa aria-hidden size={20} />}
        onClick={() => setGrande(!grande)}
      >
        {grande ? 'Ver a folha inteira' : 'Aumentar a letra'}
      </Botao>
      {envelope.documentos.map(({ id, nome }) => (
        <section key={id} aria-label={nome} className="flex flex-col gap-2">
          {envelope.documentos.length > 1 && <h2 className="font-semibold break-words">{nome}</h2>}
          {baixados[id] ? (
            <div className="-m-1.5 overflow-x-auto p-1.5">
              <div className={grande ? 'w-[220%] sm:w-full' : undefined}>
                <PaginasDoPdf
                  dados={baixados[id].bytes}
                  nome={nome}
                  aoCarregar={() => props.aoAbrir(id)}
                  aoVerPagina={pagina => props.aoVerPagina(id, pagina)}
                  aoDesenhar={(pagina, inteira) => props.aoDesenharPagina(id, pagina, inteira)}
                  aoAbrirArquivo={() => props.aoAbrirArquivo(id)}
                  sobreposicao={(pagina, tamanho) =>
                    eu.campos
                      .filter(campo => campo.documentoId === id && campo.pagina === pagina)
                      .map(campo => (
                        <CampoNoPapel
                          key={campo.id}
                          campo={campo}
                          ret={caixaEmPixels(campo, tamanho)}
                          preenchimento={preenchimento}
                          nome={eu.nome}
                          hoje={data}
                          cor={cor}
                          foco={campo.id === emFoco}
                          aoTocar={() => props.aoTocar(campo)}
                        />
                      ))
                  }
                />
              </div>
            </div>
          ) : (
            !erro && <Carregando texto="Abrindo o documento…" />
          )}
        </section>
      ))}
      {erro && (
        <Aviso
          gravidade="impede"
          papel="alert"
          className="text-base!"
          acoes={
            <Botao variante="secundario" onClick={tentarDeNovo}>
              Tentar de novo
            </Botao>
          }
        >
          {erro}
        </Aviso>
      )}
    </>
  )
}
