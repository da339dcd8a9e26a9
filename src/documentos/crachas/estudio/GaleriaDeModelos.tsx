/*
 * Lists the badge models as cards, each with a small drawing of its front, its name, its company
 * and, for vigilante badges, a count of legal gaps. Opening, duplicating and deleting are handed
 * to the caller, and the highlighted card is whichever one abertoId names. The thumbnails are HTML
 * strings from htmlDoCartaoLido, so the style sheet for them is placed once in the list instead of
 * once per card.
 */
import { Copy, Star, Trash2 } from 'lucide-react'
import { memo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { estiloDosCartoes } from '../desenho/estiloDosCartoes'
import { htmlDoCartaoLido } from '../desenho/htmlDoCartao'
import { faltasLegais } from '../modelo/pendenciasDoModelo'
import type { ModeloDeCracha } from '../tipos'

/**
 * Pixels, used for portrait and landscape cards alike.
 */
const ALTURA_DA_MINIATURA = 68

/**
 * Memoised because building the HTML is repeated work: opening another model changes only
 * abertoId, and cards whose modelo and empresa are the same objects are not redrawn. A model
 * changed in place would therefore keep its old thumbnail. With no company the card is still
 * drawn, just without company data.
 */
const Miniatura = memo(({ modelo, empresa }: { modelo: ModeloDeCracha; empresa: Empresa | undefined }) => (
  <span
    aria-hidden
    className="shrink-0 ring-1 ring-slate-200"
    // biome-ignore lint/security/noDangerouslySetInnerHtml: é o mesmo desenho do papel, com tudo escapado.
    dangerouslySetInnerHTML={{
      __html: htmlDoCartaoLido(modelo, 'frente', {
        modo: 'editor',
        dados: empresa ? { empresa } : {},
        escala: { alturaPx: ALTURA_DA_MINIATURA },
      }),
    }}
  />
))

interface Props {
  modelos: readonly ModeloDeCracha[]
  empresas: readonly Empresa[]
  abertoId: string | undefined
  aoAbrir: (modelo: ModeloDeCracha) => void
  aoDuplicar: (modelo: ModeloDeCracha) => void
  aoExcluir: (modelo: ModeloDeCracha) => void
}

export function GaleriaDeModelos({ modelos, empresas, abertoId, aoAbrir, aoDuplicar, aoExcluir }: Props) {
  // Looked up twice per card, for the drawing and for the name. A model whose company is not in
  // the list shows 'sem empresa'.
  const porId = mapaPorId(empresas)
  return (
    <ul className="grid gap-2 sm:grid-cols-2 xl:grid-cols-4">
      <style>{estiloDosCartoes}</style>
      {modelos.map(modelo => {
        const { id, nome, empresaId, padrao, paraVigilante, orientacao } = modelo
        // Models that are not for vigilantes count as 0, which hides the red note.
        const faltas = paraVigilante ? faltasLegais(modelo).length : 0
        // The open button and the two action buttons are siblings, so pressing Duplicar or Excluir
        // does not also open the model.
        return (
          <li
            key={id}
            className={juntarClasses(
              'flex min-w-0 items-center rounded-lg border bg-white pr-1',
              id === abertoId ? 'border-marca-600 ring-1 ring-marca-600' : 'border-slate-200',
            )}
          >
            <button
              type="button"
              aria-pressed={id === abertoId}
              onClick={() => aoAbrir(modelo)}
              className="flex min-w-0 flex-1 items-center gap-3 px-3 py-2 text-left"
            >
              <Miniatura modelo={modelo} empresa={porId.get(empresaId)} />
              <span className="min-w-0">
                <span className="flex items-center gap-1.5 text-sm font-medium text-slate-900">
                  <span className="truncate">{nome}</span>
                  {padrao && (
                    <Star size={14} className="shrink-0 fill-amber-400 text-amber-500" aria-label="Padrão da empresa" />
                  )}
                </span>
                <span className="block text-xs text-slate-600">
                  {porId.get(empresaId)?.nome ?? 'sem empresa'}
                  {paraVigilante && ' · vigilante'}
                  {orientacao === 'paisagem' ? ' · horizontal' : ' · vertical'}
                  {faltas > 0 && <span className="font-medium text-red-700"> · {faltas} pendência(s) da IN 340</span>}
                </span>
              </span>
            </button>
            <BotaoIcone title="Duplicar" onClick={() => aoDuplicar(modelo)}>
              <Copy aria-hidden size={16} />
            </BotaoIcone>
            <BotaoIcone title="Excluir" onClick={() => aoExcluir(modelo)}>
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          </li>
        )
      })}
    </ul>
  )
}
