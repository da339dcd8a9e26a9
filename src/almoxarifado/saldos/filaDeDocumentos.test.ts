/*
 * Exercises the offline document queue against a test server, from storing on the device to the
 * balance and records that result. The tests share one database, one item and one session, that of
 * 'Operacional', so those that change person, permission, clock or environment put it back before
 * they end. They cover refusals, lost network, wrong clocks, shared phones, and documents that
 * someone else must post. The last ones check disk durability, which errors count as lack of
 * network, and what a reused key answers.
 */
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { acertarPeloServidor } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { descartarDaFila as descartarFotos, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { lerOrgIdAtual, ligarAmbiente } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { acertarOQueEspera, seguirRelogio } from '@/shell/aparelho/horaDoRelogio'
import { caminhoDaFotoDoMomento } from '../comprovar/caminhoDaFoto'
import { documentoDeTeste } from '../servidor/paraTestes'
import type { DocumentoPorLancar } from '../tiposDoMaterial'
import { chamarAlmoxarifado, documentoJaGravado, ehFaltaDeRede } from './chamarAlmoxarifado'
import {
  aoMudarAFila,
  descartarDaFila,
  documentosEsperando,
  enviarDocumentosPendentes,
  guardarDocumentoNaFila,
} from './filaDeDocumentos'
import { saldoDoItem } from './saldo'

const UM_DIA_MS = 86_400_000
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const AMBIENTE = lerOrgIdAtual()
const RAIZ = `orgs/${AMBIENTE}`
await banco.gravar(`${RAIZ}/almox_itens/copo`, { nome: 'Cabo de internet' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria' })

/**
 * The key given here is also the queue key and the id under which the server keeps the document,
 * so tests can look it up by it.
 */
const saida = (chaveIdempotencia: string, quantidade = 1) =>
  documentoDeTeste({
    tipo: 'saida',
    chaveIdempotencia,
    destino: { tipo: 'posto', postoId: 'p1' },
    linhas: [{ itemId: 'copo', tamanho: null, quantidade }],
  })
/**
 * The balance carries over from test to test, so they compare it with an earlier reading and not
 * with a fixed number.
 */
const saldo = async () => saldoDoItem(await banco.ler(`${RAIZ}/almox_saldos/copo`)).saldo

// The listing shows just what belongs to whoever is signed in, so this clears what 'Operacional'
// left, provided that session and environment are back in place.
beforeEach(async () => {
  const { esperando, recusados } = await documentosEsperando()
  for (const { chave } of [...esperando, ...recusados]) await descartarDaFila(chave)
})

test('a recusa de um documento não segura os outros, e ele fica com a frase do servidor', async () => {
  const antes = await saldo()
  await guardarDocumentoNaFila(saida('um'), 'Um')
  await guardarDocumentoNaFila(saida('dois', 0), 'Dois')
  await guardarDocumentoNaFila(saida('tres'), 'Três')
  // Same key as the entry before, whose place it takes: two documents are accepted and the balance
  // falls by 1 + 2 = 3.
  await guardarDocumentoNaFila(saida('tres', 2), 'Três')
  // Not awaited, so the next call finds a sending in progress and returns 0 without sending
  // anything twice.
  const envio = enviarDocumentosPendentes()
  expect(await enviarDocumentosPendentes()).toBe(0)
  expect(await envio).toBe(2)
  expect(await saldo()).toBe(antes - 3)
  expect(await documentosEsperando()).toMatchObject({
    esperando: [],
    recusados: [{ chave: 'dois', tentativas: 1, recusa: 'Cabo de internet: a quantidade tem de ser maior que zero.' }],
  })
  expect(await enviarDocumentosPendentes()).toBe(0)
})

test('sem rede, o primeiro espera no lugar dele, e sai depois com a hora em que foi feito', async () => {
  // Há uma hora, num telefone atrasado um dia.
  vi.useFakeTimers({ now: Date.now() - 3_600_000 - UM_DIA_MS, toFake: ['Date'] })
  // The phone reads 25 hours ago and the offset adds 24, so the entry is stamped one hour ago.
  // `Date` alone is faked; real timers keep storage and network calls going.
  acertarPeloServidor(UM_DIA_MS)
  await guardarDocumentoNaFila(saida('cedo'), 'Cedo')
  acertarPeloServidor(0)
  vi.useRealTimers()
  await guardarDocumentoNaFila(saida('tarde'), 'Tarde')
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  expect(await enviarDocumentosPendentes()).toBe(0)
  vi.unstubAllGlobals()
  // The first failure for lack of network ends the round, so the second document was not tried and
  // keeps 0 attempts.
  expect((await documentosEsperando()).esperando).toMatchObject([{ tentativas: 1 }, { tentativas: 0 }])
  expect(await enviarDocumentosPendentes()).toBe(2)
  const cedo = await banco.ler<{ quando: string }>(`${RAIZ}/almox_documentos/cedo`)
  expect(Math.round((Date.now() - Date.parse(cedo!.quando)) / 3_600_000)).toBe(1)
})

test('o que se fez num telefone que tinha perdido a hora entra com a certa', async () => {
  const [antes, feito] = [Date.now() - 7_200_000, Date.now() - 3_600_000]
  vi.useFakeTimers({ now: antes, toFake: ['Date'] })
  acertarOQueEspera(antes, 'u')
  // The document is stored while the clock is lost in 2015; the adjustment that follows tells what
  // time it really was, and sending corrects the stamp. The faked clock stands still between the
  // two, so the check can ask for the exact millisecond.
  vi.setSystemTime(Date.UTC(2015, 0, 1))
  seguirRelogio()
  await guardarDocumentoNaFila(saida('sem-hora'), 'Sem hora')
  acertarOQueEspera(feito, 'u')
  vi.useRealTimers()
  acertarPeloServidor(0)
  expect(await enviarDocumentosPendentes()).toBe(1)
  const { quando } = (await banco.ler<{ quando: string }>(`${RAIZ}/almox_documentos/sem-hora`))!
  expect(Date.parse(quando)).toBe(feito)
})

test('num telefone dividido, cada um manda e vê só os seus', async () => {
  await guardarDocumentoNaFila(saida('da-marta'), 'Dela')
  await entrarNoTeste(servidor, 'RH')
  // Another person's documents are sent after a day has passed, and this one is fresh, so it stays
  // where it is.
  expect([await documentosEsperando(), await enviarDocumentosPendentes()]).toEqual([
    { esperando: [], recusados: [] },
    0,
  ])
  await entrarNoTeste(servidor, 'Operacional')
  ligarAmbiente('outro')
  expect(await enviarDocumentosPendentes()).toBe(0)
  ligarAmbiente(AMBIENTE)
  expect(await enviarDocumentosPendentes()).toBe(1)
})

const porLancar = () => banco.buscar<DocumentoPorLancar>(`${RAIZ}/almox_por_lancar`)

test('quem perdeu o direito não perde a entrega: outra pessoa a lança, com a hora e o autor dela', async () => {
  const assinatura = { dataUrl: assinaturaDeExemplo('Ana'), nome: 'Ana', documento: null }
  const { Operacional } = servidor.uids
  const perfil = `${RAIZ}/usuarios/${Operacional}`
  await guardarDocumentoNaFila({ ...saida('sem-direito'), assinatura }, 'Entrega')
  // Taking the right away after queueing makes the server refuse the sending. The document is then
  // handed over for someone else to post: 0 accepted, and the callback hears its label.
  await banco.atualizar(perfil, { permissoes: { acoes: { almoxEntregar: false } } })
  const deixados: string[] = []
  expect(await enviarDocumentosPendentes(rotulo => deixados.push(rotulo))).toBe(0)
  expect([deixados, await documentosEsperando()]).toEqual([['Entrega'], { esperando: [], recusados: [] }])
  const lancar = () => chamarAlmoxarifado({ acao: 'porLancarLancar', id: 'sem-direito' })
  await expect(lancar()).rejects.toMatchObject({ code: expect.stringContaining('permission-denied') })
  const [guardado] = await porLancar()
  expect(guardado).toMatchObject({ destino: { nome: 'Portaria' }, documento: { assinatura } })

  const antes = await saldo()
  await entrarNoTeste(servidor, 'Admin')
  // Either call may win, hence the sort; one succeeds and the balance falls by a single unit.
  const [um, outro] = await Promise.allSettled([lancar(), lancar()])
  expect([um.status, outro.status].sort()).toEqual(['fulfilled', 'rejected'])
  expect([await saldo(), await porLancar()]).toEqual([antes - 1, []])
  expect(await banco.ler(`${RAIZ}/almox_documentos/sem-direito`)).toMatchObject({
    quando: guardado!.feitoEm,
    criadoPor: { uid: Operacional },
    lancadoPor: { uid: servidor.uids.Admin },
  })
  expect(await banco.ler(`${RAIZ}/almox_assinaturas/sem-direito`)).toMatchObject({ dataUrl: assinatura.dataUrl })
  // Later tests deliver as this person, so the right and the session go back.
  await banco.atualizar(perfil, { permissoes: {} })
  await entrarNoTeste(servidor, 'Operacional')
})

test('o que alguém deixou no telefone há mais de um dia, manda-o quem o usa agora, com a foto; o que não houve sai da lista com o motivo', async () => {
  // One minute beyond the day, since the queue wants strictly more than a day before another
  // person may send.
  vi.useFakeTimers({ now: Date.now() - UM_DIA_MS - 60_000, toFake: ['Date'] })
  const caminho = caminhoDaFotoDoMomento(AMBIENTE, 'almoxarifado', servidor.uids.Operacional, 'f1')
  await guardarFotosNaFila([{ caminho, dataUrl: 'data:image/jpeg;base64,/9j/4AAQSkZJRgABAQ==' }])
  await guardarDocumentoNaFila({ ...saida('esquecida'), fotoComprovacao: { caminho } }, 'Entrega')
  vi.useRealTimers()
  await guardarDocumentoNaFila(saida('de-hoje'), 'Entrega')
  const antes = await saldo()
  await entrarNoTeste(servidor, 'Colaborador')
  expect(await enviarDocumentosPendentes()).toBe(0)
  await entrarNoTeste(servidor, 'Operacional')
  expect((await documentosEsperando()).esperando).toMatchObject([{ chave: 'de-hoje' }])
  const { Operacional, Colaborador } = servidor.uids
  expect(await porLancar()).toMatchObject([
    { id: 'esquecida', feitoPor: { uid: Operacional, nome: 'Marta' }, enviadoPor: { uid: Colaborador } },
  ])
  // The photo travels with the document, so the file is recorded under whoever sent it, not
  // whoever took it.
  expect(await servidor.arquivos.ler(caminho)).toMatchObject({ tipo: 'image/jpeg', porUid: Colaborador })

  const negar = (motivo: string) => chamarAlmoxarifado({ acao: 'porLancarNegar', id: 'esquecida', motivo })
  await expect(negar(' ')).rejects.toThrow('Diga por que')
  await negar('ficou no carro')
  await expect(chamarAlmoxarifado({ acao: 'porLancarLancar', id: 'esquecida' })).rejects.toThrow('já foi resolvido')
  expect(await porLancar()).toMatchObject([{ negado: { motivo: 'ficou no carro' } }])
  expect(await saldo()).toBe(antes)
})

test('quem passa a outra empresa durante o envio não leva para ela o que ficou no telefone', async () => {
  await entrarNoTeste(servidor, 'Operacional')
  vi.useFakeTimers({ now: Date.now() - UM_DIA_MS - 60_000, toFake: ['Date'] })
  for (const chave of ['deixado-1', 'deixado-2']) await guardarDocumentoNaFila(saida(chave), 'Entrega')
  vi.useRealTimers()
  await entrarNoTeste(servidor, 'Colaborador')
  // The first document to leave the queue fires this listener, which changes the environment
  // between the two sendings. The ownership check before the second then stops the round.
  const parar = aoMudarAFila(() => ligarAmbiente('outro'))
  await enviarDocumentosPendentes()
  // Comes before the environment is restored, or the next change in the queue would switch it
  // again.
  parar()
  ligarAmbiente(AMBIENTE)
  await entrarNoTeste(servidor, 'Operacional')
  expect((await documentosEsperando()).esperando).toMatchObject([{ chave: 'deixado-2' }])
})

test('gravações, fotos e documentos só se dizem guardados depois de estarem mesmo no disco', async () => {
  const pagina = await entrarNoTeste(servidor, 'Operacional')
  pagina.semRede()
  const transacoes = vi.spyOn(IDBDatabase.prototype, 'transaction')
  onTestFinished(() => transacoes.mockRestore())
  // Without network this write stays pending, so it is awaited further down, after the network
  // returns.
  const gravada = gravarDocumento(documentoPorCaminho(pagina.banco, `${RAIZ}/postos/p2`), { nome: 'Doca' })
  await vi.waitFor(() => expect(pagina.nuvem.esperaGuardado).toBe(true))
  const caminho = caminhoDaFotoDoMomento(AMBIENTE, 'almoxarifado', servidor.uids.Operacional, 'f2')
  await guardarFotosNaFila([{ caminho, dataUrl: 'data:image/jpeg;base64,/9j/4AAQSkZJRgABAQ==' }])
  await guardarDocumentoNaFila(saida('no-disco'), 'Entrega')
  const nasFilas = transacoes.mock.calls.filter(([gaveta, modo]) => String(gaveta) === 'fila' && modo === 'readwrite')
  // One write from each of three queues: database writes, photos and documents. 'strict' asks the
  // browser to report completion after the data has reached the disk.
  expect(nasFilas.map(([, , opcoes]) => opcoes)).toEqual(Array(3).fill({ durability: 'strict' }))
  pagina.voltarRede()
  await gravada
  await descartarFotos([caminho])
})

// True keeps the document waiting for another attempt; false is recorded as a refusal or, for lack
// of permission, handed over. An ended session counts as waiting, because the person can sign in
// again.
test.each([
  [new ErroDaNuvem('deadline-exceeded', 'O servidor demorou demais.'), true],
  [new ErroDaNuvem('unauthenticated', 'Entre de novo.'), true],
  [new ErroDaNuvem('internal', 'internal'), true],
  [new ErroDaNuvem('failed-precondition', 'Cabo de internet: escolha o tamanho.'), false],
  [new ErroDaNuvem('permission-denied', 'Você não tem a permissão.'), false],
  [new TypeError('Failed to fetch'), true],
  [new Error('O item não existe.'), false],
])('%s é falta de rede: %s', (erro, espera) => expect(ehFaltaDeRede(erro)).toBe(espera))

test('a chave de um carrinho que mudou depois de gravado diz que documento já está lá', async () => {
  const gravar = (quantidade: number) =>
    chamarAlmoxarifado({ acao: 'documento', documento: saida('perdida', quantidade) })
  const { id, numero } = await gravar(2)
  // Repeating the same key and content answers with the document already there. With 3 in place of
  // 2 it is refused, and the refusal carries that document's id and number.
  expect((await gravar(2)).numero).toBe(numero)
  const recusa = await gravar(3).catch((erro: unknown) => erro)
  expect(documentoJaGravado(recusa)).toEqual({ id, numero })
  expect(documentoJaGravado(new Error('outra'))).toBeNull()
})
