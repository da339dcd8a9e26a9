/*
 * Runs the term against a test server, from closing the night to signing, annulling and printing,
 * with some tests of the pure functions in between. The server tests share data and depend on
 * their order: the first creates event `n` and signs it for the venue, the second signs it for the
 * company, and a later one copies it into `m1` and `m2`. The last test reads `m1` as the previous
 * one left it, with both signatures annulled.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import type { Busca } from '@nuvem/servidor/banco'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { DesenhoDaAssinatura, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { blocoDaAssinaturaDaEmpresa } from './assinaturaDaEmpresa'
import { equipeNoTermo, type TermoDoEvento, termoDaNoite } from './dadosDoTermo'
import { montarTermoDoEvento, nomeDoPdfDoTermo } from './papelDoTermo'
import { protocoloDeIntegridade } from './protocoloDeIntegridade'
import { guardarEquipesAssinadas } from './servidor/guardarEquipesAssinadas'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
/**
 * Two roles are needed because annulling the company's signature is reserved to the Admin, and the
 * operational one has to be seen failing.
 */
const admin = await abrirPagina(servidor, 'Admin')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([admin.fechar(), operacao.fechar()]))

const agir = noServidor<typeof import('./servidor/acaoDoTermo.funcao')>('acaoDoTermo', { nuvem: admin.nuvem })
/**
 * Called from the operational user's page, though what opens the term is the token in the request.
 */
const publico = noServidor<typeof import('./servidor/termoDoEvento.funcao')>('termoDoEvento', { nuvem: operacao.nuvem })
const noite = () => banco.ler<Evento>(`${RAIZ}/eventos/n`)
const RUBRICA =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
/**
 * Lacks `visto` on purpose: the tests add it when the signature should pass, and leave it out to
 * see the public page refuse.
 */
const daCasa = { nome: 'Rita Lopes', cargo: 'Gerente', rubrica: RUBRICA }

test('a casa assina uma vez, pelo link; anulada, o link antigo morre', async () => {
  await banco.gravar(`${RAIZ}/eventos/n`, {
    nome: '',
    localId: 'l',
    localNome: 'Clube',
    clienteId: null,
    data: '2026-10-20',
    status: 'Confirmado',
    horaInicio: '22:00',
    horaFim: '04:00',
    vagas: [{ funcao: 'Vigilante', quantidade: 1 }],
    escalados: [],
  })
  // One guard at 25000 makes the whole total, so the sums expected below can be read straight from
  // `cobradoCentavos`.
  await banco.gravar(`${RAIZ}/eventos_valores/n`, {
    vagas: [{ i: 0, funcao: 'Vigilante', diariaCentavos: 100, cobradoCentavos: 25000 }],
  })
  // 01:00 UTC on the 21st is 22:00 on the 20th in local time, which is what the printed term
  // shows. The tag in the name is there to prove that the printed page escapes it.
  const presenca = {
    eventoId: 'n',
    prestadorId: 'ana',
    prestadorNome: 'Ana <b>',
    funcao: 'Vigilante',
    entradaEm: '2026-10-21T01:00:00Z',
  }
  // No exit time but a justification: the term should count this person as an exception and tell
  // the public page just that a justification exists, not its text.
  await banco.gravar(`${RAIZ}/eventos_presencas/n__ana`, { ...presenca, saidaEm: null, saidaJustificada: 'foi embora' })
  await expect(agir({ eventoId: 'n', pedido: { acao: 'linkDaCasa' } })).rejects.toThrow('Encerre o evento antes')

  // Only `encerradoEm` is set and the status stays "Confirmado", so finding "Encerrado" further
  // down proves that signing wrote it.
  await banco.mesclar(`${RAIZ}/eventos/n`, { encerradoEm: '2026-10-21T08:00:00Z' })
  const { token = '' } = await agir({ eventoId: 'n', pedido: { acao: 'linkDaCasa' } })
  // A second request must not break the link already sent.
  expect((await agir({ eventoId: 'n', pedido: { acao: 'linkDaCasa' } })).token).toBe(token)
  const link = { orgId: 'alfa', eventoId: 'n', token, ponta: 'casa' as const }
  expect(await publico(link)).toMatchObject({
    equipe: [{ saidaJustificada: true }],
    resumo: { totalGeralCentavos: 25000 },
  })
  // The wrong token and the wrong tenant have to give the same code, so the answer doesn't tell
  // which part was wrong.
  await expect(publico({ ...link, token: `${token}x` })).rejects.toMatchObject({ code: 'not-found' })
  await expect(publico({ ...link, orgId: 'beta' })).rejects.toMatchObject({ code: 'not-found' })

  const { hash } = await publico(link)
  // The price changes while the page is open. The protocol covers the event's id, its date and the
  // attendances, not money, so the hash stays equal and it is the total, 25000 against 30000, that
  // stops the signature.
  const preco = { vagas: [{ i: 0, funcao: 'Vigilante', diariaCentavos: 100, cobradoCentavos: 30000 }] }
  await banco.mesclar(`${RAIZ}/eventos_valores/n`, preco)
  const lida = { ...daCasa, visto: { hash, totalCentavos: 25000 } }
  await expect(publico({ ...link, assinatura: lida })).rejects.toThrow('mudou enquanto você lia')
  // The same hash with the new total is what a reader who reloaded the page would send.
  const visto = { hash, totalCentavos: 30000 }
  // Sem dizer o que leu, ou com um desenho que não se abre, ninguém assina.
  await expect(publico({ ...link, assinatura: daCasa as never })).rejects.toMatchObject({ code: 'invalid-argument' })
  const semDesenho = { ...daCasa, rubrica: 'data:image/png;base64,' }
  const recusa = 'não chegou inteira'
  await expect(publico({ ...link, assinatura: { ...semDesenho, visto } })).rejects.toThrow(recusa)
  // The coordination's path sends no `visto`, so it gets past that check and is refused by the
  // drawing. The successful signature below also shows that these refusals left nothing half
  // signed.
  await expect(
    agir({ eventoId: 'n', pedido: { acao: 'assinarPelaCasa', documento: '', ...semDesenho } }),
  ).rejects.toThrow(recusa)
  const assinado = await publico({ ...link, assinatura: { ...daCasa, visto } })
  expect(assinado.resumo).toMatchObject({ totalGeralCentavos: 30000 })
  // The total accepted at signing is stored with the values, apart from the event.
  expect(await banco.ler(`${RAIZ}/eventos_valores/n`)).toMatchObject({
    assinaturaResumo: { totalGeralCentavos: 30000 },
  })
  // A second signature is refused although the same link still opens the term for reading, as the
  // calls below rely on.
  await expect(publico({ ...link, assinatura: { ...daCasa, visto } })).rejects.toThrow('já foi assinado')
  const via = montarTermoDoEvento(assinado, { suaVia: true })
  expect(via).toContain('Ana &lt;b&gt;')
  expect(via).toContain(assinado.hash)
  expect(via).toContain('sem preenchimento manual, exceto para 1 pessoa(s), com a saída justificada pela coordenação.')
  const guardado = await noite()
  expect(guardado).toMatchObject({
    status: 'Encerrado',
    assinaturaLocal: { nome: 'Rita Lopes', totalConferido: 1, hash: assinado.hash },
  })
  // The event must not carry the image, which lives in `eventos_assinaturas`.
  expect(JSON.stringify(guardado)).not.toContain('data:image')

  // O tablet sem rede conta depois quem também trabalhou: o papel assinado fica como estava, e diz quem lhe falta.
  const criadoEm = new Date(Date.now() + 1)
  // Rui has the same entry time as Ana, so the hour can't show that he came later; his `criadoEm`,
  // set one millisecond ahead of now, falls after the signature.
  await banco.gravar(`${RAIZ}/eventos_presencas/n__rui`, {
    ...presenca,
    prestadorId: 'rui',
    prestadorNome: 'Rui',
    criadoEm,
  })
  const comFalta = await publico(link)
  // Team and protocol stay those of one person although two attendances now exist; Rui is listed
  // apart.
  expect(comFalta).toMatchObject({ equipe: assinado.equipe, hash: assinado.hash, chegaramDepois: [{ nome: 'Rui' }] })
  expect(montarTermoDoEvento(comFalta)).toContain('não está no que a casa assinou: Rui (Vigilante, entrada às 22:00).')

  // O check-out que só agora chega também não muda o que se assinou, ainda que antes de a equipe se guardar com o desenho.
  const casa = { filtros: [['ponta', '==', 'casa']] } satisfies Busca
  const [desenho] = await banco.buscar<DesenhoDaAssinatura>(`${RAIZ}/eventos_assinaturas`, casa)
  const { equipe, id: doDesenho, ...deAntes } = desenho!
  // Writes the drawing back without its team, the state of a term signed before teams were stored.
  await banco.gravar(`${RAIZ}/eventos_assinaturas/${doDesenho}`, deAntes)
  // Leaving Rui out, the protocol recomputed from the attendances equals the signed one, so the
  // team can be restored exactly. This has to run before Ana's exit changes below, or the codes
  // would differ.
  await guardarEquipesAssinadas(banco)
  expect(await banco.ler(`${RAIZ}/eventos_assinaturas/${doDesenho}`)).toEqual(desenho)
  // 07:10 UTC is 04:10 local. The signed team keeps her without an exit, and the new time shows up
  // in the "Agora" note.
  await banco.mesclar(`${RAIZ}/eventos_presencas/n__ana`, { saidaEm: '2026-10-21T07:10:00Z' })
  const comSaida = await publico(link)
  expect(comSaida).toMatchObject({ equipe: assinado.equipe, hash: assinado.hash })
  expect(montarTermoDoEvento(comSaida)).toContain('Agora: Ana &lt;b&gt; (Vigilante, 22:00 → 04:10).')

  // A ficha que se juntou a outra só lhe muda o nome.
  await banco.mesclar(`${RAIZ}/eventos_presencas/n__ana`, { saidaEm: null, prestadorNome: 'Ana Reis', cpf: '1' })
  expect(await publico(link)).toMatchObject({ equipe: assinado.equipe, mudaramDepois: [] })

  // Annulling issues another token, so the link used throughout this test has to stop opening,
  // even for reading.
  await agir({ eventoId: 'n', pedido: { acao: 'anularDaCasa', motivo: 'nome errado' } })
  await expect(publico(link)).rejects.toMatchObject({ code: 'not-found' })
  expect(await noite()).toMatchObject({
    assinaturaLocal: null,
    assinaturasAnuladas: [{ motivo: 'nome errado', assinatura: { nome: 'Rita Lopes' } }],
  })
})

test('o link da empresa serve uma vez, e o banco só guarda o resumo dele', async () => {
  // Relies on the night closed by the previous test; the venue's annulled signature doesn't stop
  // the company from signing.
  const { token = '' } = await agir({ eventoId: 'n', pedido: { acao: 'linkDaEmpresa' } })
  // The token is handed over once in the reply, and searching the whole stored event must not find
  // it.
  expect(JSON.stringify(await noite())).not.toContain(token)
  const { linkEmpresaAte } = await agir({ eventoId: 'n', pedido: { acao: 'ler' } })
  // Reading returns the expiry while the link is valid and unsigned, not the token.
  expect(Date.parse(linkEmpresaAte!)).toBeGreaterThan(Date.now())
  const link = { orgId: 'alfa', eventoId: 'n', token, ponta: 'empresa' as const }
  const { hash, resumo } = await publico(link)
  const visto = { hash, totalCentavos: resumo!.totalGeralCentavos }
  const { assinaturaEmpresa } = await publico({ ...link, assinatura: { ...daCasa, visto } })
  expect(assinaturaEmpresa).toMatchObject({ origem: 'link', rubricaDataUrl: RUBRICA })
  // Unlike the venue's link, the company's can't be used to fetch a copy afterwards, because
  // signing clears its hash.
  await expect(publico(link)).rejects.toMatchObject({ code: 'not-found' })
  const anular = noServidor<typeof import('./servidor/acaoDoTermo.funcao')>('acaoDoTermo', { nuvem: operacao.nuvem })
  // The reason is long enough to be accepted, so what refuses the request is the role.
  await expect(
    anular({ eventoId: 'n', pedido: { acao: 'anularDaEmpresa', motivo: 'engano meu' } }),
  ).rejects.toMatchObject({ code: 'permission-denied' })
})

test('o termo só diz que a câmera reconheceu quem ela reconheceu, e o assinado fica à letra', () => {
  const evento = { id: 'e', data: '2026-10-20' } as Evento
  const emitente = { emissora: { id: null, nome: 'Alfa', cnpj: '', endereco: '' }, cor: '', logo: null }
  const passou = (i: number, mais: Partial<PresencaDeEvento>) =>
    ({ prestadorNome: `P${i}`, funcao: 'Copa', entradaEm: `2026-10-21T01:0${i}:00Z`, saidaEm: 'x', ...mais }) as never
  // Five check-ins by CPF and one exit by CPF make the 6 people expected below, P7 makes the 1
  // entered by the coordination, and P8 has no exception.
  const presencas = [
    ...[1, 2, 3, 4, 5].map(i => passou(i, { checkinPorCpf: true })),
    passou(6, { saidaPorCpf: true }),
    passou(7, { lancadaPelaCoordenacao: true }),
    passou(8, {}),
  ]
  // Captures what follows the fixed phrase up to the last full stop before the next tag, so the
  // exceptions can be compared word for word.
  const ressalva = (termo: TermoDoEvento) => /sem preenchimento manual([^<]*)\./.exec(montarTermoDoEvento(termo))?.[1]
  expect(ressalva(termoDaNoite(evento, presencas, emitente))).toBe(
    ', exceto para 6 pessoa(s), que digitaram o CPF e foram fotografadas, e para 1 pessoa(s), com o horário lançado pela coordenação',
  )
  // From index 7 on only P8 remains, so the sentence must end without any exception.
  expect(ressalva(termoDaNoite(evento, presencas.slice(7), emitente))).toBe('')

  // A casa assinou um papel que ainda não o dizia de quem digitou o CPF.
  const assinada = equipeNoTermo(presencas).map(({ semORosto, ...pessoa }) => pessoa)
  // Without `semORosto` in the signed team, the exception for the 6 people disappears and the
  // coordination's one stays. The attendances now hold that detail, yet it must not be reported as
  // a later change.
  const termo = termoDaNoite(evento, presencas, emitente, assinada)
  expect(ressalva(termo)).toBe(', exceto para 1 pessoa(s), com o horário lançado pela coordenação')
  expect(termo.mudaramDepois).toEqual([])
})

test('o protocolo é o da equipe, em qualquer ordem, e muda com qualquer horário', () => {
  const [a, b] = ['a', 'b'].map(prestadorId => ({ prestadorId, entradaEm: 'x', saidaEm: null }))
  const evento = { id: 'e', data: '2026-10-20' }
  const codigo = protocoloDeIntegridade(evento, [a!, b!])
  // Two sums are joined, one of the text and one of it reversed, giving 16 upper-case hexadecimal
  // digits.
  expect(codigo).toMatch(/^[0-9A-F]{16}$/)
  // The entries are sorted before summing, so the order in which the database returns them doesn't
  // matter.
  expect(protocoloDeIntegridade(evento, [b!, a!])).toBe(codigo)
  // Changing one person's exit from null to a value is enough to give another code.
  expect(protocoloDeIntegridade(evento, [a!, { ...b!, saidaEm: 'y' }])).not.toBe(codigo)
})

test('o PDF do termo tem o nome da casa, sem acento nem pontuação', () =>
  expect(nomeDoPdfDoTermo({ localNome: 'Bar São João!', data: '2026-11-15' })).toBe(
    'termo-bar-sao-joao-2026-11-15.pdf',
  ))

test('a linha da empresa diz em nome de quem se assinou', () => {
  const assinatura = { nome: 'Zé Sá', cargo: 'Coordenador do evento', em: '', origem: 'padrao' as const }
  expect(blocoDaAssinaturaDaEmpresa(assinatura, 'Serviços')).toMatchObject({
    cargo: 'Coordenador do evento — pela Serviços',
    detalhes: ['Assinado assinatura-padrão'],
  })
  expect(blocoDaAssinaturaDaEmpresa(null, ' ').rotuloVazio).toBe('Pela contratada')
})

test('o termo assinado continua a dizer a empresa que o assinou, ainda que os eventos passem a outra do grupo', async () => {
  const emite = (id: string) => banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: id })
  await banco.gravar(`${RAIZ}/empresas/a`, { nome: 'Alfa Ltda.', cnpj: '11.222.333/0001-81', endereco: 'Rua A, 1' })
  await banco.gravar(`${RAIZ}/empresas/b`, { nome: 'Beta S.A.', cnpj: '11.444.777/0001-61' })
  // Copies event `n` without its id and with both signatures cleared. `encerradoEm` comes along,
  // so the copies are already closed and can be signed.
  const { id: _, ...deAntes } = (await noite())!
  const aberta = { ...deAntes, assinaturaLocal: null, assinaturaEmpresa: null }
  const quemEmite = async (eventoId: string) => {
    const { termo } = await agir({ eventoId, pedido: { acao: 'ler' } })
    // Looks in the printed term for whichever of the two company names appears first.
    return montarTermoDoEvento(termo!).match(/Alfa Ltda\.|Beta S\.A\./)?.[0]
  }
  const casa = { acao: 'assinarPelaCasa' as const, documento: '', ...daCasa }
  const empresa = { acao: 'assinarPelaEmpresa' as const, ...daCasa }
  // Both orders are tried because either side's drawing can be the one that fixes the issuer.
  for (const [eventoId, primeira, segunda] of [
    ['m1', casa, empresa],
    ['m2', empresa, casa],
  ] as const) {
    await banco.gravar(`${RAIZ}/eventos/${eventoId}`, aberta)
    await emite('a')
    await agir({ eventoId, pedido: primeira })
    // The issuer changes between the two signatures. The second drawing is stored with the issuer
    // of the assembled term, which the first signature already fixed, so both sides name the same
    // company.
    await emite('b')
    expect(await quemEmite(eventoId)).toBe('Alfa Ltda.')
    await agir({ eventoId, pedido: segunda })
    expect(await quemEmite(eventoId)).toBe('Alfa Ltda.')
  }
  // Anuladas as duas, assina-se de novo pela que hoje emite.
  for (const acao of ['anularDaCasa', 'anularDaEmpresa'] as const)
    await agir({ eventoId: 'm1', pedido: { acao, motivo: 'outra empresa' } })
  // The old drawings still exist, but no signature in force points to them, so the issuer is read
  // from the configuration again.
  expect(await quemEmite('m1')).toBe('Beta S.A.')
})

test('sem empresa escolhida, o termo diz o CNPJ e o endereço da única ativa; havendo duas, não adivinha', async () => {
  await banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: '' })
  const emissora = async () => (await agir({ eventoId: 'm1', pedido: { acao: 'ler' } })).termo?.emissora
  // `m1` has no signature in force after the previous test, so no drawing fixes the issuer. With
  // both companies active and none chosen, the term leaves the registration blank.
  expect(await emissora()).toMatchObject({ id: null, cnpj: '' })
  // Deactivating one leaves a single active company, and the term then takes its details without
  // it being chosen.
  await banco.mesclar(`${RAIZ}/empresas/b`, { ativo: false })
  expect(await emissora()).toEqual({
    id: 'a',
    nome: 'Alfa Ltda.',
    cnpj: '11.222.333/0001-81',
    endereco: 'Rua A, 1',
  })
})
