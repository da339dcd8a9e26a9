/*
 * Shows a suggested nature with its confidence and reason, and offers to accept it when the parent
 * passes a handler. It holds no state: whether acceptance is allowed or under way comes in through
 * the props.
 */
import { Botao } from '@/data/ui/pagina/Botao'
import type { SugestaoDeNatureza } from './sugerirNatureza'

interface Props {
  /**
   * Null and undefined look the same here: both show the text asking for a manual choice.
   */
  sugestao: SugestaoDeNatureza | null | undefined
  /**
   * Without this handler the box is for reading and has no button.
   */
  aoAceitar?: (sugestao: SugestaoDeNatureza) => void
  podeAceitar?: boolean
  /**
   * Disables the button as well as changing its label, which prevents a second click while the
   * first is pending.
   */
  aceitando?: boolean
  /**
   * Hides the written reason, which stays available as the tooltip.
   */
  compacta?: boolean
}

export function CaixaDaSugestao({
  sugestao,
  aoAceitar,
  podeAceitar = true,
  aceitando = false,
  compacta = false,
}: Props) {
  if (!sugestao) return <p className="text-xs text-slate-600">Sem sugestão pelo nome — escolha a natureza.</p>
  const { natRubr, nome, confianca, porque } = sugestao
  return (
    <div
      title={`Porque ${porque}`}
      className="flex flex-wrap items-center gap-2 rounded-md bg-slate-50 px-3 py-2 text-xs"
    >
      <div className="min-w-40 flex-1">
        <p className="font-medium text-slate-900">
          Sugestão: {natRubr} — {nome}
        </p>
        <p className={confianca === 'alta' ? 'text-emerald-700' : 'text-amber-800'}>
          confiança {confianca === 'alta' ? 'alta' : 'média'}
        </p>
        {!compacta && <p className="text-slate-600">Porque {porque}</p>}
      </div>
      {aoAceitar && (
        <Botao variante="secundario" disabled={!podeAceitar || aceitando} onClick={() => aoAceitar(sugestao)}>
          {aceitando ? 'Aceitando…' : 'Aceitar'}
        </Botao>
      )}
    </div>
  )
}
