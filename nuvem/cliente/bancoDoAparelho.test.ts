import 'fake-indexeddb/auto'
import type { DBSchema } from 'idb'
import { expect, onTestFinished, test, vi } from 'vitest'
import { BancoDoAparelho, bancosDoAparelho } from './bancoDoAparelho'

interface Esquema extends DBSchema {
  fila: { key: string; value: { id: string } }
}

const abrir = (nome: string) =>
  new BancoDoAparelho<Esquema>(nome, novo => void novo.createObjectStore('fila', { keyPath: 'id' }))
const ids = (banco: BancoDoAparelho<Esquema>) => banco.usar(db => db.getAllKeys('fila'))

test('a conexão que caiu não leva o que se guarda a seguir, e quem lê não dá por isso', async () => {
  const banco = abrir('caiu')
  await banco.guardar('fila', [{ id: 'antes' }])
  const derrubar = async () => (await banco.abrir()).close()
  await derrubar()
  await Promise.all(['a', 'b'].map(id => banco.guardar('fila', [{ id }])))
  await derrubar()
  expect(await ids(banco)).toEqual(['a', 'antes', 'b'])
  await banco.fechar()
})

test('a conexão que cai a meio de uma gravação repete-a inteira; o aparelho cheio diz-se logo', async () => {
  const banco = abrir('a meio')
  await banco.abrir()
  const { put } = IDBObjectStore.prototype
  const gravar = vi.spyOn(IDBObjectStore.prototype, 'put')
  onTestFinished(() => gravar.mockRestore())
  const falhar = (nome: string) => () => {
    throw new DOMException('An internal error was encountered in the Indexed Database server', nome)
  }
  gravar.mockImplementationOnce(put).mockImplementationOnce(falhar('UnknownError'))
  await banco.guardar('fila', [{ id: 'a' }, { id: 'b' }])
  expect(await ids(banco)).toEqual(['a', 'b'])
  gravar.mockClear().mockImplementationOnce(falhar('QuotaExceededError'))
  await expect(banco.guardar('fila', [{ id: 'c' }])).rejects.toMatchObject({ name: 'QuotaExceededError' })
  expect(gravar).toHaveBeenCalledOnce()
  await banco.fechar()
})

test('fechado depois do que já se pediu; o que chega mais tarde não traz de volta um banco apagado', async () => {
  const banco = abrir('apagado')
  const outraAba = abrir('apagado')
  await outraAba.abrir()
  const ultima = banco.guardar('fila', [{ id: 'a' }])
  await banco.fechar()
  await ultima
  expect(await ids(outraAba)).toEqual(['a'])
  await banco.apagar()
  await expect(banco.guardar('fila', [{ id: 'tarde' }])).rejects.toThrow('já se fechou')
  expect(await bancosDoAparelho()).not.toContain('apagado')
  await outraAba.fechar()
})
