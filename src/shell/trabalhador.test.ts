/*
 * Runs the service worker in memory against a fake browser and checks which requests, copies and
 * notices come out. abrirTrabalhador hands trabalhar a fake global scope, keeps the listeners it
 * registers and fires them as events, waiting for the answer and for the work given to waitUntil.
 * abrirTelefone adds a device with caches, a network switch and a server, and its usarVersao
 * starts one worker per version over the same caches, so the tests can overlap an old version with
 * a new one. The version's file list is a global, so it is set again before each event.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { trabalhar, vaiParaARede } from './trabalhador'

// The choice rests on the path: a query holding .apk.pdf does not count, while the .apk extension
// is matched in capitals too. Prefixes must be whole segments, so /v and /v/3f9a go to the network
// and /vistorias does not.
test.each([
  ['/app/tarvo-campo.apk?v=1800000000000', true],
  ['/app/TARVO.APK', true],
  ['/v', true],
  ['/v/3f9a', true],
  ['/v?codigo=3f9a', true],
  ['/c/x1', true],
  ['/assinatura/org/token', true],
  ['/api/arquivos/contrato.pdf?s=1', true],
  ['/vistorias', false],
  ['/app/clientes', false],
  ['/app/campo?arquivo=manual.apk.pdf', false],
  ['/', false],
])('%s vai para a rede: %s', (caminho, vai) => expect(vaiParaARede(caminho)).toBe(vai))

afterEach(() => vi.unstubAllGlobals())

function abrirTrabalhador(janelas: readonly string[] = []) {
  const ouvintes = new Map<string, (evento: object) => void>()
  const showNotification = vi.fn(async () => {})
  const openWindow = vi.fn(async () => {})
  const navigate = vi.fn(async () => {})
  const focus = vi.fn(async () => {})
  trabalhar({
    addEventListener: (tipo: string, ouvinte: (evento: object) => void) => ouvintes.set(tipo, ouvinte),
    skipWaiting: async () => {},
    registration: { showNotification },
    clients: {
      claim: async () => {},
      matchAll: async () => janelas.map(rota => ({ url: `https://casa.example${rota}`, focus, navigate })),
      openWindow,
    },
  } as never)
  const receber = async (tipo: string, evento: object) => {
    const trabalhos: unknown[] = []
    let resposta: Promise<Response> | undefined
    const respondWith = (dada: Promise<Response>) => {
      resposta = dada
    }
    // respondWith must be called while the listener runs, as in a browser, or resposta is still
    // undefined when read. A rejected waitUntil promise rejects receber too, which is how the
    // tests see an install fail.
    ouvintes.get(tipo)!({ ...evento, respondWith, waitUntil: (trabalho: unknown) => trabalhos.push(trabalho) })
    const texto = await (await resposta)?.text()
    await Promise.all(trabalhos)
    return texto
  }
  const tocar = (tela: unknown) => receber('notificationclick', { notification: { close() {}, data: tela } })
  return { receber, tocar, showNotification, openWindow, navigate, focus }
}

// A name of 60 letters opens and one of 61 does not; the rows with capitals, dots, slashes or an
// empty name are refused. The open /relogio window is not reused, so a valid tap opens a new one.
test.each([
  ['escalas', '/app/escalas'],
  ['a'.repeat(60), `/app/${'a'.repeat(60)}`],
  ['a'.repeat(61), null],
  ['../login', null],
  ['escalas.html', null],
  ['Escalas', null],
  ['', null],
  [undefined, null],
])('o toque no aviso da tela %j abre %j', async (tela, endereco) => {
  const { tocar, openWindow } = abrirTrabalhador(['/relogio'])
  await tocar(tela)
  expect(openWindow.mock.calls).toEqual(endereco ? [[endereco]] : [])
})

test('com o sistema aberto, o toque muda de tela nele; na mesma tela, ou sem tela, só o traz para a frente', async () => {
  const { tocar, openWindow, navigate, focus } = abrirTrabalhador(['/app/escalas?mes=2026-12'])
  // The open window is already on escalas, its query aside, so it is only focused and keeps the
  // month it shows. A different screen name is what causes a navigate.
  await tocar('escalas')
  await tocar(undefined)
  expect(focus).toHaveBeenCalledTimes(2)
  expect(navigate).not.toHaveBeenCalled()
  await tocar('mensagens')
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/app/mensagens')
  expect(openWindow).not.toHaveBeenCalled()
})

test('o push que não se entende também mostra um aviso: sem nenhum, o navegador corta os próximos', async () => {
  const { receber, showNotification } = abrirTrabalhador()
  await receber('push', { data: { json: () => JSON.parse('oi') } })
  await receber('push', { data: null })
  expect(showNotification).toHaveBeenCalledTimes(2)
  expect(showNotification).toHaveBeenCalledWith('Aviso da central', expect.anything())
})

const CASA = 'https://casa.example'

/** Um telefone: o que ele guarda, e o servidor que lhe responde enquanto há rede. */
function abrirTelefone() {
  const copias = new Map<string, Map<string, Response>>()
  const caminhoDe = (pedido: string | Request) =>
    new URL(typeof pedido === 'string' ? pedido : pedido.url, CASA).pathname
  const abrir = (nome: string) => {
    const guardados = copias.get(nome) ?? new Map<string, Response>()
    copias.set(nome, guardados)
    return {
      keys: async () => [...guardados.keys()].map(caminho => ({ url: CASA + caminho })),
      match: async (pedido: string) => guardados.get(caminhoDe(pedido))?.clone(),
      delete: async (pedido: Request) => guardados.delete(caminhoDe(pedido)),
      async put(pedido: string, resposta: Response) {
        // Room is counted in responses over all the caches together, and replacing a copy needs
        // room as well. aoEncher runs before the error is thrown, which lets a test change the
        // network at that exact moment.
        const cheio = [...copias.values()].reduce((soma, { size }) => soma + size, 0) >= telefone.cabem
        if (cheio) {
          telefone.aoEncher()
          throw new DOMException('Quota exceeded.', 'QuotaExceededError')
        }
        guardados.set(caminhoDe(pedido), resposta)
      },
    }
  }
  const telefone = {
    comRede: true,
    versao: 'v1',
    cabem: 100,
    aoEncher() {},
    pedidos: [] as string[],
    copias,
    usarVersao,
  }
  async function buscar(pedido: string | Request): Promise<Response> {
    if (!telefone.comRede) throw new TypeError('Failed to fetch')
    const caminho = caminhoDe(pedido)
    telefone.pedidos.push(caminho)
    // Pages carry the version the server has now, which may differ from the worker's. Any other
    // file answers with its own path, so the text shows which file came back.
    const ehPagina = caminho === '/index.html' || (pedido as Request).mode === 'navigate'
    return new Response(ehPagina ? `página ${telefone.versao}` : caminho)
  }
  /** O trabalhador que o servidor publica com esta versão, já a correr no telefone. */
  function usarVersao(versao: string) {
    telefone.versao = versao
    const arquivos = ['ponto', 'ronda', 'folha'].map(nome => `/assets/${nome}-${versao}.js`)
    // The numbers are positions in arquivos: with v1, RondaPage [1] needs /assets/ronda-v1.js.
    const telas = { PontoPage: [0], RondaPage: [1], FolhaPage: [2] }
    const abertura = [`/assets/inicio-${versao}.js`]
    const modelos = ['/models/rosto.bin']
    const daVersao = { versao, entrada: `página ${versao}`, abertura, arquivos, modelos, telas }
    const trabalhador = abrirTrabalhador()
    const agir = (tipo: string, evento: object = {}) => {
      // Workers of different versions share this global, so it is stubbed again before each event
      // to match the one acting.
      vi.stubGlobal('ARQUIVOS_DA_VERSAO', daVersao)
      return trabalhador.receber(tipo, evento)
    }
    return {
      agir,
      pedir: (caminho: string, mode = 'no-cors') =>
        agir('fetch', { request: { method: 'GET', mode, url: CASA + caminho } }),
    }
  }
  vi.stubGlobal('location', { origin: CASA })
  vi.stubGlobal('fetch', buscar)
  vi.stubGlobal('navigator', {
    get onLine() {
      return telefone.comRede
    },
  })
  vi.stubGlobal('caches', {
    open: async (nome: string) => abrir(nome),
    keys: async () => [...copias.keys()],
    delete: async (nome: string) => copias.delete(nome),
    match: async (pedido: string) => {
      for (const nome of copias.keys()) {
        const achado = await abrir(nome).match(pedido)
        if (achado) return achado
      }
    },
  })
  return telefone
}

test('a versão nova entra com as telas de quem usa o aparelho, ou não entra; a de antes não perde nada até à seguinte', async () => {
  const telefone = abrirTelefone()
  const antiga = telefone.usarVersao('v1')
  await antiga.agir('install')
  expect(telefone.pedidos).toEqual(['/assets/inicio-v1.js', '/index.html'])
  // TelaQueSaiu is not in telas, so it has to be passed over. The screens of ana and bia add up:
  // installing v2 later brings ponto and ronda, but not folha, which neither account opened.
  await antiga.agir('message', { data: { conta: 'ana', telas: ['PontoPage', 'TelaQueSaiu'] } })
  await antiga.agir('message', { data: { conta: 'bia', telas: ['RondaPage'] } })

  const nova = telefone.usarVersao('v2')
  telefone.comRede = false
  await expect(nova.agir('install')).rejects.toThrow()
  expect(await antiga.pedir('/app/ponto', 'navigate')).toBe('página v1')
  expect(await antiga.pedir('/assets/ponto-v1.js')).toBe('/assets/ponto-v1.js')

  telefone.comRede = true
  await nova.agir('install')
  await nova.agir('activate')
  telefone.comRede = false
  expect(await nova.pedir('/app/ponto', 'navigate')).toBe('página v2')
  // A que outra aba ainda tem aberta é da versão de antes.
  expect(await nova.pedir('/assets/ronda-v1.js')).toBe('/assets/ronda-v1.js')
  for (const nome of ['inicio', 'ponto', 'ronda'])
    expect(await nova.pedir(`/assets/${nome}-v2.js`)).toBe(`/assets/${nome}-v2.js`)
  expect(telefone.pedidos.filter(caminho => caminho.includes('folha'))).toEqual([])

  telefone.comRede = true
  const seguinte = telefone.usarVersao('v3')
  await seguinte.agir('install')
  // Two versions are kept: v1's copies are gone by now, while v2's stay for tabs still running it.
  // v3 has not been activated, only installed and used for one page.
  await seguinte.pedir('/app/ponto', 'navigate')
  expect([...telefone.copias.keys()].filter(nome => nome.startsWith('tarvo-'))).toEqual(['tarvo-v2', 'tarvo-v3'])
})

test('a versão que saiu do ar enquanto chegava não fica com a página da seguinte', async () => {
  const telefone = abrirTelefone()
  const lenta = telefone.usarVersao('v1')
  // The server moves on after the v1 worker was started, so the page it fetches reads página v2
  // while its list expects página v1. The install must reject rather than store the mix.
  telefone.versao = 'v2'
  await expect(lenta.agir('install')).rejects.toThrow()
})

test('um link abre a página que está no ar; sem rede, a que o aparelho tem', async () => {
  const telefone = abrirTelefone()
  const { agir, pedir } = telefone.usarVersao('v1')
  await agir('install')
  // The device holds v1 while the server has v2. Link paths take the server's page and / takes the
  // stored one; offline, the link falls back to v1.
  telefone.versao = 'v2'
  expect(await pedir('/confirmar/casa/evento/token', 'navigate')).toBe('página v2')
  expect(await pedir('/contador/convite/token', 'navigate')).toBe('página v2')
  expect(await pedir('/', 'navigate')).toBe('página v1')
  telefone.comRede = false
  expect(await pedir('/confirmar/casa/evento/token', 'navigate')).toBe('página v1')
})

test('as telas que ninguém abriu esperam pelos modelos do rosto', async () => {
  const telefone = abrirTelefone()
  const { agir, pedir } = telefone.usarVersao('v1')
  await agir('install')
  let acabar = () => {}
  // A model whose body stays open until acabar closes it, so the download is still running when
  // the message with the screens arrives. Awaiting its text before that would hang.
  const modelo = new Response(
    new ReadableStream({
      start(fluxo) {
        acabar = () => fluxo.close()
      },
    }),
  )
  const buscar = globalThis.fetch
  vi.stubGlobal('fetch', async (pedido: Request) => (pedido.url?.includes('/models/') ? modelo : buscar(pedido)))
  const vem = pedir('/models/rosto.bin')
  await new Promise(setImmediate)
  const guardadas = agir('message', { data: { conta: 'ana', telas: ['PontoPage'] } })
  await new Promise(setImmediate)
  expect(telefone.pedidos).not.toContain('/assets/ponto-v1.js')
  acabar()
  await Promise.all([vem, guardadas])
  expect(telefone.pedidos).toContain('/assets/ponto-v1.js')
})

test('os modelos do rosto vêm depois das telas, uma vez só, e servem sem rede também à versão seguinte', async () => {
  const telefone = abrirTelefone()
  const antiga = telefone.usarVersao('v1')
  await antiga.agir('install')
  telefone.pedidos.length = 0
  const telas = antiga.agir('message', { data: { conta: 'ana', telas: ['PontoPage'] } })
  // Both messages are in flight together, yet the screen has to be requested before the model.
  await Promise.all([telas, antiga.agir('message', { data: 'modelos-do-rosto' })])
  expect(telefone.pedidos).toEqual(['/assets/ponto-v1.js', '/models/rosto.bin'])

  for (const versao of ['v2', 'v3']) {
    const nova = telefone.usarVersao(versao)
    await nova.agir('install')
    await nova.pedir('/app/ponto', 'navigate')
    // With earlier requests forgotten, an empty list shows that the model came from the copy v1
    // brought. Clearing out old versions must therefore leave it in place.
    telefone.pedidos.length = 0
    await nova.agir('message', { data: 'modelos-do-rosto' })
    expect(telefone.pedidos).toEqual([])
    telefone.comRede = false
    expect(await nova.pedir('/models/rosto.bin')).toBe('/models/rosto.bin')
    telefone.comRede = true
  }
})

test('quem abre a câmera com o modelo a caminho espera por ele, e não o traz outra vez', async () => {
  const telefone = abrirTelefone()
  const { agir, pedir } = telefone.usarVersao('v1')
  await agir('install')
  telefone.pedidos.length = 0
  let chegar = () => {}
  const rede = new Promise<void>(chegou => {
    chegar = chegou
  })
  const buscar = globalThis.fetch
  // The request is recorded first and its answer held until chegar, so the camera asks for the
  // model while the first download is pending. Two entries in pedidos would mean it was fetched
  // twice.
  vi.stubGlobal('fetch', async (pedido: string) => {
    const resposta = await buscar(pedido)
    await rede
    return resposta
  })
  const guardados = agir('message', { data: 'modelos-do-rosto' })
  await new Promise(setImmediate)
  const naCamera = pedir('/models/rosto.bin')
  await new Promise(setImmediate)
  chegar()
  expect(await naCamera).toBe('/models/rosto.bin')
  await guardados
  expect(telefone.pedidos).toEqual(['/models/rosto.bin'])
})

test('a página que um proxy dá no lugar de um arquivo não fica guardada por ele', async () => {
  const telefone = abrirTelefone()
  const { agir, pedir } = telefone.usarVersao('v1')
  const buscar = globalThis.fetch
  // An HTML page with status 200 where a script was expected. It is built anew on each call
  // because a body can be read only once.
  const doProxy = () => new Response('<p>Entre na rede</p>', { headers: { 'content-type': 'text/html' } })
  vi.stubGlobal('fetch', async (pedido: string) => (pedido.includes('inicio') ? doProxy() : buscar(pedido)))
  await expect(agir('install')).rejects.toThrow()
  vi.stubGlobal('fetch', buscar)
  await agir('install')
  telefone.comRede = false
  expect(await pedir('/assets/inicio-v1.js')).toBe('/assets/inicio-v1.js')
})

test('o pedaço que o servidor não deu enquanto se reiniciava chega logo depois', async () => {
  const { pedir } = abrirTelefone().usarVersao('v1')
  const buscar = globalThis.fetch
  // Only the first answer is a 502; later ones come from the usual server, so this single pedir
  // succeeds only if the worker asks again.
  const aReiniciar = vi.fn(buscar).mockResolvedValueOnce(new Response('', { status: 502 }))
  vi.stubGlobal('fetch', aReiniciar)
  expect(await pedir('/assets/ponto-v1.js')).toBe('/assets/ponto-v1.js')
})

test('o aparelho que não deixa ler o que guardou abre a página com a rede', async () => {
  const { pedir } = abrirTelefone().usarVersao('v1')
  const recusar = async () => {
    throw new DOMException('Unexpected internal error.', 'UnknownError')
  }
  // Opening, matching and listing all reject, so page and file can come only from the network, and
  // the failed reads must not reach the caller.
  vi.stubGlobal('caches', { open: recusar, match: recusar, keys: recusar })
  expect(await pedir('/app/ponto', 'navigate')).toBe('página v1')
  expect(await pedir('/assets/ponto-v1.js')).toBe('/assets/ponto-v1.js')
})

test('a cópia que se apagou refaz-se quando a página se abre', async () => {
  const telefone = abrirTelefone()
  const { agir, pedir } = telefone.usarVersao('v1')
  await agir('install')
  // The copies vanish and no new install runs. The online navigation has to store the page again
  // for the offline one to find it.
  telefone.copias.clear()
  await pedir('/app/ponto', 'navigate')
  telefone.comRede = false
  expect(await pedir('/app/ponto', 'navigate')).toBe('página v1')
})

test('no aparelho cheio, a versão nova toma o lugar da antiga; o que não tem lugar para nenhuma abre com a rede', async () => {
  const telefone = abrirTelefone()
  const antiga = telefone.usarVersao('v1')
  await antiga.agir('install')
  await antiga.agir('message', { data: { conta: 'ana', telas: ['PontoPage'] } })
  const nova = telefone.usarVersao('v2')
  telefone.cabem = 5
  // Room runs out and the network drops at the same moment. The expected error is the failed
  // fetch, and v1 must still open, so its copies cannot be given up before the new ones can be
  // fetched.
  telefone.aoEncher = () => {
    telefone.comRede = false
  }
  await expect(nova.agir('install')).rejects.toThrow('fetch')
  expect(await antiga.pedir('/app/ponto', 'navigate')).toBe('página v1')

  telefone.comRede = true
  telefone.aoEncher = () => {}
  await nova.agir('install')
  telefone.comRede = false
  expect(await nova.pedir('/app/ponto', 'navigate')).toBe('página v2')
  expect(await nova.pedir('/assets/ponto-v2.js')).toBe('/assets/ponto-v2.js')

  telefone.comRede = true
  // Now nothing fits, so the install fails with the quota error. The v2 worker then opens página
  // v3: with no stored page left to give, it takes the server's.
  telefone.cabem = 0
  const seguinte = telefone.usarVersao('v3')
  await expect(seguinte.agir('install')).rejects.toThrow('Quota')
  expect(await nova.pedir('/app/ponto', 'navigate')).toBe('página v3')
})
