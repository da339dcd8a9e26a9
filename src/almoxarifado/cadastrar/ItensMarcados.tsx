/*
 * Shows the bar for acting on the marked items together: how many there are, and buttons that call
 * back to the parent, which holds the marks and does the work.
 */
import { Botao } from '@/data/ui/pagina/Botao'
import { quantosPorExtenso } from '../saldos/quantidades'

interface Props {
  quantos: number
  /**
   * Blocks just the two buttons that switch items on and off while a save runs; printing labels
   * and unmarking stay available.
   */
  gravando: boolean
  /** Nulo para quem não cadastra. */
  ligar: ((ativo: boolean) => void) | null
  /**
   * Like desmarcar, takes no list: the parent already knows which items are marked.
   */
  etiquetar: () => void
  desmarcar: () => void
}

/** O que se faz de uma vez aos itens marcados. */
export const ItensMarcados = ({ quantos, gravando, ligar, etiquetar, desmarcar }: Props) => (
  <div className="sticky top-2 z-3 flex flex-wrap items-center gap-2 rounded-lg border border-marca-200 bg-marca-50 px-3 py-2 text-sm">
    <span role="status" className="mr-auto font-medium text-marca-900">
      {quantosPorExtenso(quantos, 'item marcado', 'itens marcados')}
    </span>
    {ligar && (
      <>
        <Botao variante="secundario" disabled={gravando} onClick={() => ligar(false)}>
          Desativar
        </Botao>
        <Botao variante="secundario" disabled={gravando} onClick={() => ligar(true)}>
          Reativar
        </Botao>
      </>
    )}
    <Botao variante="secundario" onClick={etiquetar}>
      Imprimir etiquetas
    </Botao>
    <Botao variante="fantasma" onClick={desmarcar}>
      Desmarcar
    </Botao>
  </div>
)
