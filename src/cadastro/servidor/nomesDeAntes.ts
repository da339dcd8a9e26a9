import { MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { agruparPor } from '@/data/empresa/agruparPor'
import { fatiar } from '@/data/empresa/fatiar'

type Leitor = Pick<Banco, 'buscar'>

/** A ficha em que está hoje quem tinha cada uma destas, se ela se juntou a outra. */
async function fichasQueFicaram(banco: Leitor, ambiente: string, ids: readonly string[]) {
  const lidas = await Promise.all(
    fatiar(ids, MAXIMO_DE_VALORES).map(fatia =>
      banco.buscar(`orgs/${ambiente}/funcionarios`, { filtros: [['juntouFichas', 'array-contains-any', fatia]] }),
    ),
  )
  return new Map(lidas.flat().flatMap(({ id, juntouFichas = [] }) => juntouFichas.map(saiu => [saiu, id] as const)))
}

/**
 * Todos os nomes que cada pessoa já teve, pela ficha dela: um banco leva meses a escrever o de hoje, e quem corrige um erro de
 * digitação não pode perder o que ele conhece. Só quem mudou de nome está aqui.
 *
 * É para reconhecer alguém, e nunca para mostrar ou guardar: há quem mude de nome com o gênero, e nenhum colega tem de o saber.
 */
export async function nomesDeAntes(banco: Leitor, ambiente: string): Promise<ReadonlyMap<string, readonly string[]>> {
  const mudancas = await banco.buscar(`orgs/${ambiente}/funcionarios_historico`, {
    filtros: [['nomeAnterior', '>', '']],
  })
  const ficou = await fichasQueFicaram(banco, ambiente, [...new Set(mudancas.map(({ fichaId }) => fichaId))])
  const porPessoa = agruparPor(mudancas, ({ fichaId }) => ficou.get(fichaId) ?? fichaId)
  return new Map(
    [...porPessoa].map(([id, delas]) => [id, [...new Set(delas.flatMap(({ nomeAnterior }) => nomeAnterior ?? []))]]),
  )
}
