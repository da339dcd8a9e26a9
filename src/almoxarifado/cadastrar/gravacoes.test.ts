/*
 * Runs the registration flows from start to finish against a test server and reads back what
 * reached the database. The three tests share that one server and its data, so the second compares
 * counts before and after instead of expecting an empty collection. They cover bens registered in
 * a batch with one shared photo, a refusal that must leave nothing behind, and an item resumed
 * after a failed upload.
 */
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { lugarAlmoxarifado } from '../bens/vocabulario'
import type { AnexoDoBem, Ativo } from '../tipos'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { enviarArquivos } from './bem/anexos'
import { cadastrarBens } from './bem/cadastrarBens'
import { dadosDoItem, formularioDoItem } from './formularioDoItem'
import { type FotoDoItem, type ItemGuardado, salvarItem } from './salvarItem'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const PONTO_BRANCO = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8/5+hHgAHggJ/PchI7wAAAABJRU5ErkJggg=='
/**
 * atob gives one character per byte. File needs the codes, since a string would be encoded as
 * UTF-8 and its bytes would change.
 */
const png = (nome = 'foto.png') =>
  new File([Uint8Array.from(atob(PONTO_BRANCO), letra => letra.charCodeAt(0))], nome, { type: 'image/png' })

test('três rádios iguais entram com número, série e a entrada de cada um, e dividem a foto', async () => {
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
  // Two series for three bens: the missing one must not stop the third from being created.
  const { ids, numero, parou } = await cadastrarBens({
    dados: { categoria: 'Rádio HT', imei: '35', valorAquisicaoCentavos: 90_000 },
    quantidade: 3,
    series: ['A1', 'A2'],
    destino: { tipo: 'posto', id: 'p1', nome: 'Portaria' },
    clienteId: 'c1',
    autor: null,
    aoAndar: () => {},
  })
  expect(parou).toBeNull()
  const ativos = ids.map(id => ({ id, clienteId: 'c1' }))
  const vazio = new File([], 'nota.pdf', { type: 'application/pdf' })
  const envio = await enviarArquivos({
    ativos,
    tarefas: [
      { arquivo: vazio, tipo: 'nota' },
      { arquivo: png(), tipo: 'foto', mini: png() },
    ],
    autor: null,
    aoAndar: () => {},
  })
  // An array in toMatchObject has to match in length as well: the empty file is the only failure,
  // and the photo after it still goes through.
  expect(envio).toMatchObject({ falhas: [{ arquivo: vazio }], motivo: 'O arquivo está vazio.' })

  // Without this wait the reads below would race the server's triggers.
  await gatilhos.esperar()
  const bens = await Promise.all(ids.map(id => banco.ler<Ativo>(`${RAIZ}/ativos/${id}`)))
  expect(bens.map(bem => bem?.serie)).toEqual(['A1', 'A2', ''])
  expect(new Set(bens.map(bem => bem?.patrimonio)).size).toBe(3)
  expect(bens[0]).toMatchObject({ patrimonio: numero, imei: '', estado: 'em-uso', posseId: 'p1', postoBaseId: 'p1' })
  const anexos = await banco.buscar<AnexoDoBem>(`${RAIZ}/patrimonio_anexos`, {})
  expect(anexos).toHaveLength(3)
  // Three records with one path between them: the bens share a single stored photo.
  expect(new Set(anexos.map(({ caminho }) => caminho)).size).toBe(1)
  expect(bens.every(bem => bem?.capaUrl)).toBe(true)
})

test('um tipo que o servidor recusa não deixa bem nenhum', async () => {
  const pedido = {
    dados: { categoria: 'Rádio HT' },
    quantidade: 1,
    series: [],
    // O posto foi apagado enquanto o formulário estava aberto.
    destino: { tipo: 'posto' as const, id: 'sumiu', nome: 'Sumiu' },
    clienteId: null,
    autor: null,
    aoAndar: () => {},
  }
  const quantos = async () => (await banco.buscar(`${RAIZ}/ativos`, {})).length
  const antes = await quantos()
  await expect(cadastrarBens(pedido)).rejects.toThrow()
  expect(await quantos()).toBe(antes)
  // Same request with only the destination changed. It goes through, which shows that the
  // destination was what got refused.
  await expect(cadastrarBens({ ...pedido, destino: lugarAlmoxarifado })).resolves.toMatchObject({ parou: null })
})

test('o item interrompido no meio das fotos se termina salvando de novo, sem nascer outro', async () => {
  const dados = dadosDoItem({ ...formularioDoItem(null), nome: 'Luva', codigo: 'L-1' })
  // guardado and fotos are read anew on each call of salvar, so the second attempt starts from
  // what aoGuardar left in the first.
  let guardado: ItemGuardado | null = null
  let fotos: readonly FotoDoItem[] = [
    { url: 'blob:1', imagem: png() },
    { url: 'blob:2', imagem: new Blob(['isto não é uma foto'], { type: 'image/png' }) },
  ]
  const passos: string[] = []
  const salvar = () =>
    salvarItem({
      guardado,
      dados,
      fotos,
      aoAndar: passo => passos.push(passo),
      aoGuardar(novo, enviadas) {
        guardado = novo
        fotos = enviadas
      },
    })
  await expect(salvar()).rejects.toThrow()
  // true stands for a photo already sent, which no longer carries its imagem; the one that failed
  // still has it.
  expect(fotos.map(({ imagem }) => !imagem)).toEqual([true, false])
  // Keeps the sent photo as it is and swaps only the broken one.
  fotos = [fotos[0]!, { url: 'blob:3', imagem: png() }]
  const id = await salvar()
  const itens = await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`, {})
  // Exactly one item, with the id the second attempt returned and both photos in it.
  expect(itens).toMatchObject([{ id, nome: 'Luva', ativo: true, fotos: [expect.any(String), expect.any(String)] }])
  // The first attempt stops at photo 2 of 2. The second has just one left to send, hence 1 of 1,
  // and writes the record again only after it.
  expect(passos).toEqual([
    'Gravando o cadastro…',
    'Enviando a foto 1 de 2…',
    'Enviando a foto 2 de 2…',
    'Enviando a foto 1 de 1…',
    'Gravando o cadastro…',
  ])
})
