/*
 * Lists the order's check items with a count of those done, and passes each tick on to `marcar`,
 * which does the saving.
 */
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { ConferenciaDaOrdem } from './useConferencia'

/**
 * With `mexe` false the items stay readable but locked; without items the whole card disappears.
 */
export function Conferencia({ itens, marcar, mexe }: ConferenciaDaOrdem & { mexe: boolean }) {
  if (!itens.length) return null
  return (
    <Cartao>
      <CartaoTitulo>
        Conferência ({itens.filter(({ feito }) => feito).length} de {itens.length})
      </CartaoTitulo>
      {itens.map(item => (
        <LinhaDeMarcar
          key={item.id}
          checked={item.feito}
          disabled={!mexe}
          aoMudar={feito => void marcar(item.id, feito)}
          detalhe={item.obrigatorio ? undefined : 'Opcional'}
        >
          {item.texto}
        </LinhaDeMarcar>
      ))}
    </Cartao>
  )
}
