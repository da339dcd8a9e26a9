/*
 * Checks which direct writes and reads the server accepts from each profile, going through the
 * same client functions the screens can call. One test server is shared by the tests: banco
 * prepares data there without passing through the permissions, and entrarNoTeste changes who is
 * signed in. The first test counts on the Operacional sign-in made here; the others sign in for
 * themselves.
 */
import { onde } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { addItem, deleteItem, setItem, updateItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const NEGADO = { code: expect.stringContaining('permission-denied') }

test('o cadastro de itens é de quem recebe material; código e código de barras são de um item só', async () => {
  const id = await addItem('almox_itens', { nome: 'Bota', codigo: 'B-1', codigoBarras: '789', grade: ['40', '41'] })
  await expect(addItem('almox_itens', { nome: 'Luva', codigo: 'b-1' })).rejects.toThrow('Este código já é')
  await expect(addItem('almox_itens', { nome: 'Luva', codigoBarras: '789' })).rejects.toThrow('código de barras já é')
  // The same code in lower case clashed with this item when another one asked for it, but the item
  // does not clash with itself.
  await updateItem('almox_itens', id, { nome: 'Bota preta', codigo: 'b-1' })
  await expect(updateItem('almox_itens', id, { natureza: 'x'.repeat(300_000) })).rejects.toThrow('Escolha a natureza.')
  await expect(updateItem('almox_itens', id, { categoria: 'calçado' })).rejects.toThrow('Escolha a categoria.')
  await updateItem('almox_itens', id, { natureza: 'pessoal', categoria: '' })

  // Size 40 now has 2 in stock, so a grade of 41 alone is refused. The next grade keeps 40 and
  // drops 41, which has no balance, and passes.
  await banco.gravar(`${RAIZ}/almox_saldos/${id}`, { porLocal: { central: { 40: { saldo: 2, reservado: 0 } } } })
  await expect(updateItem('almox_itens', id, { grade: ['41'] })).rejects.toThrow('Tem saldo em 40')
  await updateItem('almox_itens', id, { grade: ['40', '42'] })

  await expect(updateItem('almox_itens', id, { saldoAberturaDocId: 'x' })).rejects.toMatchObject(NEGADO)
  await expect(deleteItem('almox_itens', id)).rejects.toMatchObject(NEGADO)
  await entrarNoTeste(servidor, 'Colaborador')
  await expect(updateItem('almox_itens', id, { nome: 'Minha' })).rejects.toMatchObject(NEGADO)
})

test('nem o Administrador muda um saldo, um documento ou uma requisição fora da ação do almoxarifado', async () => {
  await entrarNoTeste(servidor, 'Admin')
  for (const colecao of [
    'almox_saldos',
    'almox_documentos',
    'almox_movimentos',
    'almox_requisicoes',
    'almox_contagens',
  ])
    await expect(setItem(colecao, 'x', { quando: 'hoje' })).rejects.toMatchObject(NEGADO)
  await setItem('almox_locais', 'sul', { nome: 'Base Sul', tipo: 'almoxarifado', ativo: true })
  await expect(setItem('almox_locais', 'central', { nome: 'Outro' })).rejects.toMatchObject(NEGADO)
})

test('quem só pode consultar não muda os tamanhos de ninguém, nem apaga o anexo de um bem', async () => {
  await banco.gravar(`${RAIZ}/ativos/radio`, { patrimonio: 'R-1' })
  await banco.gravar(`${RAIZ}/patrimonio_anexos/nota`, { ativoId: 'radio' })
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  // The two specific permissions stay on in both rounds; just insert, edit and delete change, so
  // the difference in the result comes from them.
  const deixar = (pode: boolean) =>
    banco.atualizar(perfil, {
      permissoes: { acoes: { almoxEntregar: true, patrimonioMover: true, inserir: pode, editar: pode, excluir: pode } },
    })
  const mexer = async () => {
    await entrarNoTeste(servidor, 'Operacional')
    // allSettled lets both attempts finish, so a refusal of the first does not hide what happened
    // to the second.
    return Promise.allSettled([
      setItem('almox_pessoas', 'ana', { camisa: 'G' }),
      deleteItem('patrimonio_anexos', 'nota'),
    ])
  }
  await deixar(false)
  expect(await mexer()).toMatchObject([{ reason: NEGADO }, { reason: NEGADO }])
  await deixar(true)
  expect(await mexer()).toMatchObject([{ status: 'fulfilled' }, { status: 'fulfilled' }])
  // The server is shared, so the profile does not keep these permissions for the next test.
  await banco.atualizar(perfil, { permissoes: {} })
})

test('quem só cuida de alguns postos vê as entradas e o material deles, e não o dos outros', async () => {
  const documento = (id: string, destino: object | null) =>
    banco.gravar(`${RAIZ}/almox_documentos/${id}`, { quando: '2026-01-01', destino })
  await documento('entrada', null)
  await documento('do-posto', { tipo: 'posto', postoId: 'p1', clienteId: 'c1' })
  await documento('da-pessoa', { tipo: 'pessoa', funcionarioId: 'ana', postoId: 'p1', clienteId: 'c1' })
  await documento('alheio', { tipo: 'posto', postoId: 'p2', clienteId: 'c1' })
  const { RH } = servidor.uids
  await banco.atualizar(`${RAIZ}/usuarios/${RH}`, { permissoes: { postosPermitidos: ['p1'] } })
  await entrarNoTeste(servidor, 'RH')
  // Without a filter the whole read is refused; it is not cut down to what the person may see.
  await expect(lerUmaVez('almox_documentos')).rejects.toMatchObject(NEGADO)
  // The query has to name the allowed posts and also the empty values. The entry, whose
  // destination is null, comes through those; the delivery to a person comes through the postoId
  // in its destination; p2 stays out.
  const vistos = await lerUmaVez('almox_documentos', onde('destino.postoId', 'in', ['p1', null, '']))
  expect(vistos.map(({ id }) => id).sort()).toEqual(['da-pessoa', 'do-posto', 'entrada'])
})
