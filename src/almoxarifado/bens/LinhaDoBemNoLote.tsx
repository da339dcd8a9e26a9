/*
 * Draws one row of the batch list and keeps no state of its own. The parent passes the asset, its
 * editable line and the refusal for the chosen action, and gets clicks and condition changes back
 * through the callbacks.
 */
import { X } from 'lucide-react'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { Ativo } from '../tipos'
import type { LinhaDoLote } from './moverEmLote'
import { ondeEstaOBem } from './ondeEstaOBem'
import { condicoesDoBem } from './vocabulario'

interface Props {
  ativo: Ativo
  linha: LinhaDoLote
  /**
   * Undefined means the asset can go; a text hides the condition selector, since a refused asset
   * has no condition to record.
   */
  recusa: string | undefined
  comCondicao: boolean
  parada: boolean
  aoAbrir: () => void
  aoMudarCondicao: (condicao: string) => void
  aoTirar: () => void
}

/** Um bem da lista que se vai mover, com o motivo de não ir, se houver. */
export function LinhaDoBemNoLote({
  ativo,
  linha,
  recusa,
  comCondicao,
  parada,
  aoAbrir,
  aoMudarCondicao,
  aoTirar,
}: Props) {
  const { patrimonio, categoria, marca, modelo } = ativo
  // A failure left on the line by a save attempt wins over the rule-based refusal, and either one
  // takes the place of the description.
  const problema = linha.erro ?? recusa
  // Empty parts are dropped before joining, so a missing brand or model leaves no stray space or
  // dot.
  const descricao = [[marca, modelo].filter(Boolean).join(' '), ondeEstaOBem(ativo)].filter(Boolean).join(' · ')
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2">
      <div className="min-w-0 flex-1 basis-40">
        <button type="button" className="text-left font-medium text-slate-900 hover:underline" onClick={aoAbrir}>
          {[patrimonio || 'Bem', categoria].filter(Boolean).join(' · ')}
        </button>
        {problema ? (
          <p className="text-sm text-red-700">{problema}</p>
        ) : (
          <p className="text-sm text-slate-600">{descricao}</p>
        )}
      </div>
      {comCondicao && !recusa && (
        <div className="w-32 max-sm:order-last">
          <Selecao
            aria-label={`Condição de ${patrimonio || 'bem'}`}
            opcoes={condicoesDoBem}
            value={linha.condicao}
            aoEscolher={aoMudarCondicao}
            disabled={parada}
          />
        </div>
      )}
      <BotaoIcone title={`Tirar ${patrimonio || 'o bem'} da lista`} disabled={parada} onClick={aoTirar}>
        <X size={16} aria-hidden />
      </BotaoIcone>
    </li>
  )
}
