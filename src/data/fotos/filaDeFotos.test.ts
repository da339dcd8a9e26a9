/*
 * Runs the photo queue against a real test server, from saving on the device to reading the file
 * back. The tests share that server and one queue, so each uses fresh paths and removes what it
 * leaves pending; otherwise the exact counts in later tests would be wrong. Spies on the server's
 * storage or on IndexedDB create the moments that are hard to reach otherwise: a swap during
 * upload, a change of user, a full disk.
 */
import {
  apagarArquivo,
  armazenamentoDeArquivos,
  baixarBytesDoArquivo,
  guardarArquivo,
  lerMetadadosDoArquivo,
  referenciaDeArquivo,
} from '@nuvem/cliente/arquivos'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test, vi } from 'vitest'
import { ficouPorEnviar } from '@/data/offline/porEnviar'
import { haTrabalhoEmAndamento } from '@/data/trabalho/trabalhoEmAndamento'
import { caminhoDaFotoDaVistoria, caminhoDoCupom, fotoEhDaVistoria } from '@/frota/fotos/caminhos'
import { ligarAmbiente } from '@/sessao/ambiente'
import { enderecoDaFoto, fotoParaOPapel } from './enderecos'
import {
  copiaLocalDaFoto,
  descartarDaFila,
  enviarFotosPendentes,
  filaPersistente,
  fotosEsperandoEnvio,
  fotosQueNaoSubiram,
  guardarFotosNaFila,
} from './filaDeFotos'
import { tamanhoMaximoDaFoto } from './limites'

const servidor = await abrirServidorDosTestes()
const { Colaborador: ana, Operacional: bia } = servidor.uids
// One test switches to another environment, so each starts by going back to the usual one.
beforeEach(() => ligarAmbiente(AMBIENTE_DE_TESTE))

let momento = 0
/**
 * The counter keeps paths from repeating between tests, as the server refuses different content on
 * a path already used.
 */
const novoCaminho = (uid = ana) => caminhoDaFotoDaVistoria(AMBIENTE_DE_TESTE, uid, 'v1', `porta_${momento++}`)
const arquivo = (caminho: string) => referenciaDeArquivo(armazenamentoDeArquivos, caminho)
/**
 * Builds a file of exactly `tamanho` bytes that begins with the JPEG signature. `letra` fills the
 * rest, giving files of equal size and different content.
 */
const jpeg = (tamanho: number, letra = 0) => {
  const bytes = Buffer.alloc(tamanho, letra)
  bytes.set([0xff, 0xd8, 0xff])
  return bytes
}
const comoDataUrl = (bytes: Buffer, tipo = 'image/jpeg') => `data:${tipo};base64,${bytes.toString('base64')}`
const foto = (caminho: string, bytes = jpeg(100)) => ({ caminho, dataUrl: comoDataUrl(bytes) })

// Follows one photo through its whole life: local copy, offline attempt, upload, server address,
// and refusal of changes.
test('a foto fica no aparelho até chegar ao servidor, e lá ninguém a troca nem apaga', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const caminho = novoCaminho()
  await guardarFotosNaFila([foto(caminho)])
  expect(await enderecoDaFoto(caminho)).toBe(foto(caminho).dataUrl)

  vi.stubGlobal('navigator', { onLine: false })
  // Offline, the photo is not even tried: it stays pending and no error is recorded.
  expect(await enviarFotosPendentes()).toEqual({ enviadas: 0, pendentes: 1, erros: [] })
  vi.unstubAllGlobals()
  const uma = enviarFotosPendentes()
  const outra = enviarFotosPendentes()
  // `toBe` compares identity: the second call gets the very promise of the upload in progress, not
  // a second upload.
  expect(outra).toBe(uma)
  expect(await uma).toEqual({ enviadas: 1, pendentes: 0, erros: [] })
  // Once it is uploaded the local copy is gone, and `enderecoDaFoto` turns to the server.
  expect(await copiaLocalDaFoto(caminho)).toBeNull()
  expect(await (await fetch((await enderecoDaFoto(caminho))!)).arrayBuffer()).toHaveProperty('byteLength', 100)

  const guardada = await lerMetadadosDoArquivo(arquivo(caminho))
  // Sending the same bytes again is accepted and returns the stored metadata, so a repeated upload
  // does no harm.
  expect(await guardarArquivo(arquivo(caminho), new Blob([jpeg(100)]))).toEqual(guardada)
  const jaGuardado = 'Este arquivo já foi guardado'
  // Same size, different filling: the server compares more than the length.
  await expect(guardarArquivo(arquivo(caminho), new Blob([jpeg(100, 7)]))).rejects.toThrow(jaGuardado)
  await expect(apagarArquivo(arquivo(caminho))).rejects.toThrow(jaGuardado)
  expect(Buffer.from(await baixarBytesDoArquivo(arquivo(caminho)))).toEqual(jpeg(100))
})

test('de dois envios ao mesmo tempo para um caminho, só um vale', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const caminho = novoCaminho()
  // The three contents differ on purpose, since identical bytes would be accepted as a repeat.
  const envios = [1, 2, 3].map(letra => guardarArquivo(arquivo(caminho), new Blob([jpeg(50, letra)])))
  const aceitos = (await Promise.allSettled(envios)).filter(({ status }) => status === 'fulfilled')
  expect(aceitos).toHaveLength(1)
})

// The queue decides that a photo has arrived by comparing sizes. The first has 100 bytes on both
// sides and counts as sent; the second has 120 against 100, so it is uploaded and refused.
test('a que já chegou sai da fila sem subir de novo; outra no lugar dela não se perde calada', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const chegou = novoCaminho()
  const trocada = novoCaminho()
  for (const caminho of [chegou, trocada]) await guardarArquivo(arquivo(caminho), new Blob([jpeg(100)]))
  await guardarFotosNaFila([foto(chegou), foto(trocada, jpeg(120))])
  const { erros, ...conta } = await enviarFotosPendentes()
  expect(conta).toEqual({ enviadas: 1, pendentes: 1 })
  expect(erros).toEqual([expect.stringContaining('já foi guardado')])
  // The reason is kept with the queued photo, not only in the result of that run.
  expect(await fotosEsperandoEnvio()).toEqual({ quantas: 1, motivo: erros[0] })
  await descartarDaFila([trocada])
  expect(await fotosEsperandoEnvio()).toEqual({ quantas: 0, motivo: null })
})

// The limit itself is refused and one byte less goes through; the failure of the first does not
// stop the loop.
test('uma foto de 3 MB não sobe, e não segura as outras', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const grande = novoCaminho()
  const cabe = novoCaminho()
  await guardarFotosNaFila([foto(grande, jpeg(tamanhoMaximoDaFoto)), foto(cabe, jpeg(tamanhoMaximoDaFoto - 1))])
  const erros = ['a foto passou do tamanho máximo, mesmo comprimida']
  expect(await enviarFotosPendentes()).toEqual({ enviadas: 1, pendentes: 1, erros })
  expect(await fotosQueNaoSubiram()).toEqual([{ caminho: grande, ultimoErro: erros[0] }])
  // Saving again on the same path replaces the entry and clears its error, so a smaller version
  // gets a clean start.
  await guardarFotosNaFila([foto(grande)])
  expect(await fotosEsperandoEnvio()).toEqual({ quantas: 1, motivo: null })
  expect(await enviarFotosPendentes()).toEqual({ enviadas: 1, pendentes: 0, erros: [] })
})

// Queue entries belong to a user and an environment. Each listing, local read and upload sees only
// those of whoever is signed in now.
test('num telefone dividido, cada um manda e vê só as suas', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const daAna = novoCaminho()
  await guardarFotosNaFila([foto(daAna)])
  await entrarNoTeste(servidor, 'Operacional')
  const daBia = novoCaminho(bia)
  await guardarFotosNaFila([foto(daBia)])
  expect(await copiaLocalDaFoto(daAna)).toBeNull()
  // Nothing is pending for this user, although the other person's photo is still on the device.
  expect(await enviarFotosPendentes()).toEqual({ enviadas: 1, pendentes: 0, erros: [] })
  await entrarNoTeste(servidor, 'Colaborador')
  expect(await fotosEsperandoEnvio()).toEqual({ quantas: 1, motivo: null })
  // Same user, other environment: the photo is neither sent nor counted until the environment
  // comes back.
  ligarAmbiente('outro')
  expect(await enviarFotosPendentes()).toMatchObject({ enviadas: 0, pendentes: 0 })
  ligarAmbiente(AMBIENTE_DE_TESTE)
  expect(await enviarFotosPendentes()).toMatchObject({ enviadas: 1, pendentes: 0 })
  // The server records the photo under the person who took it, even after someone else used the
  // phone.
  expect((await servidor.arquivos.ler(daAna)).porUid).toBe(ana)
})

test('a entrada diz que ficaram no aparelho as fotos de quem saiu sem as mandar, até ele voltar', async () => {
  const { nuvem } = await entrarNoTeste(servidor, 'Colaborador')
  await guardarFotosNaFila([foto(novoCaminho())])
  await nuvem.autenticacao.sair()
  // The answer must come with nobody signed in, because it is the entry screen that shows it.
  expect(await ficouPorEnviar()).toBe(true)
  await entrarNoTeste(servidor, 'Colaborador')
  await enviarFotosPendentes()
  expect(await ficouPorEnviar()).toBe(false)
})

// Changes the queue while the server is storing the file. When an upload ends, the queue may only
// touch the entry if it is still the one that was sent.
test('a foto trocada ou descartada durante o envio não volta nem some', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const trocada = novoCaminho()
  const descartada = novoCaminho()
  const guardar = servidor.arquivos.guardar.bind(servidor.arquivos)
  const noMeio = vi.spyOn(servidor.arquivos, 'guardar').mockImplementation(async (envio, regra) => {
    // A 77-byte version takes the place of the 100-byte one already on its way.
    if (envio.caminho === trocada) await guardarFotosNaFila([foto(trocada, jpeg(77))])
    else await descartarDaFila([descartada])
    // The discarded photo also fails, to check that recording the error does not put it back in
    // the queue.
    if (envio.caminho === descartada) throw new Error('caiu')
    return guardar(envio, regra)
  })
  await guardarFotosNaFila([foto(trocada), foto(descartada)])
  // The old version counts as sent, and the new one is what remains pending: its path was already
  // tried in this run.
  expect(await enviarFotosPendentes()).toMatchObject({ enviadas: 1, pendentes: 1 })
  noMeio.mockRestore()
  expect(await copiaLocalDaFoto(trocada)).toBe(foto(trocada, jpeg(77)).dataUrl)
  expect(await copiaLocalDaFoto(descartada)).toBeNull()
  // The path now holds the old bytes on the server, so the new version could not go up and would
  // disturb later counts.
  await descartarDaFila([trocada])
})

test('a foto guardada durante um envio vai nele: quem o espera já a pode citar', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const primeira = novoCaminho()
  const durante = novoCaminho()
  await guardarFotosNaFila([foto(primeira)])
  // Not awaited, so that the next photo is saved while this run is under way.
  const envio = enviarFotosPendentes()
  await guardarFotosNaFila([foto(durante)])
  // Joins the same run and counts two, because the loop reads the queue again before each photo.
  expect(await enviarFotosPendentes()).toEqual({ enviadas: 2, pendentes: 0, erros: [] })
  await envio
})

// Covers the gap between checking whether the photo arrived and uploading it: the identity is
// checked again after that wait.
test('quem entra enquanto a foto de outro está para subir não a manda em seu nome', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const daAna = novoCaminho()
  await guardarFotosNaFila([foto(daAna)])
  const ler = servidor.arquivos.ler.bind(servidor.arquivos)
  const enviar = vi.spyOn(servidor.arquivos, 'guardar')
  // The other person signs in during the server read that the check depends on, and only in the
  // first one.
  vi.spyOn(servidor.arquivos, 'ler').mockImplementationOnce(async caminho => {
    await entrarNoTeste(servidor, 'Operacional')
    return ler(caminho)
  })
  await enviarFotosPendentes()
  expect(enviar).not.toHaveBeenCalled()
  await entrarNoTeste(servidor, 'Colaborador')
  // The interrupted photo stayed in its owner's queue and goes up when that person returns.
  expect(await enviarFotosPendentes()).toMatchObject({ enviadas: 1, pendentes: 0 })
  vi.restoreAllMocks()
})

// The first version is on disk; the second cannot be written and lives only in memory. It must
// hide the old one, or the 100-byte file would be sent as well.
test('com o aparelho cheio, a foto segura a página até subir, e a que ela trocou não sobe depois', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const caminho = novoCaminho()
  await guardarFotosNaFila([foto(caminho)])
  const cheio = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('cheio', 'QuotaExceededError')
  })
  await guardarFotosNaFila([foto(caminho, jpeg(77))])
  // With a photo only in memory, the queue is not persistent and the page reports work in
  // progress.
  expect([filaPersistente(), haTrabalhoEmAndamento()]).toEqual([false, true])
  expect(await enviarFotosPendentes()).toEqual({ enviadas: 1, pendentes: 0, erros: [] })
  cheio.mockRestore()
  expect([filaPersistente(), haTrabalhoEmAndamento()]).toEqual([true, false])
  // 77 bytes on the server show that the newer version was the one sent.
  expect(await lerMetadadosDoArquivo(arquivo(caminho))).toMatchObject({ tamanho: 77 })
})

test('o vídeo do navegador, que diz os codecs com vírgula, chega inteiro ao servidor', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const caminho = novoCaminho()
  // The four bytes that open a WebM file, enough for the content to be recognised as video.
  const webm = Buffer.from([0x1a, 0x45, 0xdf, 0xa3])
  // The comma between the codecs comes before the one that starts the data; cutting at the first
  // would spoil the bytes.
  await guardarFotosNaFila([{ caminho, dataUrl: comoDataUrl(webm, 'video/webm;codecs=vp8,opus') }])
  // A pasta é de fotos: a recusa mostra que o servidor viu o que é.
  expect(await enviarFotosPendentes()).toMatchObject({
    erros: ['O envio do vídeo não deu certo. Aqui só entra imagem.'],
  })
  await descartarDaFila([caminho])
})

// These rules are the server's: the calls go straight to storage, without the queue.
test('ninguém põe fotos na pasta de outra pessoa, nem o que não é imagem na sua', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  await expect(guardarArquivo(arquivo(novoCaminho(bia)), new Blob([jpeg(9)]))).rejects.toThrow('não permite')
  await expect(guardarArquivo(arquivo(novoCaminho()), new Blob(['<html>']))).rejects.toThrow('Aqui só entra imagem.')
  // With no local copy, both the download and the address lookup fail, and the result is null
  // instead of an exception.
  expect(await fotoParaOPapel(novoCaminho(bia))).toBeNull()
})

test('o caminho só tem letras seguras, e diz de que vistoria é a foto', () => {
  // "../v 1" loses dots, slash and space and becomes "v1", so an id cannot climb to another
  // folder.
  expect(caminhoDaFotoDaVistoria('alfa', 'ana', '../v 1', 'porta.jpg')).toBe('orgs/alfa/vistorias/ana/v1/porta.jpg')
  expect(caminhoDoCupom('alfa', 'ana', 'a1')).toBe('orgs/alfa/abastecimentos/ana/a1/cupom.jpg')
})

// Each false row spoils one part of the valid path: record, author, depth, extension or folder. In
// the row with the extra level, "x" falls where the file name should be.
test.each([
  ['orgs/alfa/vistorias/ana/v1/porta.jpg', true],
  ['orgs/alfa/vistorias/ana/v2/porta.jpg', false],
  ['orgs/alfa/vistorias/bia/v1/porta.jpg', false],
  ['orgs/alfa/vistorias/ana/v1/x/porta.jpg', false],
  ['orgs/alfa/vistorias/ana/v1/porta.png', false],
  ['orgs/alfa/visitas/ana/v1/porta.jpg', false],
])('%s é da vistoria "v1" da Ana: %s', (caminho, eDela) => expect(fotoEhDaVistoria(caminho, 'ana', 'v1')).toBe(eDela))
