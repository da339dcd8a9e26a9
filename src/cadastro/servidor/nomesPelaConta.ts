/*
 * Works out which records would lose a person's name when they know that person only by account,
 * and returns each one before and after without writing anything. The rules come from the access
 * table: each says which field identifies the person and which places hold the name. The rules run
 * in turn and share two maps, one that avoids repeating a lookup and one that gathers all the
 * changes to a record under its path.
 */
import type { NomePelaConta } from '@nuvem/comum/acesso'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { MAXIMO_DE_VALORES, valorNoCampo } from '@nuvem/comum/consulta'
import type { Dados } from '@nuvem/comum/valores'
import type { Banco, Registro } from '@nuvem/servidor/banco'
import { tabelaDeAcesso } from '@/acesso'
import { trocarId } from './rastro'

export interface RegistroSemONome {
  caminho: string
  antes: Dados
  depois: Dados
}

/** Os registros que só conhecem a pessoa pela conta (`ids` tem as contas e as fichas dela), já sem o nome. */
export async function semONomePelaConta(
  banco: Banco,
  orgId: string,
  ids: readonly string[],
): Promise<RegistroSemONome[]> {
  // An 'in' filter takes a limited number of values, so the list goes in slices: if the maximum
  // were 30, 70 ids would make queries of 30, 30 and 10. An empty list makes none.
  async function comUmDestes(colecao: string, campo: string, valores: readonly string[]): Promise<Registro<Dados>[]> {
    const achados: Registro<Dados>[] = []
    for (let i = 0; i < valores.length; i += MAXIMO_DE_VALORES)
      achados.push(
        ...(await banco.buscar<Dados>(caminhoDaColecao(orgId, colecao), {
          filtros: [[campo, 'in', valores.slice(i, i + MAXIMO_DE_VALORES)]],
        })),
      )
    return achados
  }

  const registrosDela = new Map<string, Promise<string[]>>()
  function idsDosRegistrosDela(colecao: string, campo: string): Promise<string[]> {
    const chave = `${colecao}.${campo}`
    // What is kept is the promise, by collection and field, so rules that go through the same
    // records read them once. The ids don't change during the call and need not be in the key.
    const lidos =
      registrosDela.get(chave) ?? comUmDestes(colecao, campo, ids).then(achados => achados.map(({ id }) => id))
    registrosDela.set(chave, lidos)
    return lidos
  }

  const mudados = new Map<string, RegistroSemONome>()
  async function tirar(colecao: string, { campo, saem, de }: NomePelaConta): Promise<void> {
    // With `de`, the record doesn't name the person directly: first come the ids of her records in
    // the other collection, then the records here that point to them.
    const achados = de
      ? await comUmDestes(colecao, de.por, await idsDosRegistrosDela(de.colecao, campo))
      : await comUmDestes(colecao, campo, ids)
    for (const { id, ...antes } of achados) {
      const caminho = `${caminhoDaColecao(orgId, colecao)}/${id}`
      // A second rule on the same record continues from what the first left, while the names are
      // still looked up in `antes`, where they are not yet blank.
      const mudado = mudados.get(caminho) ?? { caminho, antes, depois: antes }
      // O mesmo nome noutro lugar do registro (quem explicou, quem resolveu) é a mesma pessoa.
      for (const nome of saem.map(lugar => valorNoCampo({ id, dados: antes }, lugar)))
        if (nome && typeof nome === 'string') mudado.depois = trocarId(mudado.depois, nome, '') as Dados
      // `trocarId` gives back the same object when it finds nothing to change, so comparing
      // references is enough to leave untouched records out.
      if (mudado.depois !== antes) mudados.set(caminho, mudado)
    }
  }

  for (const [colecao, { esvaziaPelaConta = [] }] of Object.entries(tabelaDeAcesso))
    for (const nome of esvaziaPelaConta) await tirar(colecao, nome)
  return [...mudados.values()]
}
