import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Devido, quandoSeDevia } from './lerDevidos'

interface Pagamento {
  data: Dia
  centavos: number
  /** Sem ele, só se reconhece o que foi de todos juntos. */
  funcionarioId?: string | null
}

const chave = ({ funcionarioId, centavos }: Pick<Pagamento, 'funcionarioId' | 'centavos'>) =>
  `${funcionarioId ?? ''}/${centavos}`

/** Prepara uma vez o que se devia, e devolve quem diz o que um pagamento foi, pela ordem dos dias: quase sempre, uma coisa só. */
export function devidoNoDia<D extends Devido>(devidos: readonly D[]) {
  const porValor = agruparPor(
    devidos.toSorted((a, b) => a.em.localeCompare(b.em)),
    chave,
  )
  return (pagamento: Pagamento): readonly D[] => {
    const iguais = porValor.get(chave(pagamento))
    if (!iguais) return []
    const noDia = { de: pagamento.data, ate: pagamento.data }
    return iguais.filter(({ oQue, em }) => {
      const { de, ate } = quandoSeDevia(oQue, noDia)
      return em >= de && em <= ate
    })
  }
}
