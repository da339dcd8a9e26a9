/*
 * Runs the unique-key reservations against a test server with two signed-in pages, each with its
 * own copy of the modules, so that writes can really compete. Records go in through addItem,
 * setItem, updateItem and deleteItem, and the tests then read back both the records and the
 * reservation documents. Direct writes with gravarDocumento set up states the normal path would
 * not leave, such as a record without a reservation or a reservation without a record. The server
 * and both pages are shared by all tests; only the funcionarios data is cleared between them.
 */
import { consulta, gravarDocumento, lerConsulta, lerDocumento } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ligarAmbiente } from '@/sessao/ambiente'
import { lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { addItem, deleteItem, setItem, updateItem } from '../gravacao/itens'
import { colecaoDoAmbiente, docDoAmbiente } from '../leituras/referencias'
import { colecaoDasReservas, idDaReserva } from './catalogo'

const CPF = '529.982.247-25'
const NUMEROS = '52998224725'
const OUTRO = '111.444.777-35'

/** Uma página inteira só sua, com os próprios módulos: duas delas são dois navegadores. */
async function abrirOutraPagina() {
  // Emptying the module cache makes the imports below build new instances, so session and actor
  // are not shared with the first page. They have to stay dynamic and come after this call.
  vi.resetModules()
  const { entrarComo } = await import('@nuvem/cliente/paraTestes')
  const ambiente = await import('@/sessao/ambiente')
  const itens = await import('../gravacao/itens')
  const { ligarAtor } = await import('@/sessao/atual')
  const pagina = await entrarComo(servidor, 'RH')
  ambiente.ligarAmbiente(AMBIENTE_DE_TESTE)
  return { ...itens, ligarAtor, fechar: () => pagina.fechar() }
}

let servidor: ServidorDeTeste
let outra: Awaited<ReturnType<typeof abrirOutraPagina>>
let fechar: () => Promise<void>

beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  // Must run before abrirOutraPagina resets the modules, so that this sign-in reaches the same
  // instances the static imports use.
  const { entrarComo } = await import('@nuvem/cliente/paraTestes')
  const pagina = await entrarComo(servidor)
  fechar = () => pagina.fechar()
  ligarAmbiente(AMBIENTE_DE_TESTE)
  outra = await abrirOutraPagina()
})
// Clears records and reservations together, straight in the server's database; a reservation left
// behind would point to a record that is gone. Other collections are not touched, so a test that
// uses one removes its own data.
beforeEach(async () => {
  const lote = servidor.banco.lote()
  for (const colecao of ['funcionarios', colecaoDasReservas('funcionarios')]) {
    const raiz = `orgs/${AMBIENTE_DE_TESTE}/${colecao}`
    for (const { id } of await servidor.banco.buscar(raiz)) lote.apagar(`${raiz}/${id}`)
  }
  await servidor.banco.escrever(lote)
})
afterAll(async () => {
  await Promise.all([fechar(), outra.fechar()])
  await servidor.fechar()
})

const reserva = async (numeros: string, colecao = 'funcionarios') =>
  (
    await lerDocumento(docDoAmbiente(colecaoDasReservas(colecao), idDaReserva(AMBIENTE_DE_TESTE, 'documento', numeros)))
  ).data()
const nomes = async () =>
  (await lerConsulta(consulta(colecaoDoAmbiente('funcionarios')))).docs.map(doc => doc.data().nome)
/**
 * Turns the outcome into a value: null when the write went through, the message for a duplicate
 * key, the error itself otherwise. It compares the name because the second page has its own
 * ChaveDuplicada class, which instanceof would not match.
 */
const recusa = (gravacao: Promise<unknown>) =>
  gravacao.then(
    () => null,
    erro => (erro.name === 'ChaveDuplicada' ? erro.message : erro),
  )
const aoMesmoTempo = (ana: object, bia: object) =>
  Promise.all([recusa(addItem('funcionarios', ana)), recusa(outra.addItem('funcionarios', bia))])

test('dois que cadastram o mesmo CPF ao mesmo tempo: um entra, o outro lê de quem é', async () => {
  // Nothing is cleared between rounds, so each takes a new CPF and puts its number in the names:
  // round 2 must leave just "Ana 2" or "Bia 2".
  for (let vez = 0; vez < 5; vez++) {
    const cpf = ['390.533.447-05', '168.995.350-09', '746.824.890-70', '869.051.330-22', '012.345.678-90'][vez]!
    const respostas = await aoMesmoTempo({ nome: `Ana ${vez}`, cpf }, { nome: `Bia ${vez}`, cpf })
    expect(respostas.filter(r => r === null)).toHaveLength(1)
    const ganhou = respostas[0] === null ? 'Ana' : 'Bia'
    expect(respostas).toContain(`Já existe um cadastro com este CPF: ${ganhou} ${vez}.`)
    expect((await nomes()).filter(nome => String(nome).endsWith(String(vez)))).toEqual([`${ganhou} ${vez}`])
  }
})

test('a chave acompanha o registro: muda com ele, some com ele, e o antigo sem reserva também conta', async () => {
  const id = await addItem('funcionarios', { nome: 'Ana', cpf: CPF })
  // Dropping only the punctuation gives the same key, 52998224725, so the reservation made by
  // addItem stays in place.
  await updateItem('funcionarios', id, { cpf: NUMEROS, cargo: 'Vigilante' })
  expect(await reserva(NUMEROS)).toMatchObject({ ref: id })

  await setItem('funcionarios', id, { cpf: OUTRO })
  expect([await reserva(NUMEROS), await reserva('11144477735')]).toEqual([
    undefined,
    expect.objectContaining({ ref: id }),
  ])

  // Written without addItem, so it has no reservation: only the search of the records, which tries
  // the masked and the plain form, can find it.
  await gravarDocumento(docDoAmbiente('funcionarios', 'antiga'), { nome: 'Ficha antiga', cpf: CPF })
  expect(await recusa(addItem('funcionarios', { nome: 'Nova', cpf: NUMEROS }))).toBe(
    'Já existe um cadastro com este CPF: Ficha antiga.',
  )

  // Ana still holds this number in funcionarios, but each collection has its own reservations, so
  // the supplier is accepted.
  const fornecedor = await addItem('fornecedores', { nome: 'Ana', cnpj: OUTRO })
  expect(await reserva('11144477735', 'fornecedores')).toMatchObject({ ref: fornecedor })
  await deleteItem('fornecedores', fornecedor)
  expect(await reserva('11144477735', 'fornecedores')).toBeUndefined()
})

test('uma reserva órfã não prende a chave, e dois que a disputam não a levam os dois', async () => {
  const id = idDaReserva(AMBIENTE_DE_TESTE, 'documento', NUMEROS)
  // The ref names a record that does not exist, so the reservation counts as orphaned and may be
  // released. Both pages can see that at once; creating the new reservation in the same batch as
  // the record lets just one through.
  await gravarDocumento(docDoAmbiente(colecaoDasReservas('funcionarios'), id), { ref: 'quem-ja-saiu' })
  const respostas = await aoMesmoTempo({ nome: 'Ana', cpf: CPF }, { nome: 'Bia', cpf: CPF })
  expect(respostas.filter(r => r === null)).toHaveLength(1)
  expect(await nomes()).toHaveLength(1)
})

test('o servidor não deixa trocar o dono de uma reserva', async () => {
  const id = await addItem('funcionarios', { nome: 'Ana', cpf: CPF })
  const dela = docDoAmbiente(colecaoDasReservas('funcionarios'), idDaReserva(AMBIENTE_DE_TESTE, 'documento', NUMEROS))
  // This write skips the page's own checks, so the refusal comes from the server.
  await expect(gravarDocumento(dela, { ref: 'outra-pessoa' })).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await reserva(NUMEROS)).toMatchObject({ ref: id })
})

test('quem só vê uma empresa não toma o CPF de uma pessoa de outra', async () => {
  const id = await addItem('funcionarios', { nome: 'Ana', cpf: CPF, empresaId: 'e2' })
  const permissoes = { empresasPermitidas: ['e1'] }
  const uid = servidor.uids.RH
  // The restriction goes in twice: into the profile stored on the server, and into the actor from
  // which the second page builds its queries. Neither is undone, so a test added after this one
  // would inherit them.
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${uid}`, { permissoes })
  const conta = lerConta({ uid, email: null, anonima: false, marcas: {}, daEquipe: false })
  const perfil = { uid, nome: 'RH', role: 'RH' as const, ativo: true, permissoes }
  outra.ligarAtor(montarAtor({ conta, orgId: AMBIENTE_DE_TESTE, perfil, grupos: [] }))
  // Ana belongs to e2, so this page cannot read her record. The key must count as taken, not as
  // orphaned, and the message must not give her name.
  expect(await recusa(outra.addItem('funcionarios', { nome: 'Bia', cpf: CPF, empresaId: 'e1' }))).toBe(
    'Já existe um cadastro com este CPF: um registro que o seu acesso não mostra.',
  )
  expect(await reserva(NUMEROS)).toMatchObject({ ref: id })
  // A CPF nobody holds still goes through, so the restriction alone does not block registering.
  expect(await recusa(outra.addItem('funcionarios', { nome: 'Caio', cpf: OUTRO, empresaId: 'e1' }))).toBeNull()
})
