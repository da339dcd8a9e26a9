import type { Dados } from '@nuvem/comum/valores'
import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '../tipos'
import { soOQueMuda } from './fichas'
import { comOutraFicha } from './planejarJuncao'
import { trocarId } from './rastro'

/** O registro que chegou com a ficha que saiu numa junção passa a ser de quem ficou. Repetido, não muda nada. */
export const passarAFichaQueFicou = (
  banco: Banco,
  ambiente: string,
  colecao: string,
  id: string,
  saiu: string,
): Promise<void> =>
  banco.transacao(async t => {
    const [fica] = await t.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, {
      filtros: [['juntouFichas', 'array-contains', saiu]],
      limite: 1,
    })
    const registro = fica && (await t.ler<Dados>(`orgs/${ambiente}/${colecao}/${id}`))
    if (!registro) return
    const { id: _, ...antes } = registro
    if (trocarId(antes, saiu, fica!.id) === antes) return
    t.atualizar(`orgs/${ambiente}/${colecao}/${id}`, soOQueMuda(antes, comOutraFicha(colecao, antes, saiu, fica!.id)))
  })
