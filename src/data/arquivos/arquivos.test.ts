/*
 * Checks file naming, uploads and protected downloads, the last two against a test server. The
 * server and the Admin session in the "alfa" environment are opened once and shared, so the
 * uploads go through real access rules. Tests that replace fetch depend on it being restored
 * afterwards. The final test changes who is signed in halfway through, to see one path accepted
 * and then refused.
 */
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { ligarAmbiente } from '@/sessao/ambiente'
import { haTrabalhoEmAndamento } from '../trabalho/trabalhoEmAndamento'
import { enviarArquivo } from './enviarArquivo'
import {
  enviarAnexoDaDespesa,
  enviarAnexoDaFatura,
  enviarExtrato,
  enviarImagemDoCracha,
  enviarOrcamentoDeCompra,
  enviarPdfDaConvencao,
  subirPdfParaEnvio,
} from './envios'
import { caminhoProtegidoDe, eCaminhoProtegido, nomeDoAnexo, nomeSeguroDeArquivo, tipoDoAnexo } from './nomes'
import { baixarArquivoProtegido } from './protegido'

const UM_MEGA = 1_048_576
const PDF = '%PDF-1.7\n'
/**
 * Starts with the PDF header and is padded with zeros up to the requested size. The header has 9
 * bytes, so a smaller size, including the default 0, still gives those 9.
 */
const arquivo = (nome: string, type = 'application/pdf', tamanho = 0) =>
  new File([PDF, new Uint8Array(Math.max(0, tamanho - PDF.length))], nome, { type })

let servidor: ServidorDeTeste
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  ligarAmbiente('alfa')
  const pagina = await entrarComo(servidor, 'Admin')
  // Vitest runs a function returned from beforeAll as teardown, so the page is closed without
  // being kept in an outer variable.
  return () => pagina.fechar()
})
afterAll(() => servidor.fechar())
// Runs even when a test fails midway; a leftover stub would cut the following tests off from the
// server.
afterEach(() => vi.unstubAllGlobals())

// Each character that does not fit becomes one underscore, so space, dash and space give three,
// while ç just loses its cedilla. The long name is cut to 80 characters with the extension kept:
// 76 letters plus ".pdf".
test.each([
  ['Nota fiscal – março.pdf', 'Nota_fiscal___marco.pdf'],
  ['請求書', '___'],
  ['', ''],
  [`${'a'.repeat(90)}.pdf`, `${'a'.repeat(76)}.pdf`],
])('o nome %j vira %j no caminho', (nome, seguro) => expect(nomeSeguroDeArquivo(nome)).toBe(seguro))

/**
 * Encoding turns the slashes into %2F, so the whole path travels as a single segment of the
 * address.
 */
const guardado = (caminho: string, resto = '?s=abc') => `/api/arquivos/o/${encodeURIComponent(caminho)}${resto}`

// Covers the odd endings: text before the numeric prefix is dropped with it, an uppercase
// extension followed by a query still counts as an image, and a broken escape is shown raw instead
// of throwing. A prefix with no name after it is kept, and an empty address becomes "anexo".
test.each([
  [guardado('orgs/alfa/financeiro/faturas/f1/1700000000000-nota.pdf'), 'nota.pdf', 'pdf'],
  ['https://outro.example/pasta/certidao_rj-1700000000000-crf.JPG?x=1', 'crf.JPG', 'imagem'],
  ['/api/arquivos/o/orgs%2Falfa%2F%E0%A4%A', 'orgs%2Falfa%2F%E0%A4%A', 'outro'],
  ['1700000000000-', '1700000000000-', 'outro'],
  ['', 'anexo', 'outro'],
])('%s mostra-se como %s', (endereco, nome, tipo) => {
  expect(nomeDoAnexo(endereco)).toBe(nome)
  expect(tipoDoAnexo(endereco)).toBe(tipo)
})

// The encoded address and the bare path lead to the same protected path. A signed address from the
// financial folder, another site or a script gives an empty string, meaning it is not read this
// way.
test.each([
  [guardado('orgs/alfa/pessoal/a.pdf', ''), 'orgs/alfa/pessoal/a.pdf'],
  ['orgs/alfa/pessoal/a.pdf', 'orgs/alfa/pessoal/a.pdf'],
  [guardado('orgs/alfa/financeiro/faturas/f1/a.pdf'), ''],
  ['https://outro.example/a.pdf', ''],
  ['javascript:alert(1)', ''],
])('%s só se lê pelo servidor: %j', (endereco, caminho) => expect(eCaminhoProtegido(endereco)).toBe(caminho))

// The oversized file exceeds 10 MB by a single byte, and its type is acceptable, so size alone
// explains the refusal.
test.each([
  [enviarAnexoDaFatura, arquivo('a.txt', 'text/plain'), 'Só PDF ou imagem (foto da nota).'],
  [
    enviarAnexoDaDespesa,
    arquivo('a.pdf', undefined, 10 * UM_MEGA + 1),
    /^Arquivo acima de 10 MB .* fotografe a nota\.$/,
  ],
  [enviarOrcamentoDeCompra, arquivo('a.txt', 'text/plain'), 'Só PDF ou imagem (foto do orçamento).'],
  [enviarPdfDaConvencao, arquivo('a.png', 'image/png'), 'Só o PDF da convenção.'],
])('%o recusa antes de enviar', async (enviar, recusado, frase) => {
  // Stands in for the network so the test can prove that the refusal came before any request, not
  // from the server.
  const pedir = vi.fn()
  vi.stubGlobal('fetch', pedir)
  await expect(enviar('x', recusado)).rejects.toThrow(frase)
  expect(pedir).not.toHaveBeenCalled()
})

test('o extrato de exatamente 5 MB entra; com um byte a mais, não', async () => {
  const extrato = (tamanho: number) =>
    enviarExtrato('c1', new Blob([new Uint8Array(tamanho)]), 'março.ofx', 'text/plain')
  // The limit is inclusive: 5,242,880 bytes go in and 5,242,881 do not. The path carries a
  // 13-digit prefix and the name without its cedilla, and fetching the url shows that every byte
  // arrived.
  const { path, url } = await extrato(5 * UM_MEGA)
  expect(path).toMatch(/^orgs\/alfa\/extratos\/c1\/\d{13}-marco\.ofx$/)
  expect((await (await fetch(url)).arrayBuffer()).byteLength).toBe(5 * UM_MEGA)
  await expect(extrato(5 * UM_MEGA + 1)).rejects.toThrow('Arquivo acima de 5 MB — o extrato de um mês')
})

test('a imagem do crachá vai para a pasta do modelo, só com letras seguras no nome dela', async () => {
  const png = new Blob([new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])], { type: 'image/png' })
  // Here á and the space are dropped rather than replaced, which leaves "Crachazul", 9 letters.
  // With 51 of the 70 x's the folder name reaches its limit of 60.
  const caminho = caminhoProtegidoDe(await enviarImagemDoCracha(`Crachá azul ${'x'.repeat(70)}`, png))
  expect(caminho).toMatch(new RegExp(`^orgs/alfa/crachas/Crachazul${'x'.repeat(51)}/[0-9a-z]{12}\\.png$`))
})

test('o envio segura a página, e a falha diz o que se fazia', async () => {
  // Deliberately not awaited: the next line has to run while the upload is still under way, which
  // also requires the work to be registered before the first pause.
  const recusado = enviarArquivo('orgs/alfa/sem_regra/a.pdf', arquivo('a.pdf'), {}, 'O envio da certidão')
  expect(haTrabalhoEmAndamento()).toBe(true)
  await expect(recusado).rejects.toThrow('O envio da certidão não deu certo. Seu acesso não permite')
  expect(haTrabalhoEmAndamento()).toBe(false)
  // A request that never settles, so the short limit of 20 in the next call is what ends the
  // upload.
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  await expect(enviarArquivo('orgs/alfa/extratos/a/b', arquivo('b'), {}, 'O envio do anexo', 20)).rejects.toThrow(
    'O envio do anexo demorou demais — verifique a internet e tente de novo.',
  )
})

test('um arquivo protegido só chega a quem pode lê-lo', async () => {
  const caminho = await subirPdfParaEnvio(servidor.uids.Admin, arquivo('a.pdf'))
  const blob = await baixarArquivoProtegido(caminho)
  expect([blob.type, await blob.text()]).toEqual(['application/pdf', PDF])
  // The path stays the same while the session changes: Admin could read it, RH is refused, and
  // after signing out the message speaks of the session instead of permission.
  const outra = await entrarComo(servidor, 'RH')
  await expect(baixarArquivoProtegido(caminho)).rejects.toThrow('Seu acesso não permite abrir este documento.')
  await outra.nuvem.autenticacao.sair()
  await expect(baixarArquivoProtegido(caminho)).rejects.toThrow('Sua sessão expirou.')
  await outra.fechar()
})
