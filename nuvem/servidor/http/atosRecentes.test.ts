/*
 * Checks that a request repeated because its answer was lost is done once, and that the repeat
 * hears the first answer. One server runs for all the HTTP tests, with the small functions of
 * `proprias` added to the real modules and two signed-in pages shared between tests. Most tests
 * lose some answers with `perderRespostas`, ask again, and tell from a count or from the database
 * how often the work was really done. Those that need to choose the request number use `fetch`
 * directly, and three near the end drive `AtosRecentes` without a server.
 */
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { z } from 'zod'
import { contarGravacao } from '@/data/ui/janelas/edicoes'
import { salas } from '@/servidor'
import { noServidor, type OpcoesDaChamada } from '../../cliente/funcoes'
import { PaginaDeTeste, perderRespostas } from '../../cliente/paraTestes'
import { novoId } from '../../comum/caminhos'
import { recusarSe } from '../../comum/erros'
import { rotaDaFuncao } from '../../comum/rotas'
import { funcao, funcaoPublica, quemTemLink } from '../funcoes/funcao'
import { abrirServidorCom, type Servidor } from '../servidor'
import { AtosRecentes } from './atosRecentes'

const FIO = 'conversas/um/mensagens'
const MES = 'meses/este'
const quem = () => true
const pedido = z.object({ texto: z.string(), pdf: z.string().optional() })
const TERMO = { ambiente: 'alfa', finalidade: 'termo', alvo: 'noite' }
/**
 * `mandar` waits for this before it writes. It is already resolved, so only the test that replaces
 * it makes the function slow.
 */
let espera: Promise<unknown> = Promise.resolve()

const proprias = {
  mandar: funcao({
    entrada: pedido,
    quem,
    async executar({ texto }, { banco }) {
      await espera
      await banco.criar(`${FIO}/${novoId()}`, { texto })
      // Counting after the write makes the answer itself the evidence: a remembered answer repeats
      // the old count, a second run gives a higher one.
      return { mandadas: await banco.contar(FIO) }
    },
  }),
  ler: funcao({ entrada: z.object({}), quem, executar: (_, { banco }) => banco.contar(FIO) }),
  mudarMes: funcao({
    entrada: z.object({ fechado: z.boolean() }),
    quem,
    executar: ({ fechado }, { banco }) =>
      banco.transacao(async t => {
        const mes = await t.ler<{ fechado: boolean }>(MES)
        // A month with no record counts as open, so asking to open it is refused as well.
        recusarSe(!!mes?.fechado === fechado && 'Outra pessoa já o fez.')
        t.gravar(MES, { fechado })
      }),
  }),
  guardarFoto: funcao({
    entrada: z.object({}),
    quem,
    async executar(_, { arquivos }) {
      // A new id on each run, so doing it twice would leave two files.
      const caminho = `plataforma/fotos/${novoId()}`
      await arquivos.guardar({ caminho, bytes: new Uint8Array([1]) })
      return caminho
    },
  }),
  assinarPeloLink: funcaoPublica({
    entrada: z.object({ token: z.string(), desenho: z.string() }),
    corpoMaximo: 300_000,
    quemManda: quemTemLink('termo'),
    // Checking and revoking share one transaction, so the act uses up its own link: run again, it
    // would find the link closed.
    executar: ({ token, desenho }, { banco, links, origem }) =>
      banco.transacao(async t => {
        await links.revogar(await links.conferir('termo', token, origem, t), t)
        return { desenho }
      }),
  }),
  responderPeloLink: funcaoPublica({
    entrada: z.object({ token: z.string() }),
    corpoMaximo: 300_000,
    quemManda: quemTemLink('termo'),
    // Unlike `assinarPeloLink`, this leaves the link open, so a test can revoke it later and see
    // what a repeat hears then.
    executar: async ({ token }, { banco, links, origem }) => {
      await links.conferir('termo', token, origem)
      return banco.gravar(`orgs/alfa/${FIO}/${novoId()}`, { texto: 'Vou' }).then(() => 'Confirmado')
    },
  }),
  confirmarCodigo: funcaoPublica({
    entrada: z.object({ codigo: z.string() }),
    executar: async ({ codigo }, { codigos, origem }) => ({
      sessao: await codigos.conferir(TERMO, 'ana@x.com', codigo, 5, origem),
    }),
  }),
}
/**
 * Wrapped as lazily loaded modules, like the real ones; the tests then call them by bare name,
 * `mandar` for `./x/mandar.funcao.ts`.
 */
const funcoes = {
  ...salas.modulos.funcoes,
  ...Object.fromEntries(
    Object.entries(proprias).map(([nome, feita]) => [`./x/${nome}.funcao.ts`, async () => ({ default: feita })]),
  ),
}

let servidor: Servidor
const paginas: PaginaDeTeste[] = []
beforeAll(async () => {
  // The origin listed here is the one the preflight test sends.
  const ajustes = { porta: 0, memoria: true, registro: 'calado', origens: ['https://app.example'] } as const
  servidor = await abrirServidorCom({ ...salas, modulos: { ...salas.modulos, funcoes } }, ajustes)
  // Order matters: `paginas[0]` is the account that `chamar` uses, and `paginas[1]` serves to show
  // that another account is kept apart.
  for (const email of ['ana@alfa.example', 'bia@alfa.example']) {
    await servidor.contas.criar({ email, senha: 'segredo1' })
    const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
    await pagina.nuvem.autenticacao.entrar(email, 'segredo1')
    paginas.push(pagina)
  }
})
afterAll(async () => {
  await Promise.all(paginas.map(pagina => pagina.fechar()))
  await servidor.fechar()
})
beforeEach(async () => {
  // Stored files and what lies under `orgs/alfa` are not cleared. The photo test expects exactly
  // one file in its folder, so another test that stored one there would break it.
  for (const { id } of await servidor.banco.buscar(FIO)) await servidor.banco.apagar(`${FIO}/${id}`)
  await servidor.banco.apagar(MES)
})

/**
 * Repeats are recognised across separate calls to `chamar`: several tests build the function anew
 * for the second attempt and still expect the first answer.
 */
const chamar = <N extends keyof typeof proprias>(nome: N, opcoes?: OpcoesDaChamada) =>
  noServidor<{ default: (typeof proprias)[N] }>(nome, { nuvem: paginas[0]!.nuvem, ...opcoes })

/**
 * Opens a new page without signing in. It is closed when the test ends, even if the test fails.
 */
const semConta = <N extends keyof typeof proprias>(nome: N, passe?: string) => {
  const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
  onTestFinished(() => pagina.fechar())
  return noServidor<{ default: (typeof proprias)[N] }>(nome, { nuvem: pagina.nuvem, ...(passe && { passe }) })
}

const SEM_RESPOSTA = { code: 'unavailable' }

test('sem ouvir a resposta, pede-se outra vez e faz-se uma só; dito duas vezes de propósito, são duas', async () => {
  const mandar = chamar('mandar')
  perderRespostas(2)
  await expect(mandar({ texto: 'Bom dia' })).rejects.toMatchObject(SEM_RESPOSTA)
  await expect(mandar({ texto: 'Bom dia' })).rejects.toMatchObject(SEM_RESPOSTA)
  // Third attempt, first one heard: the count of 1 shows that the two lost attempts and this one
  // were a single act.
  expect(await mandar({ texto: 'Bom dia' })).toEqual({ mandadas: 1 })
  // Once an answer has been heard the act is over, so the same text now counts as a new message.
  expect(await mandar({ texto: 'Bom dia' })).toEqual({ mandadas: 2 })
  expect(await mandar({ texto: 'Boa tarde' })).toEqual({ mandadas: 3 })
})

test('quem insiste não o faz outra vez, ainda que o recusem à porta ou que a rede demore um quarto de hora a voltar', async () => {
  const mandar = chamar('mandar')
  const insistir = () => expect(mandar({ texto: 'Bom dia' })).rejects
  perderRespostas()
  await insistir().toMatchObject(SEM_RESPOSTA)
  // `vi.mocked` only changes the type; `fetch` must already be a mock at this point.
  const fio = vi.mocked(fetch)
  // This refusal is made up here and never reaches the server. The client must not take it as the
  // end of the act and start a new one.
  fio.mockResolvedValueOnce(new Response(null, { status: 429 }))
  await insistir().toMatchObject({ code: 'resource-exhausted' })
  const comecou = Date.now()
  // Client and server run in this process, so both see the moved clock. The last step, 15 minutes,
  // is well within the hour that answers are remembered.
  const relogio = vi.spyOn(Date, 'now')
  onTestFinished(() => relogio.mockRestore())
  for (const minutos of [4, 8, 12, 15]) {
    relogio.mockReturnValue(comecou + minutos * 60_000)
    fio.mockRejectedValueOnce(new TypeError('fetch failed'))
    await insistir().toMatchObject(SEM_RESPOSTA)
  }
  expect(await mandar({ texto: 'Bom dia' })).toEqual({ mandadas: 1 })
})

test('o papel que se monta outra vez não faz do pedido outro', async () => {
  // With `refaz` the `pdf` field doesn't count when deciding whether a request is the same:
  // `c.pdf` repeats `a.pdf`, while the other text is a new act.
  const mandar = noServidor<{ default: typeof proprias.mandar }>('mandar', { nuvem: paginas[0]!.nuvem, refaz: 'pdf' })
  perderRespostas()
  await expect(mandar({ texto: 'Fatura 7', pdf: 'a.pdf' })).rejects.toMatchObject(SEM_RESPOSTA)
  expect(await mandar({ texto: 'Fatura 8', pdf: 'b.pdf' })).toEqual({ mandadas: 2 })
  // Still 1, although two messages exist by now: this is the answer given to the first request.
  expect(await mandar({ texto: 'Fatura 7', pdf: 'c.pdf' })).toEqual({ mandadas: 1 })
})

test('fechado sem se ouvir que deu certo, fechar outra vez não é recusado; reaberto entretanto, fecha de verdade', async () => {
  const mudar = chamar('mudarMes')
  perderRespostas(2)
  await expect(mudar({ fechado: true })).rejects.toMatchObject(SEM_RESPOSTA)
  await expect(mudar({ fechado: true })).rejects.toMatchObject(SEM_RESPOSTA)
  await mudar({ fechado: false })
  contarGravacao()
  await mudar({ fechado: true })
  // `mudarMes` answers nothing, so a remembered answer and a real closing look alike to the
  // caller; only the database tells them apart.
  expect(await servidor.banco.ler(MES)).toMatchObject({ fechado: true })
  // The closing before this one was heard, so this is a new request, and it is refused because the
  // month is already closed.
  await expect(mudar({ fechado: true })).rejects.toThrow('Outra pessoa já o fez.')
})

test('uma leitura repetida diz o que é verdade agora, e uma recusa não fica', async () => {
  // One loss for each call below: a read, and a change refused because the month has no record and
  // so is already open.
  perderRespostas(2)
  await expect(chamar('ler')({})).rejects.toMatchObject(SEM_RESPOSTA)
  await expect(chamar('mudarMes')({ fechado: false })).rejects.toMatchObject(SEM_RESPOSTA)
  await servidor.banco.criar(`${FIO}/de-um-colega`, {})
  await servidor.banco.gravar(MES, { fechado: true })
  // The read changed nothing, so its answer of 0 wasn't kept, and the repeat sees the colleague's
  // message.
  expect(await chamar('ler')({})).toBe(1)
  await chamar('mudarMes')({ fechado: false })
  expect(await servidor.banco.ler(MES)).toMatchObject({ fechado: false })
})

test('um arquivo guardado também é uma coisa feita', async () => {
  perderRespostas()
  await expect(chamar('guardarFoto')({})).rejects.toMatchObject(SEM_RESPOSTA)
  const caminho = await chamar('guardarFoto')({})
  // `toMatchObject` also compares array lengths, so a second stored photo would fail here.
  expect(await servidor.arquivos.listar('plataforma/fotos')).toMatchObject([{ caminho }])
})

test('quem repete com a primeira ainda em curso espera por ela', async () => {
  let acabar = () => {}
  espera = new Promise<void>(pronto => {
    acabar = pronto
  })
  // The client gives up after 50 ms while the server is still waiting on `espera`, so the first
  // act is in progress when the second request arrives.
  await expect(chamar('mandar', { prazoMs: 50 })({ texto: 'Devagar' })).rejects.toMatchObject({
    code: 'deadline-exceeded',
  })
  const segunda = chamar('mandar')({ texto: 'Devagar' })
  // Lets the first act finish only after the second has been sent. `espera` then stays resolved
  // and needs no reset for later tests.
  setTimeout(acabar, 50)
  expect(await segunda).toEqual({ mandadas: 1 })
})

test('o mesmo número, de outra conta ou noutra função, é outro pedido', async () => {
  // Bypasses the client, which picks its own numbers, to send the same number from different
  // accounts and to different functions.
  const comNumero = async (pagina: number, nome: string, data: object) => {
    const token = await paginas[pagina]!.nuvem.autenticacao.token()
    const resposta = await fetch(servidor.endereco + rotaDaFuncao(nome), {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'x-numero': 'numero_qualquer_1' },
      body: JSON.stringify({ data }),
    })
    return (await resposta.json()).data
  }
  expect(await comNumero(0, 'mandar', { texto: 'a' })).toEqual({ mandadas: 1 })
  expect(await comNumero(0, 'mandar', { texto: 'a' })).toEqual({ mandadas: 1 })
  expect(await comNumero(1, 'mandar', { texto: 'a' })).toEqual({ mandadas: 2 })
  // Gives the plain count of 2, not the object that `mandar` answered under the same number.
  expect(await comNumero(0, 'ler', {})).toBe(2)
})

// The drawing comes back in the answer, so the second case is far longer than the 8,192 letters
// `AtosRecentes` keeps by default, and must be heard again all the same.
test.each([100, 200_000])(
  'quem assina por um link que serve uma vez, e não ouve que deu certo, ouve-o da segunda (%i letras)',
  async letras => {
    const token = await servidor.links.criar(TERMO, 1)
    const assinar = semConta('assinarPeloLink', token)
    const desenho = 'x'.repeat(letras)
    perderRespostas()
    await expect(assinar({ token, desenho })).rejects.toMatchObject(SEM_RESPOSTA)
    expect(await assinar({ token, desenho })).toEqual({ desenho })
    // The second attempt was heard, so this is a new act, and the link has already been used up.
    await expect(assinar({ token, desenho })).rejects.toMatchObject({ code: 'not-found' })
  },
)

test('revogado o link depois do que se fez por ele, quem repete já não ouve a resposta de antes', async () => {
  const token = await servidor.links.criar(TERMO, 1)
  const confirmar = semConta('responderPeloLink', token)
  perderRespostas(2)
  await expect(confirmar({ token })).rejects.toMatchObject(SEM_RESPOSTA)
  await expect(confirmar({ token })).rejects.toMatchObject(SEM_RESPOSTA)
  // The act itself left the link open. Closing it afterwards must also cut off the remembered
  // answer, which is why the repeat gets `not-found`.
  await servidor.links.revogar(TERMO)
  await expect(confirmar({ token })).rejects.toMatchObject({ code: 'not-found' })
})

/**
 * The token in the body and the `x-passe` header are set separately, so a test can leave the
 * header out or make it disagree with the body.
 */
const responder = async (token: string, passe: string | undefined, numero: string): Promise<number> => {
  const resposta = await fetch(servidor.endereco + rotaDaFuncao('responderPeloLink'), {
    method: 'POST',
    headers: { 'x-numero': numero, ...(passe && { 'x-passe': passe }) },
    body: JSON.stringify({ data: { token } }),
  })
  return resposta.status
}

// The second column is the header of the first request and the third that of the repeat. `certo`
// stands for the real token, which exists only once the test is running.
test.each<[string, 'certo' | 'outro' | undefined, string?]>([
  ['sem dizer o link no cabeçalho', 'certo'],
  ['sem nunca o ter dito lá', undefined],
  ['tendo dito sempre outro', 'outro', 'outro'],
])('revogado o link, também não a ouve quem repete %s', async (_, primeiro, depois) => {
  const token = await servidor.links.criar(TERMO, 1)
  const numero = novoId()
  // Succeeds whatever the header says, because the function checks the token from the body.
  expect(await responder(token, primeiro === 'certo' ? token : primeiro, numero)).toBe(200)
  await servidor.links.revogar(TERMO)
  expect(await responder(token, depois, numero)).toBe(404)
})

test('o código que se gastou sem resposta abre a mesma sessão a quem o repete; o errado não fica', async () => {
  const codigo = await servidor.codigos.criar(TERMO, 'ana@x.com', 'teste')
  const confirmar = semConta('confirmarCodigo')
  perderRespostas(2)
  // Uses up the first loss on a wrong code; the second goes to the right one. The wrong code must
  // still be refused afterwards, and the right one must still give its session although it has
  // been spent.
  await expect(confirmar({ codigo: 'errado' })).rejects.toMatchObject(SEM_RESPOSTA)
  await expect(confirmar({ codigo })).rejects.toMatchObject(SEM_RESPOSTA)
  await expect(confirmar({ codigo: 'errado' })).rejects.toMatchObject({ code: 'permission-denied' })
  const { sessao } = await confirmar({ codigo })
  expect(await servidor.codigos.sessao(TERMO, sessao)).toBe('ana@x.com')
})

/** Como a página, com o número que se quiser. */
async function assinar(data: { token: string; desenho?: string }, numero: string): Promise<number> {
  const resposta = await fetch(servidor.endereco + rotaDaFuncao('assinarPeloLink'), {
    method: 'POST',
    headers: { 'x-numero': numero, 'x-passe': data.token },
    body: JSON.stringify({ data }),
  })
  return resposta.status
}

test('de quem não tem conta, só ouve a resposta de antes quem repete o pedido inteiro', async () => {
  const token = await servidor.links.criar(TERMO, 1)
  const dela = { token, desenho: 'Ana' }
  const numero = 'numero_qualquer_2'
  // The two calls run one after the other, since the second `await` starts only when the first has
  // ended.
  expect([await assinar(dela, numero), await assinar(dela, numero)]).toEqual([200, 200])
  expect(await assinar(dela, 'numero_qualquer_3')).toBe(404)
  // Same number but another drawing: the number alone doesn't give access to the earlier answer,
  // and the link is already spent.
  expect(await assinar({ token, desenho: 'Bia' }, numero)).toBe(404)
  // Without the drawing the input doesn't fit the schema, so the answer is 400 rather than 404.
  expect(await assinar({ token }, numero)).toBe(400)
})

test('os estranhos não fazem esquecer o que se respondeu a quem entrou', async () => {
  const mandar = chamar('mandar')
  perderRespostas()
  await expect(mandar({ texto: 'Bom dia' })).rejects.toMatchObject(SEM_RESPOSTA)
  // Just under the `corpoMaximo` of 300,000 that the function accepts.
  const desenho = 'x'.repeat(290_000)
  // 120 answers of 290,000 letters, at the two bytes a letter that `pesoDe` counts, come to about
  // 70 MB, far over the default 20 MB. Each needs its own link, as a link serves once.
  for (let i = 0; i < 120; i++)
    expect(await assinar({ token: await servidor.links.criar(TERMO, 1), desenho }, novoId())).toBe(200)
  expect(await mandar({ texto: 'Bom dia' })).toEqual({ mandadas: 1 })
})

test('a página de outro endereço pode mandar o número', async () => {
  const resposta = await fetch(servidor.endereco + rotaDaFuncao('ler'), {
    method: 'OPTIONS',
    headers: { origin: 'https://app.example' },
  })
  // `x-numero` isn't a header browsers send across origins without asking, so the preflight has to
  // allow it by name.
  expect(resposta.headers.get('access-control-allow-headers')).toContain('x-numero')
})

/**
 * Calls `aoMudar` before answering, because an act that changed nothing isn't remembered.
 */
const fazer = (resposta: string) => (aoMudar: () => void) => {
  aoMudar()
  return Promise.resolve(resposta)
}

test('a memória tem um teto: saem as respostas mais antigas, e as grandes nem entram', async () => {
  // Each answer of 4,000 letters weighs 2 × 4,000 + 500 = 8,500. Two make 17,000 and fit; the
  // third brings 25,500, so `a` has to leave.
  const atos = new AtosRecentes(20_000)
  for (const chave of ['a', 'b', 'c']) await atos.responder(chave, fazer(chave.repeat(4_000)))
  // 9,000 letters is over the default limit of 8,192, so it is never stored and pushes nothing
  // out.
  await atos.responder('grande', fazer('x'.repeat(9_000)))
  // These repeats don't call `aoMudar`, so asking for `a` again stores nothing and can't push out
  // `b` or `c` during the check.
  const lembrados = await Promise.all(['a', 'b', 'c', 'grande'].map(chave => atos.responder(chave, async () => 'novo')))
  // The first letter is enough: `n` comes from `novo`, meaning the work was done again.
  expect(lembrados.map(resposta => resposta[0])).toEqual(['n', 'b', 'c', 'n'])
})

test('quem esperou por um ato ouve o que ele respondeu, por maior que seja', async () => {
  const atos = new AtosRecentes()
  const resposta = 'x'.repeat(9_000)
  // The second call finds the first still in progress and takes the answer straight from its
  // promise, so the size limit for remembered answers doesn't apply.
  const pedidos = [atos.responder('a', fazer(resposta)), atos.responder('a', fazer('outra vez'))]
  expect(await Promise.all(pedidos)).toEqual([resposta, resposta])
})

test('quem desistiu de esperar não deixa trabalho por fazer', async () => {
  const atos = new AtosRecentes()
  const primeira = atos.responder('a', () => Promise.reject(new Error('não deu')))
  // The first act fails, so the second would be next to run; as its caller no longer waits, it
  // ends with `cancelled` and `feito` is never produced.
  const segunda = atos.responder('a', fazer('feito'), () => true)
  // Both are awaited together so that each rejection has a handler by the time it happens.
  await Promise.all([
    expect(primeira).rejects.toThrow('não deu'),
    expect(segunda).rejects.toMatchObject({ code: 'cancelled' }),
  ])
})
