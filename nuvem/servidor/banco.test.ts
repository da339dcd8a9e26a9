/*
 * Checks that an id the database could not read back is refused both in a batch and in a
 * transaction, with nothing written.
 */
import { expect, onTestFinished, test } from 'vitest'
import { abrirSqlite } from './armazem/sqlite'
import { Banco } from './banco'

test.each(['__a', 'com espaço', '', '..', 'a/b', 'x'.repeat(401)].map(id => [id.slice(0, 12), id]))(
  'o id "%s", que nenhuma leitura acharia, recusa o commit inteiro',
  async (_, id) => {
    const armazem = await abrirSqlite({ arquivo: ':memory:', indices: {} })
    onTestFinished(() => armazem.fechar())
    const banco = new Banco(armazem)
    const recusa = { code: 'invalid-argument' }
    // The valid write comes first, so a final count of 0 shows that it was dropped along with the
    // bad one.
    const lote = banco.lote().gravar('notas/boa', {}).mesclar(`notas/${id}`, {})
    await expect(banco.escrever(lote)).rejects.toMatchObject(recusa)
    await expect(banco.transacao(async t => t.criar(`notas/${id}`, {}))).rejects.toMatchObject(recusa)
    expect(await banco.contar('notas')).toBe(0)
  },
)
