import { type Dia, somarDias } from '@/data/calendario/dias'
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

/** Se um pagamento deste dia podia ser o que se devia. */
export function podiaPagarSe({ oQue, em }: Pick<Devido, 'oQue' | 'em'>, data: Dia): boolean {
  const { de, ate } = quandoSeDevia(oQue, { de: data, ate: data })
  return em >= de && em <= ate
}

/** Quem mudou de conta leva muitas vezes semanas a dizer a nova. */
export const DIAS_ATE_PAGAR_DE_NOVO = 30

/** Também o que o banco não conseguiu pagar, e só se paga quando a pessoa diz outra conta. */
export const podiaPagarSeTarde = (devido: Pick<Devido, 'oQue' | 'em'>, data: Dia): boolean =>
  podiaPagarSe(devido, data) || (devido.em <= data && devido.em >= somarDias(data, -DIAS_ATE_PAGAR_DE_NOVO))

/** Prepara uma vez o que se devia, e devolve quem diz o que um pagamento foi, pela ordem dos dias: quase sempre, uma coisa só. */
export function devidoNoDia<D extends Devido>(devidos: readonly D[]) {
  const porValor = agruparPor(
    devidos.toSorted((a, b) => a.em.localeCompare(b.em)),
    chave,
  )
  return (pagamento: Pagamento): readonly D[] => {
    return (porValor.get(chave(pagamento)) ?? []).filter(um => podiaPagarSe(um, pagamento.data))
  }
}
