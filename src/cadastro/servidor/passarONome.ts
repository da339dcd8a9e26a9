import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'

/** O nome de agora, nos registros que mostram a pessoa por uma cópia dele. */
export const passarONome = (
  banco: Banco,
  colecao: string,
  dados: Readonly<Record<string, string>>,
  ...filtros: Filtro[]
): Promise<void> =>
  banco.transacao(async t => {
    for (const { id } of await t.buscar(colecao, { filtros })) t.atualizar(`${colecao}/${id}`, dados)
  })
