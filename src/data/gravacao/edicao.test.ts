/*
 * Exercises gravarEdicao as a three-way merge between what the form opened with, what it saves now
 * and what the server holds by then. Each test seeds a document straight on the test server, plays
 * the colleague's write there or through a second edit, then saves and compares what is stored.
 * The session is shared by the whole file, so each test works on a fresh id.
 */
import { lerDocumento } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { novoId } from '@nuvem/comum/caminhos'
import type { Dados } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { docDoAmbiente } from '../leituras/referencias'
import { gravarEdicao } from './edicao'

const { servidor } = await entrarNoAmbienteDeTeste()

const caminho = (id: string) => `orgs/${AMBIENTE_DE_TESTE}/grupos/${id}`
async function guardar(dados: Dados): Promise<string> {
  const id = novoId()
  await servidor.banco.gravar(caminho(id), dados)
  return id
}
/**
 * Drops atualizadoEm, whose value changes with the time of writing, so that the tests can compare
 * whole documents with toEqual.
 */
async function guardado(id: string) {
  const { atualizadoEm: _, ...dados } = (await lerDocumento(docDoAmbiente('grupos', id))).data<Dados>()!
  return dados
}

/**
 * What the form saw on opening. It mixes the shapes that merge differently: a key with a dot in
 * its name, which a dotted path would misread, a list with ids (linhas) and one without (faixas).
 */
const ABERTO: Dados = {
  nome: 'Alfa',
  valor: 500,
  nota: 'sai',
  endereco: { rua: 'A', numero: 1, 'sem.ponto': true },
  fiscal: { iss: 5, iss_de: { base: 1 } },
  linhas: [
    { id: 'a', nome: 'um', dias: [1] },
    { id: 'b', nome: 'dois' },
  ],
  faixas: [{ ate: 10 }],
}

test('cada um muda uma parte do mesmo registro, e as duas ficam', async () => {
  const id = await guardar(ABERTO)
  const colega = {
    valor: 900,
    'fiscal.iss': 2,
    linhas: [{ id: 'a', nome: 'um', dias: [1, 2] }, { id: 'c' }],
    faixas: [],
  }
  await servidor.banco.atualizar(caminho(id), colega)
  // Neither side wins whole. Item a takes the name UM from here and the days [1, 2] from the
  // colleague; item b, untouched here, stays removed, and c stays added. A field set to undefined,
  // or left out like numero, is erased.
  await gravarEdicao<string>('grupos', id, ABERTO, {
    ...ABERTO,
    nome: 'Beta',
    nota: undefined,
    endereco: { rua: 'B', 'sem.ponto': true },
    fiscal: { iss: 5, iss_de: { base: 3 } },
    linhas: [
      { id: 'a', nome: 'UM', dias: [1] },
      { id: 'b', nome: 'dois' },
    ],
  })
  expect(await guardado(id)).toEqual({
    nome: 'Beta',
    valor: 900,
    endereco: { rua: 'B', 'sem.ponto': true },
    fiscal: { iss: 2, iss_de: { base: 3 } },
    linhas: [{ id: 'a', nome: 'UM', dias: [1, 2] }, { id: 'c' }],
    faixas: [],
  })
})

test.each([
  ['uma lista sem `id`', { faixas: [{ ate: 20 }] }, { faixas: [{ ate: 30 }] }, 'Faixas'],
  [
    'a lista de dentro de um item',
    { linhas: [{ id: 'a', dias: [2] }] },
    { linhas: [{ id: 'a', dias: [3] }] },
    'Linhas',
  ],
])('os dois mudam %s: o segundo é avisado, e nada se perde', async (_, dele, meu, campo) => {
  const id = await guardar(ABERTO)
  await servidor.banco.atualizar(caminho(id), dele)
  // Taken after the colleague's write and before the refused one, so the last comparison also
  // proves that nome, which conflicts with nobody, was held back.
  const antes = await guardado(id)
  await expect(gravarEdicao<string>('grupos', id, ABERTO, { ...ABERTO, nome: 'Beta', ...meu })).rejects.toThrow(
    `Outra pessoa mudou "${campo}" enquanto você editava, e nada foi gravado.`,
  )
  expect(await guardado(id)).toEqual(antes)
})

test('o que o formulário completa, ou põe em ordem, não passa por mudança de ninguém', async () => {
  const id = await guardar({ nome: 'Alfa', faixas: [{ ate: 20 }, { ate: 10 }] })
  // Plays a form that fills in a missing emails list, sorts faixas and adds papel, so what it
  // reads never matches the stored document literally.
  const ler = ({ faixas, emails }: Dados) => ({
    emails: (emails ?? []) as string[],
    faixas: (faixas as { ate: number }[]).toSorted((a, b) => a.ate - b.ate).map(({ ate }) => ({ ate, papel: '' })),
  })
  const antes = ler(await guardado(id))
  // Nothing differs between the two states, so only sempre is written, and faixas keeps its stored
  // order, without papel.
  await gravarEdicao<string>('grupos', id, antes, antes, { ler, sempre: { nome: 'Beta' } })
  expect(await guardado(id)).toEqual({ nome: 'Beta', faixas: [{ ate: 20 }, { ate: 10 }] })
  // Sorted, the list is 10 then 20, so slice(1) drops 10. Now that the list really changed, it is
  // stored in the form's own shape.
  await gravarEdicao<string>('grupos', id, antes, { emails: ['a@b.c'], faixas: antes.faixas.slice(1) }, { ler })
  expect(await guardado(id)).toEqual({ nome: 'Beta', emails: ['a@b.c'], faixas: [{ ate: 20, papel: '' }] })
})

test('no mesmo instante, a lista de cada um se refaz sobre a do outro', async () => {
  const id = await guardar({ linhas: [] })
  const nomes = ['a', 'b', 'c', 'd']
  // All four start from the same empty list, so plain overwriting would keep just one item.
  // Arrival order is not fixed, hence the sort before comparing.
  await Promise.all(nomes.map(nome => gravarEdicao<string>('grupos', id, { linhas: [] }, { linhas: [{ id: nome }] })))
  const { linhas } = (await guardado(id)) as { linhas: { id: string }[] }
  expect(linhas.map(linha => linha.id).sort()).toEqual(nomes)
})

test('quem já foi excluído não volta pela metade; um documento de configuração nasce', async () => {
  await expect(gravarEdicao<string>('grupos', novoId(), { nome: '' }, { nome: 'Beta' })).rejects.toMatchObject({
    code: 'not-found',
  })
  const id = novoId()
  // With criar set to true and no document stored, the whole current state is written, not only
  // the difference.
  await gravarEdicao<string>('grupos', id, { nome: '' }, { nome: 'Beta' }, { criar: true })
  expect(await guardado(id)).toEqual({ nome: 'Beta' })
})

test('a data de que a mudança vale vai com ela, também no segundo "Salvar", e sem mudança nada se grava', async () => {
  const id = novoId()
  const posto = `orgs/${AMBIENTE_DE_TESTE}/postos/${id}`
  const antigo = { nome: 'Banco', clienteId: 'a', uf: 'RJ' }
  await servidor.banco.gravar(posto, antigo)
  const valeDesde = '2026-03-10'
  const comOutroCliente = { ...antigo, clienteId: 'b', valeDesde }
  await gravarEdicao('postos', id, antigo, comOutroCliente)
  // Here valeDesde is the same before and after, so only uf differs, yet its old value RJ must
  // still be closed on 2026-03-09, the day before the change takes effect.
  await gravarEdicao('postos', id, comOutroCliente, { ...comOutroCliente, uf: 'SP' })
  const depois = await servidor.banco.ler(posto)
  // A date with no changed field is not a change. The document is compared as the server holds it,
  // atualizadoEm included, so even a bare touch would show.
  await gravarEdicao('postos', id, antigo, { ...antigo, valeDesde })
  expect(await servidor.banco.ler(posto)).toEqual(depois)
  expect(depois).toMatchObject({
    clienteId: 'b',
    uf: 'SP',
    anteriores: [
      { campo: 'clienteId', ate: '2026-03-09', valor: 'a' },
      { campo: 'uf', ate: '2026-03-09', valor: 'RJ' },
    ],
  })
})

test('quem faz a mudança que um colega acaba de fazer, a valer de outro dia, fica a saber da data dele', async () => {
  const id = novoId()
  const antigo = { nome: 'Banco', clienteId: 'a' }
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/postos/${id}`, antigo)
  const mudar = (valeDesde: string) => gravarEdicao('postos', id, antigo, { ...antigo, clienteId: 'b', valeDesde })
  await mudar('2026-03-10')
  // Repeating the colleague's change with the same date passes quietly; only a different date,
  // SEMPRE included, is refused.
  await mudar('2026-03-10')
  for (const outra of ['2026-02-01', SEMPRE]) await expect(mudar(outra)).rejects.toThrow('a valer de 10/03/2026')
})

test('a correção de quem não viu a mudança de um colega é do que se via, e a dele fica', async () => {
  const id = novoId()
  const posto = `orgs/${AMBIENTE_DE_TESTE}/postos/${id}`
  const aoAbrir = { nome: 'Banco', clienteId: 'a' }
  await servidor.banco.gravar(posto, aoAbrir)
  await gravarEdicao('postos', id, aoAbrir, { ...aoAbrir, clienteId: 'b', valeDesde: '2026-03-10' })
  // Without vistos, gravarEdicao falls back to the state at opening, where clienteId was a. The
  // correction therefore lands on that past value in anteriores, a becoming c, while the current b
  // stays.
  const corrigir = (vistos?: object) =>
    gravarEdicao('postos', id, aoAbrir, { ...aoAbrir, clienteId: 'c', valeDesde: SEMPRE }, { vistos })
  await corrigir()
  const corrigido = { clienteId: 'b', anteriores: [{ campo: 'clienteId', ate: '2026-03-09', valor: 'c' }] }
  expect(await servidor.banco.ler(posto)).toMatchObject(corrigido)
  // A tela que já mostrava a do colega corrige essa mesma.
  await corrigir({ clienteId: 'b' })
  expect(await servidor.banco.ler(posto)).toMatchObject({ clienteId: 'c' })
})
