/*
 * Runs the sweep of uncited uploads and the nightly recount against a real folder, comparing the
 * file names on disk with the `versao` of each stored file. Time is simulated by passing a later
 * date to the routines. The tests share the folder and the database, and the first one expects an
 * exact listing, so it has to run before the others leave files behind.
 */
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { processadorDaLinha } from '../../../ferramentas/base/processadorDaLinha'
import { abrirServidorDeTeste } from '../paraTestes'

const dados = mkdtempSync(join(tmpdir(), 'varredura-'))
const { arquivos, banco, rotinas, fechar } = await abrirServidorDeTeste({ memoria: false, dados })
afterAll(async () => {
  await fechar()
  rmSync(dados, { recursive: true })
})

/**
 * Each upload has 10 bytes, which is what the space totals below count on. A null `porUid` marks a
 * file that no user sent.
 */
const enviar = (caminho: string, porUid: string | null = 'ana') =>
  arquivos.guardar({ caminho: `orgs/alfa/${caminho}`, bytes: new Uint8Array(10), porUid })
const rodarDaquiA =
  (rotina: string) =>
  (dias: number, agora = Date.now()) =>
    rotinas.rodar(rotina, 'alfa', new Date(agora + dias * 86_400_000))
const passarANoite = rodarDaquiA('recontarEspaco')
const varrerDaquiA = rodarDaquiA('varrerSemUso')
/**
 * Sorted because the order of a directory listing means nothing here; expected lists must be
 * sorted too.
 */
const noDisco = () =>
  readdirSync(join(dados, 'arquivos'), { recursive: true, withFileTypes: true })
    .filter(item => item.isFile())
    .map(({ name }) => name)
    .sort()

test('sai só o envio antigo que nenhum registro cita, e só das pastas que dizem quem as cita', async () => {
  const [peloCaminho, peloEndereco, ...outros] = await Promise.all([
    enviar('clientes/c1/1-contrato.pdf'),
    enviar('pessoal/documentos/p1/rg/2-rg.pdf'),
    enviar('pessoal/declaracoes-pf/p1/3-declaracao.pdf'),
    enviar('clientes/c1/4-do-servidor.pdf', null),
    enviar('clientes/c1/6-planta.pdf'),
  ])
  // The sentence's full stop sticks to the name when the text is split, giving `6-planta.pdf.`;
  // the file is kept only if that dot is trimmed before comparing.
  await banco.gravar<string>('orgs/alfa/postos/de-outra-sala', {
    observacao: 'A planta é clientes/c1/6-planta.pdf. Confira.',
  })
  await banco.gravar('orgs/alfa/clientes_documentos/d1', { caminho: peloCaminho.caminho, arquivado: true })
  await banco.gravar('orgs/alfa/funcionarios_documentos/d2', { arquivoUrl: arquivos.endereco(peloEndereco) })
  const largado = await enviar('clientes/c1/5-largado.pdf')

  // One day short of the 60-day wait, so even the uncited upload must stay.
  await varrerDaquiA(59)
  // De noite não se lê registro nenhum à procura do que sobra.
  await passarANoite(61)
  expect(noDisco()).toContain(largado.versao)
  await varrerDaquiA(61)
  expect(noDisco()).toEqual([peloCaminho, peloEndereco, ...outros].map(({ versao }) => versao).sort())
  await passarANoite(61)
  expect(await banco.ler('espaco_uso/alfa')).toMatchObject({ arquivos: 5, usadoBytes: 50 })
})

test('um texto só de pontos não para a varredura', async () => {
  await enviar('clientes/c1/7-largado.pdf')
  // The run of dots ends in a letter, so it is one long piece with nothing to trim. A pattern
  // looking for dots at the end would start over from each dot and take quadratic time.
  await banco.gravar<string>('orgs/alfa/postos/de-pontos', { observacao: `${'.'.repeat(150_000)}a` })
  const antes = processadorDaLinha()
  await varrerDaquiA(61)
  expect(processadorDaLinha() - antes).toBeLessThan(3_000)
})

test('das pastas da plataforma sai também o que nenhuma mensagem cita', async () => {
  const anexar = (nome: string) =>
    arquivos.guardar({ caminho: `plataforma/suporte/ana/${nome}`, bytes: new Uint8Array(10), porUid: 'ana' })
  const [mandado, largado] = await Promise.all([anexar('1-tela.png'), anexar('2-largada.png')])
  await banco.gravar('suporte_mensagens/m', { anexos: [{ caminho: mandado.caminho }] })
  await arquivos.varrerSemUso('', Date.now() + 61 * 86_400_000)
  expect(noDisco()).toContain(mandado.versao)
  expect(noDisco()).not.toContain(largado.versao)
})

test('do envio que caiu no meio saem os bytes, a não ser que o commit tenha entrado', async () => {
  const antes = noDisco()
  const transacao = banco.transacao.bind(banco)
  // The first upload fails without its transaction body ever running; the second commits for real
  // and then reports failure. The replacements are used up in call order, so the two uploads below
  // must be awaited one after the other.
  vi.spyOn(banco, 'transacao')
    .mockRejectedValueOnce(new Error('caiu antes'))
    .mockImplementationOnce(corpo => transacao(corpo).then(() => Promise.reject(new Error('caiu depois'))))
  await expect(enviar('extratos/c/perdido.ofx')).rejects.toThrow('caiu antes')
  await expect(enviar('extratos/c/gravado.ofx')).rejects.toThrow('caiu depois')

  const comAsSobras = noDisco()
  // A idade das sobras vem do disco, cujo relógio não muda com o dos testes.
  const agora = statSync(join(dados, 'arquivos')).mtimeMs
  await passarANoite(0, agora)
  // Leftovers this fresh are spared, since their upload could still be about to commit.
  expect(noDisco()).toEqual(comAsSobras)
  await passarANoite(2, agora)
  // Two days on, the bytes of `perdido.ofx` are gone, while `gravado.ofx` stays because its record
  // did get in, although the sender saw an error.
  expect(noDisco()).toEqual([...antes, (await arquivos.ler('orgs/alfa/extratos/c/gravado.ofx')).versao].sort())
})

test('os nomes no disco não têm maiúsculas: um pen drive junta os que só diferem nelas', async () => {
  await enviar('extratos/c/foto.ofx')
  expect(noDisco().filter(nome => nome !== nome.toLowerCase())).toEqual([])
})
