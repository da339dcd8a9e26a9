/*
 * Exercises sign-in, offline copies, queued writes, files and server functions from the page's
 * side, against one test server started once for all the tests. Each test opens its own pages, and
 * two pages given the same `aparelho` behave as tabs of one device. What is left on a device is
 * checked by opening its `Disco` directly, under the device name and the user's uid, after the
 * page has closed. Users and their access live on the shared server, so a test that withdraws
 * access gives it back before the next one.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { chaveDaConsulta } from '../comum/consulta'
import { abrirServidorDosTestes, type PapelDeTeste, SENHA_DE_TESTE } from '../servidor/paraTestes'
import {
  apagarArquivo,
  baixarBytesDoArquivo,
  guardarArquivo,
  lerMetadadosDoArquivo,
  listarArquivos,
  referenciaDeArquivo,
  urlDeDownload,
} from './arquivos'
import {
  atualizarDocumento,
  colecaoPorCaminho,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  ouvir,
} from './banco'
import { Disco } from './disco'
import { noServidor } from './funcoes'
import { abrirPagina, novoAparelho, PaginaDeTeste } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const paginas: PaginaDeTeste[] = []
afterEach(async () => {
  // `splice(0)` empties the list as it hands the pages over, so the next test does not close them
  // again.
  await Promise.all(paginas.splice(0).map(p => p.fechar()))
})

const guardar = (pagina: PaginaDeTeste) => {
  paginas.push(pagina)
  return pagina
}
const entrar = async (papel: PapelDeTeste = 'Admin') => guardar(await abrirPagina(servidor, papel))
const contas = (pagina: PaginaDeTeste) => pagina.nuvem.autenticacao
const grupo = ({ banco }: PaginaDeTeste, id: string) => documentoPorCaminho(banco, 'orgs/alfa/grupos', id)

test('a entrada continua depois de recarregar, mesmo sem rede, e com a última cópia', async () => {
  const pagina = await entrar()
  await gravarDocumento(grupo(pagina, 'guardado'), { nome: 'G' })
  await lerDocumento(grupo(pagina, 'guardado'))
  pagina.semRede()
  await pagina.recarregar()
  // The page has just reloaded with no network, so both the user and the claims have to come from
  // what the device kept.
  expect(contas(pagina).usuario).toMatchObject({ email: servidor.emailDe('Admin'), isAnonymous: false })
  expect(await contas(pagina).usuario!.claims()).toMatchObject({ orgId: 'alfa' })
  const visto = await new Promise(next => ouvir(grupo(pagina, 'guardado'), { next }))
  expect(visto).toMatchObject({ daCopia: true, dados: { nome: 'G' } })

  // Returning `temServidor` from the spy records the value as seen inside each notification, so
  // the last check proves that listeners are told after the state has changed, not before.
  const aoMudar = vi.fn(() => pagina.nuvem.temServidor)
  pagina.nuvem.aoMudarConexao(aoMudar)
  // Waiting for false first makes the later true a real change rather than the starting value.
  await vi.waitFor(() => expect(pagina.nuvem.temServidor).toBe(false))
  pagina.voltarRede()
  await vi.waitFor(() => expect(aoMudar).toHaveLastReturnedWith(true))
})

test('a senha nova entra no commit de quem chama, e tira quem estava dentro; o último acesso fica', async () => {
  const pagina = await entrar('Financeiro')
  const uid = servidor.uids.Financeiro
  // The password is set inside a transaction that then throws. The forced token renewal below only
  // succeeds if the rollback also undid the end of the person's sessions.
  const desistir = servidor.banco.transacao(async t => {
    await servidor.contas.definirSenhaEm(t, uid, 'senha-nova')
    throw new Error('desistiu')
  })
  await expect(desistir).rejects.toThrow('desistiu')
  await contas(pagina).usuario!.token(true)

  await servidor.banco.transacao(t => servidor.contas.definirSenhaEm(t, uid, 'senha-nova'))
  await vi.waitFor(() => expect(contas(pagina).usuario).toBeNull())
  await contas(pagina).entrar(servidor.emailDe('Financeiro'), 'senha-nova')
  await contas(pagina).sair()
  // The server is shared, so the usual password goes back for the tests that sign in with this
  // role later.
  await servidor.contas.definirSenha(uid, SENHA_DE_TESTE)
  const acessos = await servidor.contas.ultimosAcessos([uid, 'ninguem'])
  // An unknown uid gets no entry at all, instead of an empty one.
  expect([...acessos.keys()]).toEqual([uid])
  expect(Date.now() - acessos.get(uid)!.toMillis()).toBeLessThan(60_000)
})

const FEITA = { feitaDe: 'x', partes: [] }

test('quem sai não deixa nada no aparelho, a não ser o que ainda falta enviar', async () => {
  const aparelho = novoAparelho()
  // Databases are named after the device, a colon and the uid, so the prefix counts those of every
  // account on this device and leaves out the other tests' databases.
  const bancos = async () => (await indexedDB.databases()).filter(({ name }) => name?.startsWith(aparelho.nome)).length
  const pagina = guardar(await abrirPagina(servidor, 'Admin', { aparelho }))
  await lerDocumento(grupo(pagina, 'x'))
  await contas(pagina).sair()
  expect(contas(pagina).usuario).toBeNull()
  await expect(lerDocumento(grupo(pagina, 'x'))).rejects.toMatchObject({ code: 'unauthenticated' })
  // Polled, so the test does not depend on the deletion being over by the time `sair` resolves.
  await vi.waitFor(async () => expect(await bancos()).toBe(0))

  await contas(pagina).entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE)
  await gravarDocumento(grupo(pagina, 'visto'), { nome: 'já visto' })
  await lerConsulta(colecaoPorCaminho(pagina.banco, 'orgs', 'alfa', 'grupos'))
  const lugar = { ambiente: 'alfa', nome: 'uma conta' }
  await pagina.nuvem.nucleo.guardarConta(lugar, FEITA)
  expect(await pagina.nuvem.nucleo.lerConta(lugar)).toEqual(FEITA)
  pagina.semRede()
  // Not awaited: with no network the server cannot answer, and the promise would hold the test
  // here.
  void gravarDocumento(grupo(pagina, 'antes-de-sair'), { nome: 'ainda vai' })
  const { nucleo } = pagina.nuvem
  await contas(pagina).sair()
  // `nucleo` was taken before signing out, as a screen still closing would hold it. This late save
  // must leave nothing behind, which the null `lerConta` below confirms.
  void nucleo.guardarConta(lugar, { feitaDe: 'a tela que ainda se fechava', partes: [] })
  await pagina.nuvem.fechar()
  // One database survives because it still holds the unsent write. The checks that follow separate
  // the two kinds of content: one entry in the queue, but neither the document read earlier nor
  // the saved account.
  expect(await bancos()).toBe(1)
  const sobrou = await Disco.abrir(`${aparelho.nome}:${servidor.uids.Admin}`)
  expect(await sobrou!.lerFila()).toHaveLength(1)
  expect(await sobrou!.procurarDocumento('orgs/alfa/grupos', 'visto')).toBeNull()
  expect(await sobrou!.lerConta(lugar)).toBeNull()
  sobrou!.fechar()
  pagina.voltarRede()
  await pagina.recarregar()
  expect(await pagina.nuvem.ficouPorEnviar()).toBe(true)
  await contas(pagina).entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE)
  await vi.waitFor(async () => expect((await lerDocumento(grupo(pagina, 'antes-de-sair'))).exists()).toBe(true))

  // O que o servidor recusou já não vai a lado nenhum, mas quem o fez ainda não o leu.
  pagina.semRede()
  // Updating a document that does not exist is accepted into the queue offline and refused by the
  // server once the network returns.
  void atualizarDocumento(grupo(pagina, 'nunca-existiu'), { nome: 'x' })
  await pagina.recarregar()
  pagina.voltarRede()
  const recusado = vi.fn()
  pagina.nuvem.aoRecusarGuardada(recusado)
  await vi.waitFor(() => expect(recusado).toHaveBeenCalledOnce())
  await contas(pagina).sair()
  // A refused write no longer counts as waiting to be sent, yet signing out keeps it: after
  // signing in again the same listener is called a second time.
  expect(await pagina.nuvem.ficouPorEnviar()).toBe(false)
  await contas(pagina).entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE)
  await vi.waitFor(() => expect(recusado).toHaveBeenCalledTimes(2))
})

test('quem perde o acesso não fica com as contas feitas do que lia, nem com a que a tela ainda ia guardar', async () => {
  const aparelho = novoAparelho()
  const pagina = guardar(await abrirPagina(servidor, 'Operacional', { aparelho }))
  const { nucleo } = pagina.nuvem
  const lugar = { ambiente: 'alfa', nome: 'uma conta' }
  const lista = colecaoPorCaminho(pagina.banco, 'orgs', 'alfa', 'postos')
  // The `error` callback is the promise's own resolver, so awaiting `perdeu` yields the error
  // itself. Every list delivered before that saves the account once more.
  const perdeu = new Promise(error => ouvir(lista, { next: () => void nucleo.guardarConta(lugar, FEITA), error }))
  await vi.waitFor(async () => expect(await nucleo.lerConta(lugar)).toEqual(FEITA))
  const perfil = `orgs/alfa/usuarios/${servidor.uids.Operacional}`
  await servidor.banco.mesclar(perfil, { ativo: false })
  expect(await perdeu).toMatchObject({ code: 'permission-denied' })
  // Repeats the save after access was lost, as a screen not yet closed would. The disk is then
  // opened directly to prove that neither this one nor the earlier ones remained.
  await nucleo.guardarConta(lugar, FEITA)
  await pagina.fechar()
  const disco = await Disco.abrir(`${aparelho.nome}:${servidor.uids.Operacional}`)
  expect(await disco!.lerConta(lugar)).toBeNull()
  disco!.fechar()
  await servidor.banco.mesclar(perfil, { ativo: true })
})

test('o que se leu uma vez, e o servidor já não deixa ler, também não volta sem rede', async () => {
  const pagina = await entrar('Operacional')
  await servidor.banco.mesclar('orgs/alfa/postos/lido', { nome: 'Cais' })
  const ler = () => lerConsulta(colecaoPorCaminho(pagina.banco, 'orgs', 'alfa', 'postos'))
  // Makes sure there was something to copy; with an empty list the offline check at the end would
  // prove less.
  expect((await ler()).docs).not.toHaveLength(0)
  const perfil = `orgs/alfa/usuarios/${servidor.uids.Operacional}`
  // Registered before access is withdrawn, so the shared user gets it back even if an assertion
  // fails.
  onTestFinished(async () => void (await servidor.banco.mesclar(perfil, { ativo: true })))
  await servidor.banco.mesclar(perfil, { ativo: false })
  await expect(ler()).rejects.toMatchObject({ code: 'permission-denied' })
  pagina.semRede()
  // The change of code is the point: 'unavailable' means the offline read found no copy to fall
  // back on, where a surviving one would have returned the old list.
  await expect(ler()).rejects.toMatchObject({ code: 'unavailable' })
})

test('a lista que se guardava quando a pessoa perdeu o acesso não volta ao aparelho dela', async () => {
  const aparelho = novoAparelho()
  const pagina = guardar(await abrirPagina(servidor, 'Operacional', { aparelho }))
  await servidor.banco.mesclar('orgs/alfa/postos/guardado', { nome: 'Cais' })
  let seguir = () => {}
  // The executor runs at once, so `seguir` is already the real resolver when the spy first waits
  // on `parado`.
  const parado = new Promise<void>(pronto => {
    seguir = pronto
  })
  const guardarCopia = Disco.prototype.guardarCopia
  // Stops the save at its very start. Access is withdrawn while it waits, and only then does
  // `seguir` let the original method run, so the write reaches the disk code after the loss. A
  // plain function is needed to receive the `Disco` as `this`.
  const guardando = vi.spyOn(Disco.prototype, 'guardarCopia').mockImplementation(async function (this: Disco, copia) {
    await parado
    return guardarCopia.call(this, copia)
  })
  onTestFinished(() => guardando.mockRestore())
  const lista = colecaoPorCaminho(pagina.banco, 'orgs', 'alfa', 'postos')
  const perdeu = new Promise(error => ouvir(lista, { next: () => {}, error }))
  await vi.waitFor(() => expect(guardando).toHaveBeenCalled())
  const perfil = `orgs/alfa/usuarios/${servidor.uids.Operacional}`
  await servidor.banco.mesclar(perfil, { ativo: false })
  await perdeu
  seguir()
  await pagina.fechar()
  const disco = await Disco.abrir(`${aparelho.nome}:${servidor.uids.Operacional}`)
  // The copy is looked up by the key derived from the same raw query that was listened to, so null
  // means that this list was not stored.
  expect(await disco!.lerCopia(chaveDaConsulta(lista.crua))).toBeNull()
  disco!.fechar()
  await servidor.banco.mesclar(perfil, { ativo: true })
})

test('a recusa que uma página não chegou a contar conta-se uma vez, e nas seguintes já é de antes', async () => {
  const aparelho = novoAparelho()
  const disco = await Disco.abrir(`${aparelho.nome}:${servidor.uids.Admin}`)
  const erro = { code: 'permission-denied', message: 'Recusado.' } as const
  // Puts a refusal straight into the queue, as if a page had closed before telling anyone about
  // it.
  await disco!.guardarNaFila([{ id: 'r', ordem: 1, criadaEm: 1, escritas: [], recusa: { erro } }])
  disco!.fechar()
  const pagina = guardar(await abrirPagina(servidor, 'Admin', { aparelho }))
  // One turn per page load. The first listener gets `deAntes: false`; each reload finds the same
  // refusal on the device and reports it once more, now with true.
  for (const deAntes of [false, true, true]) {
    const recusado = vi.fn()
    pagina.nuvem.aoRecusarGuardada(recusado)
    await vi.waitFor(() => expect(recusado).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ deAntes })))
    await pagina.recarregar()
  }
})

test('o que uma aba acaba de guardar não some quando a outra sai da conta', async () => {
  const aparelho = novoAparelho()
  const pagina = guardar(await abrirPagina(servidor, 'Admin', { aparelho }))
  const outra = guardar(new PaginaDeTeste(servidor.endereco, { aparelho }))
  // This tab never signs in by itself and never gets its network back. It takes the account from
  // the shared device, and its write can reach the server only through the queue there, sent by
  // the first page after signing in again.
  outra.semRede()
  await outra.recarregar()
  void gravarDocumento(grupo(outra, 'da-outra-aba'), { nome: 'acabou de fazer' })
  await contas(pagina).sair()
  contas(outra).acompanhar(null)
  await outra.fechar()
  await contas(pagina).entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE)
  await vi.waitFor(async () => expect((await lerDocumento(grupo(pagina, 'da-outra-aba'))).exists()).toBe(true))
})

test('uma aba parada, que segura o que a conta anterior guardou, não impede outra pessoa de entrar', async () => {
  const aparelho = novoAparelho()
  const pagina = guardar(await abrirPagina(servidor, 'Admin', { aparelho }))
  await lerDocumento(grupo(pagina, 'visto'))
  const parada = await new Promise<IDBDatabase>(pronto => {
    // A bare connection has no `versionchange` listener, unlike those of `BancoDoAparelho`, so it
    // does not step aside when the database is to be deleted. The deletion stays blocked until the
    // test ends, and the next sign-in must not wait for it.
    const pedido = indexedDB.open(`${aparelho.nome}:${servidor.uids.Admin}`)
    pedido.onsuccess = () => pronto(pedido.result)
  })
  onTestFinished(() => parada.close())
  await contas(pagina).sair()
  await contas(pagina).entrar(servidor.emailDe('RH'), SENHA_DE_TESTE)
  expect((await lerDocumento(grupo(pagina, 'de-ninguem'))).exists()).toBe(false)
})

test.each(['aparelho', 'sessao'] as const)(
  'a página que o navegador guardou, e a que se volta, é de quem entrou entretanto (%s)',
  async permanencia => {
    const janela = new EventTarget()
    // Has to come before the pages are created, so that the listeners they register land on this
    // target and the event below reaches them.
    vi.stubGlobal('addEventListener', janela.addEventListener.bind(janela))
    onTestFinished(() => void vi.unstubAllGlobals())
    const aparelho = novoAparelho()
    const [guardada, seguinte] = [0, 1].map(() => guardar(new PaginaDeTeste(servidor.endereco, { aparelho })))
    // The order matters: RH signs in last on the shared device, so the first page still believes
    // it belongs to Admin.
    for (const [pagina, papel] of [
      [guardada!, 'Admin'],
      [seguinte!, 'RH'],
    ] as const) {
      contas(pagina).definirPermanencia(permanencia)
      await contas(pagina).entrar(servidor.emailDe(papel), SENHA_DE_TESTE)
    }
    // `persisted` is how the browser marks a page brought back from its back-forward cache. The
    // user is checked right after, without waiting, so the page must switch accounts while
    // handling the event.
    janela.dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }))
    expect(contas(guardada!).usuario?.email).toBe(servidor.emailDe('RH'))
  },
)

test('o que uma pessoa pediu não sai em nome de quem entrou enquanto a sessão dela se renovava', async () => {
  const pagina = await entrar('Financeiro')
  const { fetch } = globalThis
  const entrouOutra = () => expect(contas(pagina).usuario?.email).toBe(servidor.emailDe('RH'))
  vi.stubGlobal('fetch', async (...pedido: Parameters<typeof fetch>) => {
    // Holds the renewal until RH is the signed-in user, so Financeiro's answer arrives when the
    // page already belongs to someone else.
    if (String(pedido[0]).includes('renovar')) await vi.waitFor(entrouOutra)
    return fetch(...pedido)
  })
  // The expectation is attached before the second sign-in and awaited after it, so the rejection
  // already has a handler whenever it comes.
  const recusado = expect(contas(pagina).token(true)).rejects.toMatchObject({ code: 'unauthenticated' })
  await contas(pagina).entrar(servidor.emailDe('RH'), SENHA_DE_TESTE)
  await recusado
  vi.unstubAllGlobals()
})

test('o token que venceu enquanto o computador dormia à espera dele não serve: pede-se outro', async () => {
  const pagina = await entrar('Financeiro')
  const { fetch } = globalThis
  onTestFinished(() => {
    vi.unstubAllGlobals()
    vi.useRealTimers()
  })
  vi.stubGlobal('fetch', async (...pedido: Parameters<typeof fetch>) => {
    const resposta = await fetch(...pedido)
    // Moves the clock two hours ahead (2 × 3,600,000 ms) once, after the first answer has arrived,
    // so a token good for one hour is already out of date when it is read. Only `Date` is faked;
    // real timers keep the requests running.
    if (!vi.isFakeTimers()) vi.useFakeTimers({ now: Date.now() + 2 * 3_600_000, toFake: ['Date'] })
    return resposta
  })
  // The middle part of the token carries `exp` in seconds, hence the × 1000 before comparing it
  // with the moved clock. The first token would fail this.
  const { exp } = JSON.parse(atob((await contas(pagina).token(true)).split('.')[1]!))
  expect(exp * 1000).toBeGreaterThan(Date.now())
})

test('com um sinal que não leva nada, a renovação desiste, e a pessoa continua dentro', async () => {
  const pagina = await entrar('Financeiro')
  const { timeout } = AbortSignal
  // Any timeout asked for becomes 20 ms, so the test need not sit through the real one. The
  // original was taken beforehand; calling it through the spied name would recurse.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout.call(AbortSignal, 20))
  // Never answers: it only rejects, with the signal's own reason, once the signal aborts. A
  // request sent without a signal would fail here at once.
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    const parou = () => Promise.reject(signal!.reason)
    return new Promise(pronto => signal!.addEventListener('abort', pronto)).then(parou)
  })
  await expect(contas(pagina).token(true)).rejects.toMatchObject({ code: 'auth/network-request-failed' })
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  expect(contas(pagina).usuario).not.toBeNull()
})

test('trocar a senha tira as outras páginas, e as telas delas sabem', async () => {
  const minha = await entrar('Financeiro')
  const esquecida = await entrar('Financeiro')
  const falha = new Promise(error => ouvir(grupo(esquecida, 'x'), { error }))
  await lerDocumento(grupo(esquecida, 'x'))
  const mudancas: unknown[] = []
  // The listener hears the current user on registering and null when the session ends, which gives
  // the two entries expected below.
  contas(esquecida).aoMudar(usuario => mudancas.push(usuario?.email ?? null))
  await contas(minha).reautenticar(SENHA_DE_TESTE)
  // Financeiro keeps this password from here on; the tests below sign in with other accounts.
  await contas(minha).trocarSenha('outra senha boa')
  expect(await falha).toMatchObject({ code: 'unauthenticated' })
  expect(mudancas).toEqual([servidor.emailDe('Financeiro'), null])
  expect((await lerDocumento(grupo(minha, 'x'))).exists()).toBe(false)
  await expect(contas(minha).reautenticar(SENHA_DE_TESTE)).rejects.toMatchObject({
    code: expect.stringMatching(/^auth\//),
  })
})

test('sem servidor, a entrada diz que é a rede', async () => {
  const pagina = guardar(new PaginaDeTeste('http://127.0.0.1:1'))
  await expect(contas(pagina).entrar('a@b.example', 'x')).rejects.toMatchObject({ code: 'auth/network-request-failed' })
})

test('a equipe da plataforma trabalha no ambiente que escolheu, e o que fez noutro espera que ela lá volte', async () => {
  await servidor.contas.criar({ email: 'apoio@casa.example', senha: SENHA_DE_TESTE, marcas: { equipe: true } })
  const pagina = guardar(new PaginaDeTeste(servidor.endereco))
  await contas(pagina).entrar('apoio@casa.example', SENHA_DE_TESTE)
  // Belonging to the team is not enough: until an environment is chosen, the server refuses the
  // read.
  await expect(lerDocumento(grupo(pagina, 'x'))).rejects.toMatchObject({ code: 'permission-denied' })
  pagina.nuvem.escolherAmbiente('alfa')
  const lista = colecaoPorCaminho(pagina.banco, 'orgs/alfa/grupos')
  expect(await new Promise((next, error) => ouvir(lista, { next, error }))).toMatchObject({ daCopia: false })

  pagina.semRede()
  // Turning a failure into a value keeps the pending promise from being an unhandled rejection,
  // and lets `undefined` further down mean that the write succeeded.
  const feitaSemRede = gravarDocumento(grupo(pagina, 'da-alfa'), { nome: 'G' }).catch(erro => erro)
  pagina.nuvem.escolherAmbiente('beta')
  pagina.voltarRede()
  await gravarDocumento(documentoPorCaminho(pagina.banco, 'orgs/beta/grupos', 'da-beta'), { nome: 'G' })
  // The write made in beta went through while the one for alfa is still held, so the queue does
  // not send it under the wrong environment.
  expect(pagina.nuvem.quantasEsperam).toBe(1)
  pagina.nuvem.escolherAmbiente('alfa')
  expect(await feitaSemRede).toBeUndefined()
  expect((await lerDocumento(grupo(pagina, 'da-alfa'))).exists()).toBe(true)
})

test('arquivos: guardar, abrir pelo endereço, listar e desfazer o envio', async () => {
  const { nuvem } = await entrar()
  const nota = referenciaDeArquivo({ nuvem }, 'orgs/alfa/financeiro/faturas/f1/nota-fiscal.pdf')
  const bytes = new TextEncoder().encode('%PDF-1.4 nota')
  const guardado = await guardarArquivo(nota, new Blob([bytes]), { contentType: 'application/pdf' })
  expect(guardado).toMatchObject({ tamanho: bytes.length, tipo: 'application/pdf' })
  expect(new Uint8Array(await baixarBytesDoArquivo(nota))).toEqual(bytes)
  // A plain `fetch` with no headers added: the address by itself has to be enough to open the
  // file.
  expect(await (await fetch(await urlDeDownload(nota))).text()).toBe('%PDF-1.4 nota')
  const aditivo = referenciaDeArquivo({ nuvem }, 'orgs/alfa/contratos/c1/aditivo.pdf')
  await guardarArquivo(aditivo, new Blob([bytes]))
  const pasta = referenciaDeArquivo({ nuvem }, 'orgs/alfa/contratos/c1')
  // The invoice stored earlier sits in another folder and must not appear in this list.
  expect((await listarArquivos(pasta)).map(a => a.caminho)).toEqual([aditivo.caminho])
  await apagarArquivo(aditivo)
  await expect(lerMetadadosDoArquivo(aditivo)).rejects.toMatchObject({ code: 'storage/object-not-found' })
})

test('uma função do servidor responde, ou recusa com o código e os detalhes dela', async () => {
  const { nuvem } = await entrar()
  const chamar = noServidor<typeof import('@/data/servidor/geocodificar.funcao')>('geocodificar', { nuvem })
  // An empty address is refused by the function itself, so its code and details must cross to the
  // caller; a name the server does not know gives 'not-found' instead.
  await expect(chamar({ endereco: '' })).rejects.toMatchObject({ code: 'invalid-argument', details: expect.anything() })
  const lenta = noServidor('naoExiste', { nuvem })
  await expect(lenta({} as never)).rejects.toMatchObject({ code: 'not-found' })
})
