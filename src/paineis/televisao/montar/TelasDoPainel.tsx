/*
 * Shows one button per screen of a panel, with its miniature and name, and another that asks for a
 * new screen until the limit is reached. Opening and creating are left to the parent.
 */
import { Plus } from 'lucide-react'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PainelTv, TelaDoPainelTv } from '../../quadro/tipos'
import { MAXIMO_DE_TELAS } from '../paineisTv'
import { MiniaturaDaParede } from './MiniaturaDaParede'

interface Props {
  painel: PainelTv
  /**
   * Compared by reference, so it must be the very object found in the panel's list; an equal copy
   * would leave no button marked as pressed.
   */
  aberta: TelaDoPainelTv
  aoAbrir: (telaId: string) => void
  aoCriar: () => void
}

export const TelasDoPainel = ({ painel, aberta, aoAbrir, aoCriar }: Props) => (
  <div className="flex flex-wrap gap-2">
    {painel.telas.map(uma => (
      <button
        key={uma.id}
        type="button"
        aria-pressed={uma === aberta}
        onClick={() => aoAbrir(uma.id)}
        className="flex items-center gap-2 rounded-md border border-slate-200 bg-white p-1 pr-3 text-sm aria-pressed:border-marca-600 aria-pressed:bg-marca-50"
      >
        <MiniaturaDaParede layout={uma.layout} />
        {uma.nome}
      </button>
    ))}
    <Botao
      variante="fantasma"
      icone={<Plus size={16} />}
      disabled={painel.telas.length >= MAXIMO_DE_TELAS}
      onClick={aoCriar}
    >
      Nova tela
    </Botao>
  </div>
)
