/*
 * Exercises one-time codes end to end: criar issues a code for a contact, conferir trades it for a
 * session token, and sessao turns the token back into the contact. The tests share one server
 * opened at load, and with it one database and one set of attempt counters. A new test therefore
 * needs contacts and networks that are not used elsewhere, or it inherits earlier counts. Where
 * expiry or waiting matters, the test moves the clock instead of sleeping.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { abrirServidorDosTestes } from './paraTestes'

const { codigos, banco, rotinas } = await abrirServidorDosTestes()

const VISITA = { ambiente: 'alfa', finalidade: 'relatorio-da-visita', alvo: 'visita-1' }
const ANA = 'ana@cliente.example'
const RECUSA = 'não confere ou já venceu'
/**
 * Gives a code sure to be wrong: a fixed guess would match by chance when the real code happened
 * to be 000000.
 */
const errado = (codigo: string) => (codigo === '000000' ? '000001' : '000000')

test('o código abre uma sessão só, que diz o contato e só vale no próprio destino', async () => {
  const codigo = await codigos.criar(VISITA, ' Ana@Cliente.example ', '10.0.0.1')
  expect(codigo).toMatch(/^\d{6}$/)
  // The space in the middle and the different spelling of the contact are deliberate: conferir
  // strips whitespace from the code, and the contact is trimmed and lowercased before it is hashed
  // into the id.
  const abrir = () => codigos.conferir(VISITA, ANA, `${codigo.slice(0, 3)} ${codigo.slice(3)}`, 60, '10.0.0.1')
  const tentativas = await Promise.allSettled([abrir(), abrir(), abrir()])
  const tokens = tentativas.flatMap(t => (t.status === 'fulfilled' ? [t.value] : []))
  // The transaction that accepts the code also deletes it, so of three simultaneous calls the
  // other two find nothing to match.
  expect(tokens).toHaveLength(1)
  expect(await codigos.sessao(VISITA, tokens[0]!)).toBe(ANA)
  // Changes one part of the destination at a time, since a session must match all three.
  for (const outro of [{ alvo: 'visita-2' }, { ambiente: 'beta' }, { finalidade: 'assinatura' }])
    await expect(codigos.sessao({ ...VISITA, ...outro }, tokens[0]!)).rejects.toThrow('venceu')

  const guardado = JSON.stringify([await banco.buscar('codigos_publicos'), await banco.buscar('sessoes_por_codigo')])
  expect(guardado).not.toContain(tokens[0])
  expect(guardado).not.toContain(codigo)
})

test('depois de cinco erros, mesmo ao mesmo tempo, nem o código certo abre; um novo abre', async () => {
  const codigo = await codigos.criar(VISITA, 'bia@cliente.example', '10.0.0.2')
  const tentar = (digitado: string) => codigos.conferir(VISITA, 'bia@cliente.example', digitado, 60, '10.0.0.2')
  // Each wrong guess adds one to the stored count inside a transaction, so five at once still add
  // up to 5 and the code is spent.
  await Promise.allSettled(Array.from({ length: 5 }, () => tentar(errado(codigo))))
  await expect(tentar(codigo)).rejects.toThrow(RECUSA)
  // A new code overwrites the same document with the error count back at 0.
  const novo = await codigos.criar(VISITA, 'bia@cliente.example', '10.0.0.2')
  expect(await tentar(novo)).toBeTruthy()
})

test('o código vencido, trocado por outro ou de outro contato é recusado como o que nunca existiu', async () => {
  const antigo = await codigos.criar(VISITA, 'caio@cliente.example', '10.0.0.3')
  const [guardado] = await banco.buscar('codigos_publicos', {
    filtros: [['contato', '==', 'caio@cliente.example']],
  })
  const caminho = `codigos_publicos/${guardado!.id}`
  const abrir = (contato: string, codigo: string) => codigos.conferir(VISITA, contato, codigo, 60, '10.0.0.3')
  await expect(abrir('ninguem@cliente.example', antigo)).rejects.toThrow(RECUSA)
  // Moves the expiry into the past directly in the database, so no clock has to be faked here.
  await banco.atualizar(caminho, { ate: Date.now() - 1 })
  await expect(abrir('caio@cliente.example', antigo)).rejects.toThrow(RECUSA)
  // The refused attempt above wrote the same expiry back, so the document is still overdue and the
  // cleanup must remove it.
  await rotinas.rodar('esquecerLinks')
  expect(await banco.ler(caminho)).toBeNull()
})

test('encerrar derruba a sessão de um contato, ou as de todos', async () => {
  const destino = { ...VISITA, alvo: 'visita-3' }
  const entrar = async (contato: string) =>
    codigos.conferir(destino, contato, await codigos.criar(destino, contato, '10.0.0.4'), 60, '10.0.0.4')
  const davi = await entrar('davi@cliente.example')
  const eva = await entrar('eva@cliente.example')
  await codigos.encerrar(destino, 'davi@cliente.example')
  await expect(codigos.sessao(destino, davi)).rejects.toThrow('venceu')
  expect(await codigos.sessao(destino, eva)).toBe('eva@cliente.example')
  // Without a contact, the codes and sessions of the whole destination go, which is why this test
  // has a target of its own.
  await codigos.encerrar(destino)
  await expect(codigos.sessao(destino, eva)).rejects.toThrow('venceu')
})

test('pedir códigos sem parar cansa: o contato espera, e os outros seguem', async () => {
  const pedir = (contato: string) => codigos.criar(VISITA, contato, '10.0.0.5')
  // Six requests use up the hourly allowance of this contact; the seventh is refused, while
  // another contact on the same network has its own count.
  for (let i = 0; i < 6; i++) await pedir('fabio@cliente.example')
  await expect(pedir('fabio@cliente.example')).rejects.toThrow('Muitas tentativas')
  expect(await pedir('gil@cliente.example')).toBeTruthy()
})

test('vinte códigos errados seguidos fazem esperar cada vez mais pelo seguinte, até se acertar ou se passar um mês', async () => {
  // Fakes Date alone: timers stay real, so asynchronous work does not hang.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // A fresh network for each call keeps the per-network limits out of the way, leaving just the
  // count of consecutive errors under test.
  let rede = 0
  const andar = (horas: number) => vi.setSystemTime(Date.now() + horas * 3_600_000)
  const pedir = () => codigos.criar(VISITA, 'ivo@cliente.example', `10.1.0.${++rede}`)
  const tentar = (codigo: string) => codigos.conferir(VISITA, 'ivo@cliente.example', codigo, 60, `10.1.0.${++rede}`)
  async function errarCinco() {
    const codigo = await pedir()
    // The sixth attempt hits a code already spent by five errors, so it is refused without
    // counting: each round adds exactly 5.
    for (let i = 0; i < 6; i++) await expect(tentar(errado(codigo))).rejects.toThrow(RECUSA)
  }
  for (let i = 0; i < 3; i++) await errarCinco()
  // This round brings the count from 15 to 20, where the first wait of one hour begins.
  await errarCinco()
  // Each round of five doubles the wait: 25 errors give 2 hours, 40 give 16, and 45 would give 32
  // but are capped at 24.
  for (const horas of [1, 2, 4, 8, 16, 24, 24]) {
    // Six minutes before the end, the remaining time is rounded up to one hour, hence the same
    // message for each wait.
    andar(horas - 0.1)
    await expect(pedir()).rejects.toThrow('Peça outro daqui a uma hora.')
    andar(0.1)
    await errarCinco()
  }
  await expect(pedir()).rejects.toThrow('Peça outro daqui a 24 horas.')
  expect(await codigos.criar(VISITA, 'ivo@cliente.example', '10.1.0.1', { semEspera: true })).toBeTruthy()
  andar(24)
  // A correct code deletes the error count, so the three rounds that follow reach 15 and not 75.
  await tentar(await pedir())
  for (let i = 0; i < 3; i++) await errarCinco()
  // Exactly 30 days after the last error the count has lapsed, so the next five make 5; carried
  // over, they would make 20 and block the request.
  andar(30 * 24)
  await errarCinco()
  expect(await pedir()).toBeTruthy()
})

test('quem pede e erra sem parar não fecha a porta ao dono de um contato que qualquer um conhece', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const pedir = (rede: string) => codigos.criar(VISITA, 'noa@cliente.example', rede, { aQualquerUm: true })
  const tentar = (codigo: string, rede: string) => codigos.conferir(VISITA, 'noa@cliente.example', codigo, 60, rede)
  const andar = (minutos: number) => vi.setSystemTime(Date.now() + minutos * 60_000)

  for (let i = 0; i < 6; i++) await pedir('10.3.0.1')
  await expect(pedir('10.3.0.1')).rejects.toThrow('Muitas tentativas')
  // This is the seventh request for the contact across networks, so the code has 12 digits and
  // does not die after five errors.
  const dela = await pedir('10.3.0.2')
  for (let i = 0; i < 30; i++) await expect(tentar('000000', '10.3.0.1')).rejects.toThrow(RECUSA)
  expect(await tentar(dela, '10.3.0.2')).toBeTruthy()

  // De muitas redes: o último código que chegou vale até se poder pedir outro.
  let ultimo = ''
  // Twelve networks exhaust the hourly limit for the contact as a whole, so even a network with
  // requests left is refused.
  for (let i = 0; i < 12; i++) ultimo = await pedir(`10.4.0.${i}`)
  await expect(pedir('10.3.0.2')).rejects.toThrow('Muitas tentativas')
  // A long code lasts 60 minutes, so at 59 it still opens.
  andar(59)
  expect(await tentar(ultimo, '10.3.0.2')).toBeTruthy()

  // Devagar e sem pedir demais, só se adivinha em quatro códigos curtos.
  for (let i = 0; i < 4; i++) {
    const curto = await pedir('10.3.0.3')
    expect(curto).toHaveLength(6)
    for (let vez = 0; vez < 5; vez++) await expect(tentar(errado(curto), '10.3.0.3')).rejects.toThrow(RECUSA)
    // An hour between rounds lets the request counts lapse; only the 20 accumulated errors can
    // make the next code long.
    andar(60)
  }
  expect(await pedir('10.3.0.3')).toHaveLength(12)
})

test('quem pede da mesma rede que o dono, até não se poder mais, deixa-lhe um código que vale enquanto ele espera', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  let ultimo = ''
  for (let i = 0; i < 6; i++)
    ultimo = await codigos.criar(VISITA, 'rui@cliente.example', '10.5.0.1', { aQualquerUm: true })
  // The sixth code is the last this network may request within the hour, so it is a long one; a
  // short code would have expired after 10 minutes.
  vi.setSystemTime(Date.now() + 59 * 60_000)
  expect(await codigos.conferir(VISITA, 'rui@cliente.example', ultimo, 60, '10.5.0.1')).toBeTruthy()
})

test('quem pede códigos para a empresa inteira não fica com cinco tentativas fáceis em cada conta', async () => {
  const portal = { ambiente: 'beta', finalidade: 'senha-do-portal', alvo: 'cpf' }
  const pedir = (i: number) => codigos.criar(portal, `pessoa${i}`, `10.6.${i % 100}.1`, { aQualquerUm: true })
  // Os que se acertam não contam: no dia em que todos entram pela primeira vez, cada um recebe o seu, curto.
  await codigos.conferir(portal, 'pessoa0', await pedir(0), 1, '10.6.0.1')
  // The limit is passed only above 200, so the 200th code is still short and the 201st is long.
  for (let i = 1; i <= 200; i++) expect(await pedir(i)).toHaveLength(6)
  expect(await pedir(201)).toHaveLength(12)
})

test('nem quem os pede para muitas empresas, poucos em cada uma', async () => {
  // Spreads 1,000 requests over 20 companies, 50 each: far below the 200 per company, so only the
  // count across companies can trip.
  const pedir = (i: number) =>
    codigos.criar(
      { ambiente: `empresa-${i % 20}`, finalidade: 'senha-de-todas', alvo: 'cpf' },
      `${i}`,
      `10.9.${i % 100}.1`,
      {
        aQualquerUm: true,
      },
    )
  const ate = (n: number) => Array.from({ length: n }, (_, i) => i)
  expect((await Promise.all(ate(1_000).map(pedir))).every(codigo => codigo.length === 6)).toBe(true)
  expect(await pedir(1_000)).toHaveLength(12)
})

test('os pedidos calados de uma finalidade não se notam no que se responde noutra', async () => {
  const senha = { ambiente: '', finalidade: 'senha', alvo: 'senha' }
  // From the seventh request on this contact is refused, and the catch ignores it; the network's
  // requests are counted separately for each purpose.
  for (let i = 0; i < 61; i++)
    await codigos.criar(senha, 'eva@cliente.example', '10.7.0.1', { aQualquerUm: true }).catch(() => {})
  expect(await codigos.criar(VISITA, 'gil@cliente.example', '10.7.0.1')).toBeTruthy()
})

test('errar onde não há código por adivinhar não faz o dono do contato esperar', async () => {
  const errar = (i: number) => codigos.conferir(VISITA, 'lia@cliente.example', 'errado', 60, `10.2.0.${i}`)
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // With a code in play, 25 errors would mean a two-hour wait; with none to guess, they are not
  // charged to the contact.
  for (let i = 0; i < 25; i++) {
    await expect(errar(i)).rejects.toThrow(RECUSA)
    vi.setSystemTime(Date.now() + 11 * 60_000)
  }
  expect(await codigos.criar(VISITA, 'lia@cliente.example', '10.2.0.1')).toBeTruthy()
})

test('quem troca de endereço dentro da própria rede IPv6 não ganha tentativas novas', async () => {
  // Each guess aims at another target and comes from another address under the same prefix, so
  // only the count per network can stop it.
  const adivinhar = (i: number, rede: string) =>
    codigos.conferir({ ...VISITA, alvo: `visita-${i}` }, ANA, '000000', 60, `${rede}::${i.toString(16)}`)
  for (let i = 1; i <= 60; i++) await expect(adivinhar(i, '2804:14c:1:2')).rejects.toThrow(RECUSA)
  await expect(adivinhar(61, '2804:14c:1:2')).rejects.toThrow('Muitas tentativas')
  await expect(adivinhar(61, '2804:14c:1:3')).rejects.toThrow(RECUSA)
})

test('sessenta erros de um vizinho não fecham a porta a quem pediu o código na mesma rede, e não lhe abrem os de fora', async () => {
  const [posto, fora] = ['10.8.0.1', '10.8.0.2']
  const pedir = (quem: string, rede: string) =>
    codigos.criar({ ...VISITA, alvo: quem }, quem, rede, { aQualquerUm: true })
  const abrir = (quem: string, codigo: string, rede: string) =>
    codigos.conferir({ ...VISITA, alvo: quem }, quem, codigo, 60, rede)
  // Na troca de turno, oitenta pessoas pedem o seu na rede do posto.
  const doPosto: string[] = []
  for (let i = 0; i < 80; i++) doPosto.push(await pedir(`guarda-${i}`, posto))
  const deFora = await pedir('de-fora', fora)
  for (let i = 0; i < 60; i++) await expect(abrir(`ninguem-${i}`, '000000', posto)).rejects.toThrow(RECUSA)
  // Past 60 errors a network can open only codes it requested itself, so even the right code fails
  // here. These refusals leave the code's error count alone, and it still opens from its own
  // network.
  for (let i = 0; i < 6; i++) await expect(abrir('de-fora', deFora, posto)).rejects.toThrow('Muitas tentativas')
  expect(await abrir('de-fora', deFora, fora)).toBeTruthy()
  // Costs this code one of its five errors, so it must still open in the loop below.
  await expect(abrir('guarda-0', errado(doPosto[0]!), posto)).rejects.toThrow('Muitas tentativas')
  for (const [i, codigo] of doPosto.entries()) expect(await abrir(`guarda-${i}`, codigo, posto)).toBeTruthy()
})

test('o erro também se grava onde não há código: pela demora, um estranho saberia quem pode pedir um', async () => {
  // Sums errors over the whole collection, because a miss without a code is recorded in a document
  // belonging to the network, not to the contact.
  const erros = async () => (await banco.buscar<{ erros: number }>('codigos_publicos')).reduce((n, c) => n + c.erros, 0)
  await codigos.criar(VISITA, 'hugo@cliente.example', '10.0.0.6')
  for (const contato of ['hugo@cliente.example', 'quem-nao-pode@cliente.example']) {
    const antes = await erros()
    await expect(codigos.conferir(VISITA, contato, 'errado', 60, '10.0.0.6')).rejects.toThrow(RECUSA)
    expect(await erros()).toBe(antes + 1)
  }
})
