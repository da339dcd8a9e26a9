/*
 * Draws the toolbar that stays at the top while the panel is edited. What each button does and
 * whether it is enabled come from the editor object, except saving, models and history, which the
 * parent handles through callbacks. The bar keeps no state.
 */
import { History, LayoutTemplate, Redo2, RotateCcw, Undo2 } from 'lucide-react'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { EditorDoPainel } from './useEditorDoPainel'

interface Props {
  editor: EditorDoPainel
  /**
   * Called only with unsaved changes and no save in progress, because the button is disabled
   * otherwise.
   */
  aoSalvar: () => void
  aoVerModelos: () => void
  aoVerHistorico: () => void
}

export const BarraDoEditor = ({ editor, aoSalvar, aoVerModelos, aoVerHistorico }: Props) => {
  // sujo drives the notice, the discard button and the save button together. The notice's status
  // element stays mounted while empty, so screen readers can announce the text when it appears.
  // Returning to the default is disabled while rascunho.montado is falsy.
  const { hist, sujo, salvando, rascunho } = editor
  return (
    <div className="sticky top-0 z-10 -mx-4 flex flex-wrap items-center gap-2 border-b border-slate-200 bg-slate-50 px-4 py-2 sm:-mx-6 sm:px-6">
      <BotaoIcone title="Desfazer (Ctrl+Z)" disabled={!hist.podeDesfazer} onClick={hist.desfazer}>
        <Undo2 aria-hidden size={18} />
      </BotaoIcone>
      <BotaoIcone title="Refazer (Ctrl+Shift+Z)" disabled={!hist.podeRefazer} onClick={hist.refazer}>
        <Redo2 aria-hidden size={18} />
      </BotaoIcone>
      <Botao variante="fantasma" icone={<LayoutTemplate size={16} />} onClick={aoVerModelos}>
        Modelos
      </Botao>
      <Botao variante="fantasma" icone={<History size={16} />} onClick={aoVerHistorico}>
        Histórico
      </Botao>
      <Botao
        variante="fantasma"
        icone={<RotateCcw size={16} />}
        disabled={!rascunho.montado}
        onClick={editor.voltarAoPadrao}
      >
        Voltar ao padrão
      </Botao>
      <span role="status" className="ml-auto text-sm text-amber-800">
        {sujo && 'Alterações não salvas.'}
      </span>
      {sujo && (
        <Botao variante="secundario" disabled={salvando} onClick={editor.descartar}>
          Descartar
        </Botao>
      )}
      <Botao disabled={!sujo || salvando} onClick={aoSalvar}>
        {salvando ? 'Salvando…' : 'Salvar o painel'}
      </Botao>
    </div>
  )
}
