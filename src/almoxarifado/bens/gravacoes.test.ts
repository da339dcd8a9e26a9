/*
 * Runs writes of goods and their events against a test server, and checks what is stored, what is
 * refused and what the triggers and routines derive. A typical case registers a good together with
 * its entry event, sends further events as a screen or a late phone would, then reads the good
 * back once the triggers have settled. The server, the seeded person and post, and the signed-in
 * profile are shared by the whole file. Each test therefore uses ids of its own for its goods, and
 * the later ones that depend on a profile sign in again before relying on it.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { termoDaEntregaFeita } from '../patrimonio/ficha/termoDaEntregaFeita'
import { gravarRegras, regrasDoPatrimonio } from '../patrimonio/regrasDoPatrimonio'
import type { Ativo, ConfigDoPatrimonio, EventoDoAtivo, LugarDoBem } from '../tipos'
import { montarEventoDoAtivo } from './montarEvento'
import { agoraNaVidaDoBem, registrarEventoDoAtivo } from './registrarEvento'
import { lugarAlmoxarifado } from './vocabulario'

/**
 * Awaited at module level, so the session exists before the seeding below and before any test
 * starts. Tests that don't sign in themselves run as Operacional.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos, rotinas } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
/**
 * Meant for toMatchObject: only the code is compared, and a substring is enough, so a prefix
 * before permission-denied does no harm.
 */
const NEGADO = { code: expect.stringContaining('permission-denied') }

// Events below point at these two records. The client c1 on the post is what a good placed there
// is expected to inherit.
await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
const ANA: LugarDoBem = { tipo: 'pessoa', id: 'ana', nome: 'Ana' }
const PORTARIA: LugarDoBem = { tipo: 'posto', id: 'p1', nome: 'Portaria' }

/**
 * Where a good is and its state are written by triggers after the event, so reading without this
 * wait could see the good before its last move. The non-null assertion checks nothing at run time:
 * a missing good only shows up in the caller's expectations.
 */
const ler = async (id: string): Promise<Ativo> => {
  await gatilhos.esperar()
  return (await banco.ler<Ativo>(`${RAIZ}/ativos/${id}`))!
}

/**
 * The patrimonio comes from the id, so different ids never clash. Later fields win, which lets a
 * test force a duplicate.
 */
const bem = (id: string, campos: Partial<Ativo> = {}): Ativo => ({
  id,
  patrimonio: `T-${id}`,
  categoria: 'Rádio HT',
  clienteId: null,
  ...campos,
})
/**
 * The third argument exists so that a test can try two entries for one good; by default the id
 * follows the good's, as in entrada-r1.
 */
const entrada = (ativo: Ativo, destino = lugarAlmoxarifado, id = `entrada-${ativo.id}`) => ({
  name: 'ativos_eventos',
  id,
  criar: true,
  data: montarEventoDoAtivo(ativo, { tipo: 'entrada', destino }, null, new Date().toISOString()),
})
/**
 * The id becomes the document key and is left out of the data. With derivadoEm null the good
 * starts as not yet derived, which the first test relies on when it expects a value there.
 */
const registro = ({ id, ...data }: Ativo) => ({ name: 'ativos', id, criar: true, data: { ...data, derivadoEm: null } })

/**
 * Both documents go in one batch because a good without its entry is refused, as the r2 case
 * shows. An omitted destino reaches entrada as undefined, so its default, the warehouse, applies.
 */
async function cadastrar(id: string, destino?: LugarDoBem): Promise<Ativo> {
  const ativo = bem(id)
  await gravarEmLote([registro(ativo), entrada(ativo, destino)])
  return ler(id)
}

test('um bem nasce com a entrada dele, e é dela que o servidor tira onde ele está', async () => {
  // Nothing here sets estado, posseId or clienteId to these values: they must come from the entry
  // into Portaria, whose post p1 belongs to c1.
  const ativo = await cadastrar('r1', PORTARIA)
  expect(ativo).toMatchObject({ estado: 'em-uso', posseId: 'p1', postoBaseId: 'p1', clienteId: 'c1' })
  expect(ativo.derivadoEm).toBeTruthy()
  // Quem só alcança aquele cliente, ou aquele posto, lê também a história do bem.
  expect(await banco.ler(`${RAIZ}/ativos_eventos/entrada-r1`)).toMatchObject({ clienteDoBem: 'c1', postoDoBem: 'p1' })

  // Every attempt with r2 must fail as a whole, which is why the same id can be tried three times:
  // with no entry, with two entries, and with a patrimonio already taken.
  const outro = bem('r2')
  await expect(gravarEmLote([registro(outro)])).rejects.toMatchObject(NEGADO)
  await expect(
    gravarEmLote([registro(outro), entrada(outro), entrada(outro, PORTARIA, 'mais-uma')]),
  ).rejects.toMatchObject(NEGADO)
  // Carries T-r1, the number of the good registered above. This refusal is recognised by its
  // message, not by the permission code.
  const repetido = bem('r2', { patrimonio: ativo.patrimonio })
  await expect(gravarEmLote([registro(repetido), entrada(repetido)])).rejects.toThrow('já é de outro bem')

  // A descriptive field may be changed directly, while state, number and holder may not. The three
  // are tried one at a time, so that one refusal can't hide another being let through.
  await updateItem('ativos', 'r1', { marca: 'Sul' })
  for (const campos of [{ estado: 'disponivel' }, { patrimonio: 'X' }, { posseId: 'ana' }])
    await expect(updateItem('ativos', 'r1', campos)).rejects.toMatchObject(NEGADO)
})

test('o posto que passa a outro cliente leva os bens que lá estão, com a história deles', async () => {
  // A post of its own, because changing the client of p1 would alter what the other tests expect
  // from Portaria.
  await banco.gravar(`${RAIZ}/postos/garagem`, { nome: 'Garagem', clienteId: 'c1' })
  expect(await cadastrar('r30', { tipo: 'posto', id: 'garagem', nome: 'Garagem' })).toMatchObject({ clienteId: 'c1' })
  // Only the post is written. The good and its entry event must both move from c1 to c2 by
  // themselves, and the ler that follows also gives the triggers time to reach the event read
  // after it.
  await banco.atualizar(`${RAIZ}/postos/garagem`, { clienteId: 'c2' })
  expect(await ler('r30')).toMatchObject({ clienteId: 'c2', posseId: 'garagem' })
  expect(await banco.ler(`${RAIZ}/ativos_eventos/entrada-r30`)).toMatchObject({ clienteDoBem: 'c2' })
})

test('o acontecimento leva o nome e a hora do servidor, e não muda mais', async () => {
  const ativo = await cadastrar('r3')
  // One year ahead: 365 days of 86,400,000 ms. Together with the author Outro, it makes the event
  // claim both a time and a name that the server must not keep.
  const adiantado = new Date(Date.now() + 365 * 86_400_000).toISOString()
  const evento = montarEventoDoAtivo(ativo, { tipo: 'entrega', destino: ANA }, { uid: 'x', nome: 'Outro' }, adiantado)
  // Sent with setItem and not registrarEventoDoAtivo, so that the made-up author and time reach
  // the server as they are.
  await setItem('ativos_eventos', 'adiantado', evento)
  const guardado = await banco.ler<EventoDoAtivo>(`${RAIZ}/ativos_eventos/adiantado`)
  expect(guardado).toMatchObject({ registradoPorUid: servidor.uids.Operacional })
  // The second of slack absorbs small differences between clock readings, yet is far too little to
  // let the claimed year through.
  expect(Date.parse(guardado!.quando)).toBeLessThan(Date.now() + 1_000)
  await expect(updateItem('ativos_eventos', 'adiantado', { observacao: 'x' })).rejects.toMatchObject(NEGADO)

  // No signature was sent with the handover, hence termoAssinado false.
  const comAna = await ler('r3')
  expect(comAna).toMatchObject({ posseId: 'ana', termoAssinado: false })
  // Each of these is wrong for a good that is with Ana, or for this profile: a person who doesn't
  // exist, a return to a person, a repair sent to a post, a second entry, a write-off by
  // Operacional, and the reversal of the entry itself.
  const recusados = [
    { tipo: 'entrega', destino: { ...ANA, id: 'ninguem' } },
    { tipo: 'devolucao', destino: ANA },
    { tipo: 'manutencao-envio', destino: PORTARIA },
    { tipo: 'entrada', destino: PORTARIA },
    { tipo: 'baixa', motivo: 'perda' },
    { tipo: 'estorno', estornaEventoId: 'entrada-r3' },
  ] as const
  // One after the other against the same comAna. Since none may be stored, that snapshot stays
  // current for all six.
  for (const dados of recusados) await expect(registrarEventoDoAtivo(comAna, dados, null)).rejects.toMatchObject(NEGADO)

  // Undoing the handover puts the good back where the entry left it. A second reversal of the same
  // event is refused with a message of its own.
  const estorno = { tipo: 'estorno', estornaEventoId: 'adiantado' } as const
  await registrarEventoDoAtivo(comAna, estorno, null)
  expect(await ler('r3')).toMatchObject({ posseTipo: 'almoxarifado', estado: 'disponivel' })
  await expect(registrarEventoDoAtivo(comAna, estorno, null)).rejects.toThrow('Este registro já foi estornado')
})

test('a entrega assinada guarda o texto que se assinou, e a sala em que o bem estava não vai com ele', async () => {
  await cadastrar('r20', PORTARIA)
  await updateItem('ativos', 'r20', { localDetalhado: 'Sala 3, 2º andar' })
  // A count doesn't move the good, so the room must survive it; the handover further down must
  // empty it.
  await registrarEventoDoAtivo(await ler('r20'), { tipo: 'contagem' }, null)
  const naSala = await ler('r20')
  expect(naSala.localDetalhado).toBe('Sala 3, 2º andar')

  // Set before the handover and replaced after it. The event has to keep the first text, the one
  // that was on screen when Ana signed.
  await banco.mesclar(`${RAIZ}/config/patrimonio`, { termoTexto: 'Devolvo o rádio ao sair.' })
  const entrega = { tipo: 'entrega', destino: ANA, assinaturaDataUrl: assinaturaDeExemplo('Ana') } as const
  const id = await registrarEventoDoAtivo(naSala, entrega, null)
  expect(await ler('r20')).toMatchObject({ posseId: 'ana', localDetalhado: '' })
  await banco.mesclar(`${RAIZ}/config/patrimonio`, { termoTexto: 'Autorizo o desconto em folha.' })
  const evento = (await banco.ler<EventoDoAtivo>(`${RAIZ}/ativos_eventos/${id}`))!
  const config = await banco.ler<ConfigDoPatrimonio>(`${RAIZ}/config/patrimonio`)
  // The config given here already holds the second text, so finding the first one in the term
  // proves that it was read from the event.
  const onde = { ativo: naSala, eventos: [evento], config, marca: { empresa: 'Vigia' }, pessoa: null, foto: null }
  expect(termoDaEntregaFeita(evento, onde)).toMatch(/Devolvo o rádio ao sair\./)
  expect(termoDaEntregaFeita(evento, onde)).not.toContain('Autorizo')
  // A well-formed handover except for a termoTexto chosen by the sender, which must be denied:
  // otherwise anyone could store words that nobody signed.
  const inventado = {
    ...montarEventoDoAtivo(naSala, entrega, null, new Date().toISOString()),
    termoTexto: 'Devo tudo.',
  }
  await expect(setItem('ativos_eventos', 'inventado', inventado)).rejects.toMatchObject(NEGADO)
})

test('a entrega que esperou pela rede entra, ainda que o posto se apagasse ou a ficha se juntasse a outra', async () => {
  // The events below are dated 50, 40, 30, 28 and 20 minutes ago, so each comes later than the one
  // before. Only the ones dated one minute ago stand for a phone that had signal.
  const ativo = await cadastrar('r9')
  const ha = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString()
  // Always built from the good as first registered, like a phone that has seen nothing since. The
  // kind follows the destination: a person gets an entrega, a post a transferencia.
  const mandar = (id: string, destino: LugarDoBem, minutos: number) => {
    const tipo = destino.tipo === 'pessoa' ? 'entrega' : 'transferencia'
    return setItem('ativos_eventos', id, montarEventoDoAtivo(ativo, { tipo, destino }, null, ha(minutos)))
  }
  // No post with the id apagado was ever stored. The same move is denied when one minute old and
  // accepted when 50 minutes old.
  const doca: LugarDoBem = { tipo: 'posto', id: 'apagado', nome: 'Doca' }
  await expect(mandar('com-sinal', doca, 1)).rejects.toMatchObject(NEGADO)
  // Age doesn't excuse everything: an id with a slash in it, or a place without a name, is still
  // denied at 50 minutes.
  for (const inventado of [{ id: 'outra/sala' }, { nome: '' }])
    await expect(mandar('inventado', { ...doca, ...inventado }, 50)).rejects.toMatchObject(NEGADO)
  await mandar('sem-sinal', doca, 50)
  // The name can only come from the event, and clienteId is null because there is no post to take
  // a client from.
  expect(await ler('r9')).toMatchObject({ posseTipo: 'posto', posseId: 'apagado', posseNome: 'Doca', clienteId: null })

  // The record bia-lima lists bia among those merged into it, so a handover addressed to bia must
  // end with bia-lima. The id esquecida appears in no record and is denied.
  await banco.gravar(`${RAIZ}/funcionarios/bia-lima`, { nome: 'Bia Lima', juntouFichas: ['bia'] })
  const bia: LugarDoBem = { tipo: 'pessoa', id: 'bia', nome: 'Bia' }
  await mandar('juntada', bia, 40)
  expect(await ler('r9')).toMatchObject({ posseTipo: 'pessoa', posseId: 'bia-lima' })
  await expect(mandar('apagada', { ...bia, id: 'esquecida' }, 30)).rejects.toMatchObject(NEGADO)

  // Baixado entretanto: a assinatura de quem o recebeu não se perde, e alguém tem de resolver com quem está.
  const baixa = montarEventoDoAtivo(ativo, { tipo: 'baixa', motivo: 'dano' }, null, ha(28))
  // Written through banco because a write-off sent by this same profile is denied, as the r3 test
  // shows.
  await banco.criar(`${RAIZ}/ativos_eventos/baixa-r9`, baixa)
  expect(await ler('r9')).toMatchObject({ estado: 'baixado', posseTipo: 'pessoa' })
  // Dated after the write-off, 20 minutes ago against 28. The state must stay baixado while the
  // holder changes to Ana.
  await mandar('depois-da-baixa', ANA, 20)
  expect(await ler('r9')).toMatchObject({ estado: 'baixado', posseTipo: 'pessoa', posseId: 'ana' })
  // The same handover at one minute old gets no such allowance and is refused with the message
  // about a colleague.
  await expect(mandar('com-sinal', ANA, 1)).rejects.toThrow('Um colega registrou outra coisa deste bem')
})

test('o conserto que já tinha voltado, e só depois da baixa se soube, conclui a ordem que ela cancelou', async () => {
  // By their dates the order is sent 60, returned 40 and written off 20 minutes ago, but the
  // return reaches the server last, when the write-off has already cancelled the repair order.
  const ativo = await cadastrar('r10')
  const ha = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString()
  const mandar = (id: string, dados: Parameters<typeof montarEventoDoAtivo>[1], minutos: number) =>
    setItem('ativos_eventos', id, montarEventoDoAtivo(ativo, dados, null, ha(minutos)))
  await mandar('ida', { tipo: 'manutencao-envio', destino: { tipo: 'terceiro', id: null, nome: 'Oficina' } }, 60)
  // The order is tied to its sending by eventoEnvioId, and later to its return by eventoRetornoId.
  const ordem = { ativoId: 'r10', situacao: 'aberta', eventoEnvioId: 'ida', orcamentoCentavos: 0, abertaEm: ha(60) }
  await setItem('patrimonio_os', 'da-r10', ordem)
  await banco.criar(`${RAIZ}/ativos_eventos/baixa-r10`, montarEventoDoAtivo(ativo, { tipo: 'baixa' }, null, ha(20)))
  await gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/patrimonio_os/da-r10`)).toMatchObject({ situacao: 'cancelada' })
  await mandar('volta', { tipo: 'manutencao-retorno', valorCentavos: 90_00 }, 40)
  // The amount charged has to agree with the return event. That event says 90_00, which is 9,000
  // cents, so 50_00 is denied and 90_00 closes the order.
  const concluir = (cobradoCentavos: number) =>
    updateItem('patrimonio_os', 'da-r10', { situacao: 'concluida', eventoRetornoId: 'volta', cobradoCentavos })
  await expect(concluir(50_00)).rejects.toMatchObject(NEGADO)
  await concluir(90_00)
  // Learning of the return adds its cost but doesn't bring the good back from the write-off.
  expect(await ler('r10')).toMatchObject({ estado: 'baixado', custoManutencaoCentavos: 90_00 })
  expect(await banco.ler(`${RAIZ}/patrimonio_os/da-r10`)).toMatchObject({
    situacao: 'concluida',
    cobradoCentavos: 90_00,
  })
})

test('do conserto só se volta com o que a assistência cobrou, por qualquer tela que mova bens', async () => {
  // The workshop is known by name only, so its id is null.
  const oficina: LugarDoBem = { tipo: 'terceiro', id: null, nome: 'Oficina' }
  await registrarEventoDoAtivo(await cadastrar('r13'), { tipo: 'manutencao-envio', destino: oficina }, null)
  const la = await ler('r13')
  // Either move would take the good out of repair with no amount recorded, so both must be refused
  // with a message that points to the right action.
  for (const dados of [
    { tipo: 'transferencia', destino: PORTARIA },
    { tipo: 'entrega', destino: ANA },
  ] as const)
    await expect(registrarEventoDoAtivo(la, dados, null)).rejects.toThrow('Na ficha, use Voltou do conserto.')
  // The return may go straight to a post. The 8,000 cents become the good's repair cost.
  await registrarEventoDoAtivo(la, { tipo: 'manutencao-retorno', destino: PORTARIA, valorCentavos: 80_00 }, null)
  expect(await ler('r13')).toMatchObject({ estado: 'em-uso', posseId: 'p1', custoManutencaoCentavos: 80_00 })
})

test('dois que movem o mesmo bem ao mesmo tempo: fica com o primeiro, e o segundo ouve porquê', async () => {
  const ativo = await cadastrar('r11')
  // Both moves start from the same snapshot, as two screens opened at the same moment would.
  const mover = (destino: LugarDoBem) =>
    registrarEventoDoAtivo(ativo, { tipo: destino.tipo === 'pessoa' ? 'entrega' : 'transferencia', destino }, null)
  // With allSettled the refusal is kept as a result and both outcomes can be examined; Promise.all
  // would reject and lose the other one.
  const respostas = await Promise.allSettled([mover(ANA), mover(PORTARIA)])
  expect(respostas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  const recusada = respostas.find(({ status }) => status === 'rejected')
  expect(recusada).toMatchObject({ reason: { message: expect.stringContaining('Um colega registrou outra coisa') } })

  // Either move may win. The expected holder is worked out from whether the first, the one to Ana,
  // was accepted.
  const primeiro = respostas[0]!.status === 'fulfilled' ? 'ana' : 'p1'
  const agora = await ler('r11')
  expect(agora.posseId).toBe(primeiro)
  // Whoever won, the good must still be movable from its fresh state, so the lost race leaves
  // nothing stuck.
  await registrarEventoDoAtivo(agora, { tipo: 'devolucao', destino: lugarAlmoxarifado }, null)
})

test('num telefone atrasado, o que se registra vem depois do que já se sabe do bem', async () => {
  const ativo = await cadastrar('r8')
  await registrarEventoDoAtivo(ativo, { tipo: 'entrega', destino: ANA }, null)
  const comAna = await ler('r8')
  const agora = Date.now()
  // Sets the clock 300,000 ms, or five minutes, back for one call only. Just Date.now is replaced:
  // new Date() without arguments still tells the real time.
  const relogio = vi.spyOn(Date, 'now').mockReturnValue(agora - 300_000)
  const quando = agoraNaVidaDoBem(comAna)
  relogio.mockRestore()
  // Compared as text, which follows time order for ISO timestamps of the same form.
  expect(quando > comAna.movidoEm!).toBe(true)
})

test('o que um telefone adiantado entregou e recebeu de volta sem sinal, e manda de seguida, conta-se por essa ordem', async () => {
  const ativo = await cadastrar('r12')
  // Chega tudo ao servidor no mesmo milésimo de segundo.
  vi.useFakeTimers({ now: Date.now() + 1_000, toFake: ['Date'] })
  // Registered at once, so the real clock returns even if an expectation below fails, and the next
  // tests don't run with a frozen one.
  onTestFinished(() => void vi.useRealTimers())
  // The seconds are added to the frozen clock, so the handover claims to be 5 seconds ahead and
  // the return 9, while both arrive at the same instant.
  const mandar = (id: string, bem: Ativo, dados: Parameters<typeof montarEventoDoAtivo>[1], segundos: number) =>
    setItem(
      'ativos_eventos',
      id,
      montarEventoDoAtivo(bem, dados, null, new Date(Date.now() + segundos * 1_000).toISOString()),
    )
  // Made by hand and not read with ler: this is what the phone itself believed after the handover,
  // before the server had heard of it.
  const comAna: Ativo = { ...ativo, posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }
  // Sent together without waiting. The ids sort against the true order, a-recebeu before
  // z-entregou, so breaking the tie by id would leave the good with Ana.
  await Promise.all([
    mandar('z-entregou', ativo, { tipo: 'entrega', destino: ANA }, 5),
    mandar('a-recebeu', comAna, { tipo: 'devolucao', destino: lugarAlmoxarifado }, 9),
  ])
  expect(await ler('r12')).toMatchObject({ estado: 'disponivel', posseTipo: 'almoxarifado' })
})

test('os anexos dizem o que a ficha tem, e a primeira foto é a capa', async () => {
  await cadastrar('r5')
  // The url repeats the kind, so capaUrl tells which attachment became the cover.
  const anexo = (tipo: string, enviadoEm: string) => ({ ativoId: 'r5', tipo, url: `/${tipo}`, caminho: 'x', enviadoEm })
  await setItem('patrimonio_anexos', 'nota', anexo('nota', '2026-01-01'))
  await setItem('patrimonio_anexos', 'foto', anexo('foto', '2026-01-02'))
  // The note is older and comes first in the list, yet the cover must be the photo.
  expect(await ler('r5')).toMatchObject({ anexosTipos: ['nota', 'foto'], capaAnexoId: 'foto', capaUrl: '/foto' })
  // There is no good with the id z, so an attachment for it is denied.
  await expect(setItem('patrimonio_anexos', 'solto', { ...anexo('foto', ''), ativoId: 'z' })).rejects.toMatchObject(
    NEGADO,
  )
})

test('os números seguem os que já existem, sem repetir', async () => {
  // Stored without an entry event, like a good older than events. Its number 0041 is the highest
  // of its kind, so the next one must be 0042.
  await banco.gravar(`${RAIZ}/ativos/antigo`, { patrimonio: 'PAT-0041', categoria: 'Mesa', posseTipo: 'almoxarifado' })
  const reservar = (quantos: number) =>
    noServidor<typeof import('./servidor/reservarNumeroPatrimonio.funcao')>('reservarNumeroPatrimonio')({ quantos })
  // Two reservations at once, of two numbers and of one, must give three different numbers. Either
  // may be served first, hence the sort before comparing.
  const [a, b] = await Promise.all([reservar(2), reservar(1)])
  expect([...a.numeros, ...b.numeros].sort()).toEqual(['PAT-0042', 'PAT-0043', 'PAT-0044'])

  // Um bem de antes dos eventos fica como estava; a rotina só diz que já olhou.
  await rotinas.rodar('bensSemFicha')
  // The routine marks the good as looked at, but having no events must not cost it the place it
  // already had.
  expect(await ler('antigo')).toMatchObject({ posseTipo: 'almoxarifado', derivadoEm: expect.any(String) })
})

test('quem manda a uma assistência nova a acrescenta à lista, e não tira nenhuma', async () => {
  await setItem('config', 'patrimonio', { assistencias: [{ nome: 'Conserta Já' }] })
  // An empty list would drop Conserta Já. This profile may add a workshop but not remove one, nor
  // touch another rule in the same document.
  await expect(setItem('config', 'patrimonio', { assistencias: [] })).rejects.toMatchObject(NEGADO)
  await expect(setItem('config', 'patrimonio', { rostoNaBaixaEAjuste: true })).rejects.toMatchObject(NEGADO)
})

test('só quem dá baixa a desfaz, e no bem baixado só cabe voltar atrás', async () => {
  // Registered before the change of profile; from the next line on it is Admin who acts.
  const ativo = await cadastrar('r4')
  await entrarNoTeste(servidor, 'Admin')
  const ordem = `${RAIZ}/patrimonio_os/da-r4`
  await banco.gravar(ordem, { ativoId: 'r4', situacao: 'aberta', eventoEnvioId: 'ida' })
  // The returned id is what the reversal further down must name.
  const baixa = await registrarEventoDoAtivo(ativo, { tipo: 'baixa', motivo: 'dano' }, null)
  const baixado = await ler('r4')
  expect(baixado).toMatchObject({ estado: 'baixado', baixaMotivo: 'dano', posseTipo: null })
  expect(await banco.ler(ordem)).toMatchObject({ situacao: 'cancelada' })
  const estorno = { tipo: 'estorno', estornaEventoId: baixa } as const
  await entrarNoTeste(servidor, 'Operacional')
  // The very same reversal is accepted a few lines below from Admin, so the profile alone makes
  // the difference.
  await expect(registrarEventoDoAtivo(baixado, estorno, null)).rejects.toMatchObject(NEGADO)
  // A written-off good takes neither a count nor a handover, and the refusal comes as a message,
  // not as a permission code.
  for (const dados of [{ tipo: 'contagem' }, { tipo: 'entrega', destino: ANA }] as const)
    await expect(registrarEventoDoAtivo(baixado, dados, null)).rejects.toThrow('Um colega registrou outra coisa')
  await entrarNoTeste(servidor, 'Admin')
  await registrarEventoDoAtivo(baixado, estorno, null)
  expect(await ler('r4')).toMatchObject({ estado: 'disponivel', baixadoEm: null })
  // Undoing the write-off must also reopen the order that it had cancelled.
  expect(await banco.ler(ordem)).toMatchObject({ situacao: 'aberta' })

  // A ordem que só chega depois da baixa.
  await registrarEventoDoAtivo(await ler('r4'), { tipo: 'baixa', motivo: 'dano' }, null)
  // Called only for its wait. The triggers of the write-off have to finish before the order is
  // stored again as open, or they might cancel it and the routine would prove nothing.
  await ler('r4')
  await banco.gravar(ordem, { ativoId: 'r4', situacao: 'aberta', eventoEnvioId: 'ida' })
  await rotinas.rodar('bensSemFicha')
  expect(await banco.ler(ordem)).toMatchObject({ situacao: 'cancelada' })
})

test('quem cuida de um posto não move o bem de outro, nem para outro', async () => {
  // The test before this one ends as Admin, so the profile is set again.
  await entrarNoTeste(servidor, 'Operacional')
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Garagem', clienteId: 'c2' })
  const garagem: LugarDoBem = { tipo: 'posto', id: 'p2', nome: 'Garagem' }
  const dele = await cadastrar('r6', PORTARIA)
  // Both goods are placed while still Operacional, because the RH user, once limited to p1, is
  // expected to have no say over p2.
  const alheio = await cadastrar('r7', garagem)
  // The limit is written before signing in as RH, so that session starts with it.
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { postosPermitidos: ['p1'] } })
  await entrarNoTeste(servidor, 'RH')
  const mover = (ativo: Ativo, destino: LugarDoBem) =>
    registrarEventoDoAtivo(ativo, { tipo: 'transferencia', destino }, null)
  // Reach is needed at both ends: bringing another post's good to p1 is denied, and so is sending
  // a good from p1 to p2. Going from p1 to the warehouse is allowed.
  await expect(mover(alheio, PORTARIA)).rejects.toMatchObject(NEGADO)
  await expect(mover(dele, garagem)).rejects.toMatchObject(NEGADO)
  await mover(dele, lugarAlmoxarifado)
})

test('salvar as regras da entrega não desfaz as que um colega mudou com a janela aberta', async () => {
  await entrarNoTeste(servidor, 'Admin')
  const config = () => banco.ler<Partial<ConfigDoPatrimonio>>(`${RAIZ}/config/patrimonio`)
  // The rules as the window showed them when opened. The colleague's change on the next line is
  // missing from this copy.
  const aoAbrir = regrasDoPatrimonio(await config())
  await banco.atualizar(`${RAIZ}/config/patrimonio`, { rostoNaBaixaEAjuste: true })
  const semArmas = { ...aoAbrir, fotoComprovacaoTipos: ['Colete balístico'] }
  // Given both copies, the save can tell what this window changed. Writing the whole of semArmas
  // would put back the old rostoNaBaixaEAjuste.
  await gravarRegras(aoAbrir, semArmas)
  expect(await config()).toMatchObject({ rostoNaBaixaEAjuste: true, fotoComprovacaoTipos: ['Colete balístico'] })
})
