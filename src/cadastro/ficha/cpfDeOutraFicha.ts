import type { MudancaDeDocumento, Procura } from '@nuvem/comum/acesso'
import { chavesAReservar, formasEscritas } from '@/data/chaves/catalogo'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

/**
 * O portal manda os códigos de uma pessoa ao e-mail da ficha que tem o CPF dela: outra ficha com o mesmo número, feita por quem nem a
 * vê, ficava com eles. A de quem saiu não impede que a pessoa volte com uma nova.
 */
export function temCpfDeOutraAtiva({ id, antes, depois }: MudancaDeDocumento, procurar?: Procura): boolean {
  const voltou = !!antes && !!depois && !estaAtivaEm(antes) && estaAtivaEm(depois)
  const { reservar } = chavesAReservar('funcionarios', voltou ? null : antes, depois)
  const comOCpf = reservar.flatMap(
    chave => procurar?.<Funcionario>('funcionarios', [['cpf', 'in', formasEscritas(chave)]]) ?? [],
  )
  return comOCpf.some(outra => outra.id !== id && estaAtivaEm(outra))
}
