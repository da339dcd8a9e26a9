/*
 * Exercises the office WhatsApp connector end to end: signed-in pages issue actions, a simulated
 * program fetches work and reports outcomes, and the checks mostly read the database directly. The
 * tests form one story and must run in order, since the pairing, the group, the queue, the
 * conversations and the clock carry over from one to the next.
 */
import { colecaoPorCaminho, consulta, lerConsulta, onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { AcoesDoConector, Contrato } from '../../contratos'
import type { ConversaDoEscritorio, MensagemDoEscritorio } from '../../tipos'
import type { EstadoDoConector, GrupoDoWhatsAppQr, ItemDeSaidaDoConector, RegistroDaConexao } from '../tipos'
import { abrirProgramaDeTeste } from './paraTestes'

const orgId = 'alfa'
const RAIZ = `orgs/${orgId}`
const MINUTO = 60_000

// Only Date is replaced, so real timers and network calls keep working while the tests decide what
// time it is.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-01T15:00:00Z') })
/**
 * Ten milliseconds are enough to give consecutive records distinct timestamps, which the queries
 * sorted by time depend on.
 */
const umInstante = () => vi.setSystemTime(Date.now() + 10)
const passar = (minutos: number) => vi.setSystemTime(Date.now() + minutos * MINUTO)
afterAll(() => void vi.useRealTimers())

const meios = await abrirServidorDosTestes()
const { banco, uids, rotinas } = meios
const [admin, rh, operacional] = (await Promise.all([
  entrarComo(meios, 'Admin'),
  entrarComo(meios, 'RH'),
  entrarComo(meios, 'Operacional'),
])) as [PaginaDeTeste, PaginaDeTeste, PaginaDeTeste]
afterAll(() => Promise.all([admin, rh, operacional].map(pagina => pagina.fechar())))

const programa = abrirProgramaDeTeste(meios.endereco)

/**
 * Moves the clock before each call, so two actions in a row never share an instant in the log.
 */
const pedir = <A extends keyof AcoesDoConector>(
  { nuvem }: PaginaDeTeste,
  acao: A,
  dados: AcoesDoConector[A]['pede'],
): Promise<AcoesDoConector[A]['responde']> => {
  umInstante()
  return noServidor<Contrato<object, AcoesDoConector[A]['responde']>>('waQrAcao', { nuvem })({ orgId, acao, ...dados })
}

const estado = () => banco.ler<EstadoDoConector>(`${RAIZ}/wa_qr_estado/atual`)
const grupo = async (id: string) => (await banco.ler<GrupoDoWhatsAppQr>(`${RAIZ}/wa_qr_grupos/${id}`))!
const fila = () => banco.buscar<ItemDeSaidaDoConector>(`${RAIZ}/wa_qr_fila`, { ordem: [['criadoEm', 'asc']] })
/**
 * Flattens each log entry to "who: action result", oldest first, so that order and refusals can be
 * compared as plain text.
 */
const historico = async () =>
  (await banco.buscar<RegistroDaConexao>(`${RAIZ}/wa_qr_log`, { ordem: [['em', 'asc']] })).map(
    ({ acao, resultado, quemNome }) => `${quemNome}: ${acao} ${resultado}`,
  )

/**
 * The same person in two notations: index 0 is (21) 98000-0000 in the registration and
 * 5521980000000 for the program. The index must be a single digit. Conversation ids further down
 * drop the 9 after the area code, giving 552180000000.
 */
const telefoneDe = (i: number) => `(21) 98000-000${i}`
const numeroDe = (i: number) => `552198000000${i}`

beforeAll(async () => {
  // The position fixes the phone: ana is 0, bia 1, caio 2, davi 3 and eva 4. Later tests refer to
  // people by these numbers.
  const pessoas = ['ana', 'bia', 'caio', 'davi', 'eva']
  await Promise.all([
    banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Sede', clienteId: 'c1' }),
    banco.gravar(`${RAIZ}/prestadores/vera`, { nome: 'Vera', telefone: '(21) 97000-0001' }),
    ...pessoas.flatMap((id, i) => [
      banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, tel: telefoneDe(i), status: 'Ativo' }),
      banco.gravar(`${RAIZ}/escalas/${id}`, { funcionarioId: id, postoId: 'p1', status: 'Ativo' }),
    ]),
  ])
  // This permission is what lets the Operacional page create groups; the RH page lacks it and is
  // refused.
  const perfil = `${RAIZ}/usuarios/${uids.Operacional}`
  await banco.atualizar(perfil, { permissoes: { criaGruposWhatsapp: true } })
})

test('o programa pareia com um código de uso único e passa a dar sinal; o QR só existe para quem cuida da conexão', async () => {
  await expect(pedir(rh, 'parear', {})).rejects.toThrow('Só quem está na lista')
  const { codigo } = await pedir(admin, 'parear', {})
  await expect(programa.pulso()).rejects.toThrow('401')
  // Swapping the last six characters makes the code wrong. The failed attempt does not use it up,
  // since the right code still works just below, even in capitals and with spaces around it.
  await expect(programa.parear(`${codigo.slice(0, -6)}000000`)).rejects.toThrow('não confere')
  umInstante()
  await programa.parear(` ${codigo.toUpperCase()} `)
  // A second program trying the same code is refused, which proves it works only once.
  await expect(abrirProgramaDeTeste(meios.endereco).parear(codigo)).rejects.toThrow('não confere')

  await programa.pulso({ estado: 'aguardando-qr', qr: 'chave-da-conta' })
  expect(await pedir(admin, 'qr', {})).toEqual({ qr: 'chave-da-conta' })
  await expect(pedir(rh, 'qr', {})).rejects.toThrow('Só quem está na lista')
  // The QR reached the admin's page, yet it must not appear in the state, the log or the queue.
  const guardados = await Promise.all(
    ['wa_qr_estado', 'wa_qr_log', 'wa_qr_fila'].map(c => banco.buscar(`${RAIZ}/${c}`)),
  )
  expect(JSON.stringify(guardados)).not.toContain('chave-da-conta')

  // The program's own calls do not move the clock as `pedir` does; without this step its log entry
  // could tie with the refusal before it.
  umInstante()
  await programa.pulso()
  expect(await estado()).toMatchObject({
    estado: 'conectado',
    numeroFinal: '4321',
    computador: 'RECEPCAO',
    pulsoEm: new Date().toISOString(),
  })
  expect(await pedir(admin, 'qr', {})).toEqual({ qr: null })
  // The last QR request, answered with null, adds no entry, and neither do the program's rejected
  // pairing attempts. Refused page actions do.
  expect(await historico()).toEqual([
    'RH: parear recusado',
    'Admin: parear feito',
    'RECEPCAO: pareado feito',
    'Admin: qr feito',
    'RH: qr recusado',
    'RECEPCAO: numero feito',
  ])
})

/**
 * Filled in by the next test and used by most of those after it.
 */
let grupoId = ''
/**
 * `chave` identifies the creation request: sending it twice must give the same group.
 */
const novoGrupo: Omit<AcoesDoConector['criarGrupo']['pede'], 'pessoas'> = {
  chave: 'janela-1',
  tipo: 'trabalho',
  nome: 'Sede',
  descricao: '',
  postoId: 'p1',
  modo: 'manual',
  confirmado: false,
  publico: { posto: 'p1' },
}

test('o grupo nasce uma vez só, e os convites saem um a um, no ritmo e no horário', async () => {
  const pessoas = ['ana', 'bia', 'caio'].map(id => ({ tipo: 'colaborador' as const, id }))
  await expect(pedir(rh, 'criarGrupo', { ...novoGrupo, pessoas })).rejects.toThrow('Seu acesso não permite')
  // With `confirmado` false, three employees and one provider together are refused, and the
  // message counts each class.
  const misturado = [...pessoas, { tipo: 'prestador' as const, id: 'vera' }]
  await expect(pedir(operacional, 'criarGrupo', { ...novoGrupo, pessoas: misturado })).rejects.toThrow(
    '3 funcionário(s) e 1 prestador(es)',
  )
  const criado = await pedir(operacional, 'criarGrupo', { ...novoGrupo, pessoas })
  // Repeating the request returns the first answer. A later test counts a single work group, so no
  // second one was created.
  expect(await pedir(operacional, 'criarGrupo', { ...novoGrupo, pessoas })).toEqual(criado)
  expect(criado).toMatchObject({ aConvidar: 3, fora: [] })
  grupoId = criado.grupoId

  // The invitations wait for the link, so the group comes first and ana's message follows. The
  // third call gets nothing because invitations are spaced out, not because the queue is empty:
  // bia and caio are still in it.
  expect(await programa.trabalhar()).toMatchObject({ fazer: 'criar-grupo', nome: 'Sede', soAdministradores: false })
  expect(await programa.trabalhar()).toMatchObject({ fazer: 'mandar', para: numeroDe(0) })
  expect(programa.feitos.at(-1)).toMatchObject({ texto: expect.stringContaining('https://convite.example/1') })
  expect(await programa.trabalhar()).toBeNull()
  // Uma resposta que alguém escreveu não espera pelos convites.
  await pedir(rh, 'responder', { conversaId: '552180000000', texto: 'Alguma dúvida?' })
  expect(await programa.trabalhar()).toMatchObject({ fazer: 'mandar', texto: '*RH:*\nAlguma dúvida?' })

  // At 01:00 UTC nothing leaves, although the pause since the last invitation has long passed; at
  // 12:00 UTC bia's goes out and caio's stays queued with no sends counted.
  vi.setSystemTime(new Date('2026-12-02T01:00:00Z'))
  expect(await programa.trabalhar()).toBeNull()
  vi.setSystemTime(new Date('2026-12-02T12:00:00Z'))
  expect(await programa.trabalhar()).toMatchObject({ para: numeroDe(1) })
  expect((await grupo(grupoId)).convidados).toMatchObject({
    colaborador_ana: { situacao: 'enviado', envios: 1 },
    colaborador_bia: { situacao: 'enviado', envios: 1 },
    colaborador_caio: { situacao: 'na_fila', envios: 0 },
  })
})

test('o pedido que o computador levou e não contou fica em dúvida, e só volta a sair a pedido', async () => {
  passar(5)
  // Takes the request without reporting an outcome, as if the computer had stopped halfway.
  const levado = await programa.proximo()
  expect(levado).toMatchObject({ para: numeroDe(2) })
  passar(60)
  // An hour later the item is not handed out again, since the message may have gone out. It
  // becomes uncertain, and `envios` already counts 1 for that attempt.
  expect(await programa.trabalhar()).toBeNull()
  const emDuvida = (await fila()).find(({ id }) => id === levado?.id)
  expect(emDuvida).toMatchObject({ estado: 'incerta', convidado: 'colaborador_caio' })
  expect((await grupo(grupoId)).convidados.colaborador_caio).toMatchObject({ situacao: 'incerta', envios: 1 })

  await expect(pedir(operacional, 'reenviar', { itemId: levado!.id })).rejects.toThrow('Só quem está na lista')
  // Only an explicit resend puts it back, which raises `envios` to 2. Reporting the same outcome
  // again below must leave it at 2.
  await pedir(admin, 'reenviar', { itemId: levado!.id })
  expect(await programa.trabalhar()).toMatchObject({ para: numeroDe(2) })
  expect((await grupo(grupoId)).convidados.colaborador_caio).toMatchObject({ situacao: 'enviado', envios: 2 })
  // Contado outra vez, não muda nada.
  await programa.dizer('desfecho', { id: levado!.id, estado: 'enviado' })
  expect((await grupo(grupoId)).convidados.colaborador_caio?.envios).toBe(2)
})

test('quem escreveu SAIR não é convidado, nem de novo, nem o convite que já estava na fila', async () => {
  // Twenty-five hours on, the clock stands at about 14:05 UTC the next day, again within sending
  // hours.
  passar(25 * 60)
  const veio = { id: 'm1', numero: numeroDe(0), texto: 'Sair', nomePerfil: 'Aninha' }
  // The same message arrives three times, twice in one call and once more later, yet the unread
  // count below stays at 1 and the history shows it once.
  await programa.receber(veio, veio)
  await programa.receber(veio)
  const conversaId = '552180000000'
  // The registered name is kept as the title, while the profile name is stored beside it. The
  // number is also tied to the employee.
  expect(await banco.ler<ConversaDoEscritorio>(`${RAIZ}/wa_qr_conversas/${conversaId}`)).toMatchObject({
    nome: 'ana',
    nomePerfilWa: 'Aninha',
    naoLidas: 1,
    funcionarioId: 'ana',
    ultimaMsgTexto: 'Sair',
  })
  const mensagens = await banco.buscar<MensagemDoEscritorio>(`${RAIZ}/wa_qr_mensagens`, {
    filtros: [['conversaId', '==', conversaId]],
    ordem: [['em', 'asc']],
  })
  expect(mensagens.map(({ direcao, status, texto }) => [direcao, status, texto.split('\n')[0]])).toEqual([
    ['saida', 'enviada', 'Olá, ana! Este é o link para entrar no grupo "Sede", de Alfa Serviços:'],
    ['saida', 'enviada', 'Alguma dúvida?'],
    ['entrada', undefined, 'Sair'],
  ])

  // Of the three guests, ana is skipped for having opted out, so bia and caio are queued.
  expect(await pedir(operacional, 'reenviarConvite', { grupoId, todos: true })).toMatchObject({
    enfileirados: 2,
    pulados: [{ nome: 'ana', motivo: 'Escreveu SAIR — não recebe mensagem iniciada pela empresa.' }],
  })
  // bia opts out with her invitation already queued, so the next one handed out is caio's. Ten
  // minutes later there is still nothing for her: it was withdrawn, not postponed.
  await programa.receber({ id: 'm2', numero: numeroDe(1), texto: 'SAIR' })
  expect(await programa.trabalhar()).toMatchObject({ para: numeroDe(2) })
  passar(10)
  expect(await programa.trabalhar()).toBeNull()
  expect((await grupo(grupoId)).convidados.colaborador_bia).toMatchObject({
    situacao: 'fora',
    motivo: expect.stringContaining('SAIR'),
  })
  await expect(pedir(rh, 'comecar', { pessoa: { tipo: 'colaborador', id: 'bia' }, texto: 'Oi' })).rejects.toThrow(
    'Escreveu SAIR',
  )
})

test('uma conversa começa por alguém do cadastro, e quem a abre deixa-a lida', async () => {
  const pessoa = { tipo: 'colaborador' as const, id: 'davi' }
  const { conversaId } = await pedir(rh, 'comecar', { pessoa, texto: 'Bom dia' })
  expect(await programa.trabalhar()).toMatchObject({ para: numeroDe(3), texto: '*RH:*\nBom dia' })
  await programa.receber({ id: 'm3', numero: numeroDe(3), texto: 'Bom dia!' })
  const caminho = `${RAIZ}/wa_qr_conversas/${conversaId}`
  expect(await banco.ler(caminho)).toMatchObject({ nome: 'davi', naoLidas: 1, ultimaMsgDirecao: 'entrada' })
  await pedir(rh, 'ler', { conversaId })
  expect(await banco.ler(caminho)).toMatchObject({ naoLidas: 0 })
})

test('quem só cuida de uma empresa não lê, nem responde, as conversas com quem é de outra', async () => {
  const perfil = `${RAIZ}/usuarios/${uids.RH}`
  // The change of company is made on davi's registration, and his existing conversation and
  // messages must follow it.
  await banco.atualizar(`${RAIZ}/funcionarios/davi`, { empresaId: 'outra' })
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['sua'] } })
  const [daSua, conversaId] = ['552180000000', '552180000003']
  for (const colecao of ['wa_qr_conversas', 'wa_qr_mensagens']) {
    const daqui = colecaoPorCaminho(rh.banco, `${RAIZ}/${colecao}`)
    // A query without a company filter is denied outright rather than trimmed. It has to name the
    // permitted company, plus null and blank for people with none, which is how ana's conversation
    // remains visible.
    await expect(lerConsulta(consulta(daqui))).rejects.toMatchObject({ code: 'permission-denied' })
    const { docs } = await lerConsulta(consulta(daqui, onde('empresaDaPessoa', 'in', ['sua', null, ''])))
    // Messages carry `conversaId`, while a conversation is known by its own document id, so one
    // line serves both collections.
    const conversas = docs.map(doc => doc.data().conversaId ?? doc.id)
    expect([conversas.includes(daSua), conversas.includes(conversaId)]).toEqual([true, false])
  }
  // The refusal says the conversation no longer exists, so it does not reveal that it belongs to
  // another company.
  await expect(pedir(rh, 'responder', { conversaId, texto: 'Oi' })).rejects.toThrow('não existe mais')
  // Lifts the restriction, because later tests use the RH page again.
  await banco.atualizar(perfil, { permissoes: {} })
})

test('quem entra e quem sai do grupo; de hora em hora, o envio automático chama só quem é novo e da classe dele', async () => {
  const { jid } = await grupo(grupoId)
  // The program reports the full member list. ana had been invited and only gains an entry time;
  // davi and vera had not, so they are recorded as having come in by the link.
  await programa.membros(jid!, [numeroDe(0), numeroDe(3), '5521970000001'])
  expect((await grupo(grupoId)).convidados).toMatchObject({
    colaborador_ana: { situacao: 'enviado', entrouEm: expect.any(String) },
    colaborador_davi: { situacao: 'pelo_link', entrouEm: expect.any(String) },
    prestador_vera: { situacao: 'pelo_link' },
  })
  passar(1)
  // Whoever is missing from the new list is marked as having left, here ana.
  await programa.membros(jid!, [numeroDe(3)])
  expect((await grupo(grupoId)).convidados.colaborador_ana?.saiuEm).toBe(new Date().toISOString())

  await banco.atualizar(`${RAIZ}/wa_qr_grupos/${grupoId}`, { modo: 'automatico' })
  // Two runs must queue one invitation. ana, bia, caio and davi are already on the guest list, and
  // vera is a provider in a group of employees, which leaves eva; the second run finds her already
  // called.
  await rotinas.rodar('convitesDosGrupos', orgId)
  await rotinas.rodar('convitesDosGrupos', orgId)
  const naFila = (await fila()).filter(item => item.estado === 'pendente')
  expect(naFila).toMatchObject([{ convidado: 'colaborador_eva', automatico: true }])
  passar(10)
  await programa.trabalhar()
  expect((await grupo(grupoId)).convidados.colaborador_eva).toMatchObject({
    situacao: 'enviado',
    ultimoEnvioOrigem: 'automatico',
  })
})

test('quem entrou no grupo com o convite ainda na fila não o recebe, e pode ser chamado se sair', async () => {
  await banco.gravar(`${RAIZ}/funcionarios/gil`, { nome: 'gil', tel: telefoneDe(8), status: 'Ativo' })
  await pedir(operacional, 'convidar', { grupoId, pessoas: ['colaborador_gil'] })
  const { jid } = await grupo(grupoId)
  // gil joins while his invitation is still pending, so it is not sent even after the pause has
  // passed. The empty list then takes him out, and he can be invited again. That leaves an item in
  // the queue for the deletion test.
  await programa.membros(jid!, [numeroDe(8)])
  passar(10)
  expect(await programa.trabalhar()).toBeNull()
  await programa.membros(jid!, [])
  expect(await pedir(operacional, 'reenviarConvite', { grupoId, chaves: ['colaborador_gil'] })).toMatchObject({
    enfileirados: 1,
  })
})

test('quem só cuida de outros postos não vê o grupo nem convida para ele', async () => {
  const perfil = `${RAIZ}/usuarios/${uids.Operacional}`
  const grupos = consulta(colecaoPorCaminho(operacional.banco, `${RAIZ}/wa_qr_grupos`), onde('tipo', '==', 'trabalho'))
  const lidos = async () => (await lerConsulta(grupos)).size
  expect(await lidos()).toBe(1)
  // The group belongs to p1, so permission for p2 alone denies the query and makes the action
  // answer that the group does not exist.
  await banco.atualizar(perfil, { permissoes: { criaGruposWhatsapp: true, postosPermitidos: ['p2'] } })
  await expect(lidos()).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(pedir(operacional, 'renovarLink', { grupoId })).rejects.toThrow('Este grupo não existe mais')
  await banco.atualizar(perfil, { permissoes: { criaGruposWhatsapp: true } })
})

test('quem é apagado do cadastro sai das listas de convidados; a ficha repetida deixa o convite à que fica', async () => {
  const caminho = `${RAIZ}/wa_qr_grupos/${grupoId}`
  // Makes the entry stored under gil point to another record, as after a merge. Its key no longer
  // matches its own id, which is what makes the deletion trigger move the invitation instead of
  // dropping it.
  await banco.mesclar(caminho, { convidados: { colaborador_gil: { id: 'gilberto' } } })
  for (const id of ['eva', 'gil']) await banco.apagar(`${RAIZ}/funcionarios/${id}`)
  // The lists are cleaned by a trigger that runs after the deletion, so reading them earlier could
  // still show the old guests.
  await meios.gatilhos.esperar()
  const { convidados } = await grupo(grupoId)
  expect(convidados).not.toHaveProperty('colaborador_eva')
  expect(convidados).not.toHaveProperty('colaborador_gil')
  expect(convidados).toMatchObject({ colaborador_ana: {}, colaborador_gilberto: { nome: 'gil' } })
  // This covers both keys, since "_gil" is also the start of "_gilberto": the old items are gone,
  // and the moved invitation waits without a queue item.
  expect(JSON.stringify(await fila())).not.toContain('_gil')
})

test('sem o número ligado nada sai da fila, e o pedido de desligar não derruba o que se ligar depois', async () => {
  await pedir(rh, 'responder', { conversaId: '552180000000', texto: 'Até amanhã' })
  await pedir(admin, 'desconectarNumero', {})
  await programa.pulso({ estado: 'encerrada' })
  // The reply stays queued while the number is off and leaves once it is back. The null that
  // follows it shows that the request to disconnect was not kept for the new connection.
  expect(await programa.trabalhar()).toBeNull()
  await programa.pulso()
  expect(await programa.trabalhar()).toMatchObject({ fazer: 'mandar' })
  expect(await programa.trabalhar()).toBeNull()
  // O que se disse fica na conversa, e não também na fila.
  expect(JSON.stringify(await fila())).not.toContain('Até amanhã')
})

test('com responsáveis escolhidos, outro administrador é recusado, até que todos eles saiam', async () => {
  await expect(pedir(admin, 'definirGestores', { uids: [uids.Cliente] })).rejects.toThrow('Só pode entrar na lista')
  // Once RH is the only one listed, being an administrator is no longer enough, not even to change
  // the list. Both refusals are logged.
  await pedir(admin, 'definirGestores', { uids: [uids.RH] })
  await expect(pedir(admin, 'desparear', {})).rejects.toThrow('Só quem está na lista')
  await expect(pedir(admin, 'definirGestores', { uids: [uids.Admin] })).rejects.toThrow('Só quem está na lista')
  expect((await historico()).slice(-3)).toEqual([
    'Admin: definirGestores feito',
    'Admin: desparear recusado',
    'Admin: definirGestores recusado',
  ])
  await pedir(rh, 'definirReserva', { telefone: '(21) 96666-5555' })
  expect(await estado()).toMatchObject({ reserva: { final: '5555' } })

  await pedir(rh, 'desparear', {})
  // Unpairing clears the state and cuts off the program, but the reserve number survives, as the
  // final check after the new pairing shows.
  expect(await estado()).toBeNull()
  await expect(programa.pulso()).rejects.toThrow('401')
  // Quem deixou de atender o número também deixa de cuidar dele, ainda que crie grupos.
  const semATela = { role: 'Financeiro', permissoes: { criaGruposWhatsapp: true, modulos: ['financeiro'] } }
  // RH loses access to the number although the permission to create groups remains. With nobody
  // listed still eligible, the admin can act again, but only with a list that leaves RH out.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, semATela)
  await expect(pedir(rh, 'parear', {})).rejects.toThrow('Só quem está na lista')
  await expect(pedir(admin, 'definirGestores', { uids: [uids.RH, uids.Admin] })).rejects.toThrow('Tire dela: RH.')
  await pedir(admin, 'definirGestores', { uids: [uids.Admin] })
  await programa.parear((await pedir(admin, 'parear', {})).codigo, 'NOVO')
  expect(await estado()).toMatchObject({ computador: 'NOVO', reserva: { final: '5555' } })
})

test('na demonstração o servidor faz as vezes do computador, e as mensagens dizem que são ensaio', async () => {
  // From here on the server answers the queue itself, so no simulated program is called.
  await banco.atualizar(`${RAIZ}/wa_qr_estado/atual`, { ensaio: true })
  const pessoas = [{ tipo: 'prestador' as const, id: 'vera' }]
  const vagas = { ...novoGrupo, chave: 'janela-2', tipo: 'vagas' as const, postoId: undefined, publico: {}, pessoas }
  const { grupoId: id } = await pedir(admin, 'criarGrupo', vagas)
  // Creating the group and sending vera's invitation both happen inside the trigger, so the result
  // is complete only after waiting for it. The reserve reads 'ok' because the previous test had
  // set one.
  await meios.gatilhos.esperar()
  expect(await grupo(id)).toMatchObject({ reserva: { estado: 'ok' }, convidados: { prestador_vera: { envios: 1 } } })
  expect(
    await banco.buscar(`${RAIZ}/wa_qr_mensagens`, { filtros: [['conversaId', '==', '552170000001']] }),
  ).toMatchObject([{ ensaio: true, status: 'enviada' }])
})
