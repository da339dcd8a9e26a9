/*
 * Exercises the sending of a paper against a real test server, with a signed-in page shared by
 * both cases. One checks the stored record and file, the other the size limit.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { entrarComo, type PaginaDeTeste } from '../../../nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, type ServidorDeTeste } from '../../../nuvem/servidor/paraTestes'
import { ligarAmbiente } from '../../shell/ambiente'
import { enviarPapel } from './enviarPapel'

let servidor: ServidorDeTeste
let pagina: PaginaDeTeste
beforeAll(async () => {
  // The server comes up first because the sign-in needs it; closing goes in the opposite order.
  servidor = await abrirServidorDeTeste()
  pagina = await entrarComo(servidor, 'RH')
  ligarAmbiente(AMBIENTE_DE_TESTE)
})
afterAll(async () => {
  await pagina.fechar()
  await servidor.fechar()
})

/**
 * The spaces around the note are deliberate: the record is expected to hold it trimmed.
 */
const quem = { funcionarioId: 'ana', tipo: 'aso', observacao: ' cópia ', enviadoPor: 'Rosana' }
const registros = () => servidor.banco.buscar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios_documentos`)
const papel = (conteudo: string) => new File([conteudo], 'ASO março.pdf', { type: 'application/pdf' })

test('o papel fica guardado e registrado', async () => {
  const { caminho } = await enviarPapel(papel('%PDF-1.4\n'), quem)
  expect(await registros()).toEqual([
    expect.objectContaining({ funcionarioId: 'ana', tipo: 'aso', nome: 'ASO março.pdf', observacao: 'cópia', caminho }),
  ])
  await expect(servidor.arquivos.ler(caminho)).resolves.toBeTruthy()
})

test('um arquivo grande demais nem sai do aparelho', async () => {
  // Each "x" is one byte, giving 11,534,336 bytes, past the limit of 10 MB.
  const grande = papel('x'.repeat(11 * 1_048_576))
  await expect(enviarPapel(grande, quem)).rejects.toThrow('"ASO março.pdf" tem 11 MB — o limite é 10 MB.')
})
