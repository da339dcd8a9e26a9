/*
 * Provides the photo controls shared by the report: a button that picks image files, and a gallery
 * that filters, removes and optionally chooses a cover. Neither stores photos; files and choices
 * go back to the parent through callbacks. A photo belongs to a section and, if refId is set, to
 * one object within it, and both components use that same pair. Removal passes through a
 * confirmation that other lists can reuse.
 */
import { Camera, LoaderCircle, Trash2 } from 'lucide-react'
import { useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { juntarClasses } from '@/data/texto/basico'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { FotoDoRelatorio } from '../tiposDaNoite'

type Secao = FotoDoRelatorio['secao']

interface PropsDoBotao {
  secao: Secao
  refId?: string
  rotulo: string
  /**
   * Disables the button and swaps the camera for a spinner while an upload is under way.
   */
  subindo: boolean
  disabled?: boolean
  aoEscolher: (arquivo: File, secao: Secao, refId?: string) => void
}

export function BotaoDeFotos({ secao, refId, rotulo, subindo, disabled, aoEscolher }: PropsDoBotao) {
  // Lets the visible button open the file picker by clicking the input.
  const seletor = useRef<HTMLInputElement>(null)
  return (
    <>
      <SeletorDeArquivo
        ref={seletor}
        accept="image/*"
        multiple
        aria-label={rotulo}
        aoEscolher={arquivos => {
          // Called once per file, without waiting for the previous one, so aoEscolher must cope
          // with several calls in a row.
          for (const arquivo of arquivos) aoEscolher(arquivo, secao, refId)
        }}
      />
      <Botao
        variante="secundario"
        className="self-start"
        disabled={disabled || subindo}
        icone={
          subindo ? <LoaderCircle aria-hidden size={16} className="animate-spin" /> : <Camera aria-hidden size={16} />
        }
        onClick={() => seletor.current?.click()}
      >
        {rotulo}
      </Botao>
    </>
  )
}

/** O relatório grava-se sozinho: um toque errado não teria volta. */
export const confirmarRemocao = (titulo: string, mensagem: string): Promise<boolean> =>
  pedirConfirmacao({ titulo, tom: 'perigo', mensagem, confirmar: 'Remover', cancelar: 'Manter' })

interface PropsDasFotos {
  fotos: readonly FotoDoRelatorio[]
  secao: Secao
  /** Só as deste objeto; sem ele, só as que não são de objeto nenhum. */
  refId?: string
  aoRemover: (foto: FotoDoRelatorio) => void
  capaId?: string
  /**
   * When left out, no cover button is drawn; an empty span takes its place so that the remove
   * button stays on the right.
   */
  aoEscolherCapa?: (id: string | undefined) => void
}

export function FotosDaSecao({ fotos, secao, refId, aoRemover, capaId, aoEscolherCapa }: PropsDasFotos) {
  // The parent's aoRemover runs only after a yes; answering no changes nothing.
  async function remover(foto: FotoDoRelatorio) {
    if (await confirmarRemocao('Remover esta foto?', 'Ela sai do relatório.')) aoRemover(foto)
  }
  // A stored refId of null is turned into undefined to match an omitted prop. With no refId given,
  // a photo holding null passes and one holding "a" does not.
  const daSecao = fotos.filter(foto => foto.secao === secao && (foto.refId ?? undefined) === refId)
  if (!daSecao.length) return null
  return (
    <ul className="grid grid-cols-2 gap-2 sm:grid-cols-3">
      {daSecao.map((foto, i) => {
        // Pressing the button on the current cover sends undefined, which clears the choice.
        const ehCapa = foto.id === capaId
        return (
          <li
            key={foto.id}
            className={juntarClasses('rounded-lg border p-1', ehCapa ? 'border-marca-600' : 'border-slate-200')}
          >
            <img src={foto.dataUrl} alt={`Foto ${i + 1}`} className="aspect-4/3 w-full rounded-md object-cover" />
            <div className="flex items-center justify-between gap-1">
              {aoEscolherCapa ? (
                <button
                  type="button"
                  aria-pressed={ehCapa}
                  onClick={() => aoEscolherCapa(ehCapa ? undefined : foto.id)}
                  className="alvo rounded-md px-1 text-xs whitespace-nowrap font-medium text-marca-700 disabled:opacity-50"
                >
                  {ehCapa ? '★ capa' : 'usar de capa'}
                </button>
              ) : (
                <span />
              )}
              <BotaoIcone title={`Remover a foto ${i + 1}`} onClick={() => void remover(foto)}>
                <Trash2 aria-hidden size={16} />
              </BotaoIcone>
            </div>
          </li>
        )
      })}
    </ul>
  )
}
