/*
 * Draws the floating toolbar for the selected fichas, which has two faces. While an action runs it
 * shows the progress and a stop button; otherwise it shows how many are selected and the actions
 * on them. It keeps no state: the counts and progress come in as props, and each click goes back
 * out through a callback.
 */
import { Trash2, UserMinus, X } from 'lucide-react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { AcaoEmMassa } from './acoesEmMassa'

interface PropsDaBarra {
  selecionadas: number
  /** As que os filtros de agora escondem: continuam escolhidas. */
  escondidas: number
  /** "3/12", enquanto uma ação anda. */
  progresso: string
  /**
   * Receives just the name of the action; which fichas it applies to is for the parent to know.
   */
  aoAgir: (acao: AcaoEmMassa) => void
  aoParar: () => void
  aoLimpar: () => void
}

/**
 * The progress text is also the switch: an empty string brings back the action buttons, so while
 * work is under way a second action cannot be started from here.
 */
export const BarraDaSelecao = ({ selecionadas, escondidas, progresso, aoAgir, aoParar, aoLimpar }: PropsDaBarra) => (
  <div
    role="toolbar"
    aria-label="Ações nas fichas selecionadas"
    className="sticky bottom-3 z-20 mx-auto flex w-fit max-w-full flex-wrap items-center gap-x-4 gap-y-2 rounded-xl border border-slate-300 bg-white py-2 pr-2 pl-4 text-sm shadow-xl"
  >
    {progresso ? (
      <>
        <span role="status" className="tabular-nums">
          Trabalhando: {progresso}
        </span>
        <Botao variante="secundario" onClick={aoParar}>
          Parar
        </Botao>
      </>
    ) : (
      <>
        <span role="status" className="font-medium text-slate-900 tabular-nums">
          {quantidadeComNome(selecionadas, 'selecionado', 'selecionados')}
          {escondidas > 0 && <span className="font-normal text-slate-600"> ({escondidas} fora do filtro)</span>}
        </span>
        <div className="flex items-center gap-2">
          <Botao variante="secundario" icone={<UserMinus aria-hidden size={16} />} onClick={() => aoAgir('desligar')}>
            Desligar
          </Botao>
          <Botao variante="secundario" icone={<Trash2 aria-hidden size={16} />} onClick={() => aoAgir('excluir')}>
            Excluir
          </Botao>
          <BotaoIcone title="Limpar a seleção" onClick={aoLimpar}>
            <X aria-hidden size={18} />
          </BotaoIcone>
        </div>
      </>
    )}
  </div>
)
