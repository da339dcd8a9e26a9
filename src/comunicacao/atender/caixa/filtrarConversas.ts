/*
 * Decides which inbox conversations are listed, combining the chosen view with the typed search.
 * Adding a view to VISTAS_DA_CAIXA widens VistaDaCaixa, and NA_VISTA then does not compile until
 * it has a rule for it.
 */
import { soDigitos } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import type { ItemDaCaixa } from '../../conversas/conversaNaCaixa'

export const VISTAS_DA_CAIXA = [
  { valor: 'abertas', rotulo: 'Abertas' },
  { valor: 'por-ler', rotulo: 'Por ler' },
  { valor: 'minhas', rotulo: 'Minhas' },
  { valor: 'todas', rotulo: 'Todas' },
] as const
export type VistaDaCaixa = (typeof VISTAS_DA_CAIXA)[number]['valor']

const NA_VISTA: Record<VistaDaCaixa, (conversa: ItemDaCaixa, uid: string) => boolean> = {
  abertas: ({ status }) => status === 'aberta',
  'por-ler': ({ naoLidas }) => naoLidas > 0,
  minhas: ({ atribuidoA }, uid) => atribuidoA?.uid === uid,
  todas: () => true,
}

/**
 * Phones are compared by digits alone, and from three digits on: "11 3" becomes "113" and is
 * sought in the number, while "11" is tried against the names only.
 */
const casa = ({ nome, nomePerfilWa, vinculoNome, telefoneDoDoc }: ItemDaCaixa, busca: string): boolean =>
  textoCasa(busca, nome, nomePerfilWa, vinculoNome) ||
  (soDigitos(busca).length > 2 && soDigitos(telefoneDoDoc).includes(soDigitos(busca)))

/** A conversa que está aberta não some da lista quando deixa de caber no filtro. */
export const filtrarConversas = (
  conversas: readonly ItemDaCaixa[],
  { vista, busca, uid, abertaId }: { vista: VistaDaCaixa; busca: string; uid: string; abertaId: string },
): ItemDaCaixa[] =>
  conversas.filter(
    conversa =>
      casa(conversa, busca) && (NA_VISTA[vista](conversa, uid) || (conversa.conversaId === abertaId && !busca)),
  )
