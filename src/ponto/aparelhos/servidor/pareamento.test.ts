/*
 * Drives pairing end to end against one shared test server: a clock record gets an ID and a code,
 * an anonymous session sends them to pairDevice, and the access rules then decide what that
 * session may read and write. The tests prepare data through servidor.banco and probe it through a
 * page's own client, where a refusal surfaces as permission-denied. They share one database, so
 * each test uses record ids of its own. Several replay a tablet's whole life: paired, replaced or
 * switched off, then reloaded to see what it may still do.
 */
import {
  atualizarDocumento,
  colecaoPorCaminho,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { diaNoFuso } from '@/data/calendario/fuso'
import { montarRegistroDeAuditoria } from '@/data/trilha/registro'
import type { DispositivoPareado } from '../../tipos'
import { novoCodigoDePareamento, novoDeviceId } from '../dispositivo'
import { indiceDaHora } from '../telemetria/falhas'

const RECUSADA = { code: 'permission-denied' }
const servidor = await abrirServidorDosTestes()
await servidor.banco.gravar('orgs/alfa/clientes/c1', { nome: 'Shopping' })

const em = ({ banco }: PaginaDeTeste, caminho: string) => documentoPorCaminho(banco, `orgs/alfa/${caminho}`)
const lerRostos = ({ banco }: PaginaDeTeste) =>
  lerConsulta(colecaoPorCaminho(banco, 'orgs/alfa/biometria'), { de: 'servidor' })
const pairDevice = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./pairDevice.funcao')>('pairDevice', { nuvem })

/**
 * Merges, so a later call with only { ativo: false } leaves the other fields alone. Waiting for
 * the triggers matters as much: the test goes on only once they have finished with the change.
 */
async function guardar(caminho: string, dados: object) {
  await servidor.banco.mesclar(caminho, dados)
  await servidor.gatilhos.esperar()
}

async function criarRelogio(id: string, campos: Partial<DispositivoPareado> = {}, ambiente = 'alfa') {
  // These credentials are spread last below, so what is returned is what was first written. The
  // stored ID can still change afterwards: reservarId draws another when the one asked for belongs
  // to someone else.
  const credenciais = { deviceId: campos.deviceId ?? novoDeviceId(), codigo: novoCodigoDePareamento() }
  await guardar(`orgs/${ambiente}/dispositivos/${id}`, {
    nome: 'Portaria',
    clienteId: 'c1',
    ativo: true,
    ...campos,
    ...credenciais,
  })
  return credenciais
}

async function anonima(): Promise<PaginaDeTeste> {
  const pagina = new PaginaDeTeste(servidor.endereco)
  onTestFinished(() => pagina.fechar())
  await pagina.nuvem.autenticacao.entrarAnonimo()
  return pagina
}

async function pareada(credenciais: {
  deviceId: string
  codigo: string
  substituir?: boolean
}): Promise<PaginaDeTeste> {
  const tablet = await anonima()
  await pairDevice(tablet)(credenciais)
  // Pairing comes first, then a renewed token, then a reload, so that what the test does next runs
  // as the paired tablet and not as the anonymous session it was.
  await tablet.nuvem.autenticacao.token(true)
  await tablet.recarregar()
  return tablet
}

async function pessoa(papel: PapelDeTeste): Promise<PaginaDeTeste> {
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  return pagina
}

test('o tablet se pareia como se digita, e lê o próprio registro sem o código', async () => {
  const { deviceId, codigo } = await criarRelogio('a')
  await criarRelogio('vizinho')
  const tablet = await anonima()
  // Spaces around the ID and lower case in both fields are accepted, as they would come from a
  // keyboard. The client's name in the answer is that of the c1 document written at the top.
  expect(await pairDevice(tablet)({ deviceId: ` ${deviceId.toLowerCase()} `, codigo: codigo.toLowerCase() })).toEqual({
    orgId: 'alfa',
    dispositivoId: 'a',
    nome: 'Portaria',
    clienteId: 'c1',
    clienteNome: 'Shopping',
    tipo: 'ponto',
    eventoLocalNome: null,
    orgNome: 'Alfa Serviços',
  })
  await tablet.nuvem.autenticacao.token(true)
  await tablet.recarregar()
  const proprio = (await lerDocumento(em(tablet, 'dispositivos/a'))).data()
  expect(proprio).toMatchObject({ deviceId })
  expect(proprio).not.toHaveProperty('codigo')
  // A neighbour's record reads as absent, without an error, whereas writing to its own record is
  // refused outright.
  expect((await lerDocumento(em(tablet, 'dispositivos/vizinho'))).exists()).toBe(false)
  await expect(atualizarDocumento(em(tablet, 'dispositivos/a'), { aceitaEmpresaToda: true })).rejects.toMatchObject(
    RECUSADA,
  )
})

test('o ID errado, o código errado e o relógio desativado têm a mesma resposta; quem insiste é barrado', async () => {
  const certo = await criarRelogio('b')
  const desativado = await criarRelogio('b2', { ativo: false })
  const tentar = pairDevice(await anonima())
  // An unknown ID, an ID with path characters, an empty code and a deactivated clock with the
  // right credentials. Code and message are joined, so a set of one element proves the four
  // answers identical.
  const respostas = await Promise.all(
    [{ ...certo, deviceId: 'NAOEXISTE' }, { ...certo, deviceId: '../x' }, { ...certo, codigo: '' }, desativado].map(
      pedido => tentar(pedido).catch(({ code, message }) => `${code} ${message}`),
    ),
  )
  expect([...new Set(respostas)]).toEqual([expect.stringMatching(/^not-found/)])
  // With the four tries above, these nine make thirteen failures from the same session. By then
  // even the right credentials are refused, and with a different error code.
  for (let i = 0; i < 9; i++) await tentar({ ...certo, codigo: 'ERRADO' }).catch(() => {})
  await expect(tentar(certo)).rejects.toMatchObject({ code: 'resource-exhausted' })
})

test('a conta de uma pessoa não vira relógio', async () => {
  await expect(pairDevice(await pessoa('RH'))(await criarRelogio('c'))).rejects.toMatchObject(RECUSADA)
})

test('o segundo tablet tira o primeiro, que durante um mês ainda entrega o que bateu antes', async () => {
  const credenciais = await criarRelogio('d')
  const primeiro = await pareada(credenciais)
  const { uid } = primeiro.nuvem.autenticacao.usuario!
  const antes = new Date().toISOString()
  // Two hours of silence: a pairing that doesn't say substituir is then refused, with a message
  // telling since when the tablet has been quiet.
  const ultimoAcesso = new Date(Date.now() - 2 * 3_600_000).toISOString()
  await gravarDocumento(em(primeiro, 'aparelhos/velho'), { usuarioUid: uid, ultimoAcesso })
  const recusa = { message: expect.stringMatching(/desde \d\d\/\d\d às \d\d:\d\d e pode ter batidas por enviar/) }
  await expect(pareada(credenciais)).rejects.toMatchObject(recusa)
  // Reading the faces shows that the second tablet really has access, so the refusal below
  // concerns the first tablet alone.
  await lerRostos(await pareada({ ...credenciais, substituir: true }))

  await primeiro.recarregar()
  await expect(lerRostos(primeiro)).rejects.toMatchObject(RECUSADA)
  const batida = { funcionarioId: 'ana', tipo: 'Entrada', metodo: 'facial', nsr: 7, hash: 'A'.repeat(24) }
  const entregar = (id: string, data: string) =>
    gravarDocumento(em(primeiro, `pontos/${id}`), { ...batida, data, dispositivoId: 'd' })
  // Sent after the replacement but dated before it, since antes was taken while the first tablet
  // was still the paired one. The date of the punch decides: the same punch dated now is refused
  // below.
  await entregar('guardada', antes)
  // The tablet sent 'd', and the stored record carries its account as well, which keeps its late
  // punches apart from those of the tablet now in its place.
  expect(await servidor.banco.ler('orgs/alfa/pontos/guardada')).toMatchObject({ dispositivoId: `d-${uid}` })
  await expect(entregar('nova', new Date().toISOString())).rejects.toMatchObject(RECUSADA)

  const perfil = `orgs/alfa/usuarios/${uid}`
  // The first run must spare the profile, as the replacement has just happened. Moving
  // substituidoEmMs back 31 days puts it past the month, and the second run removes the profile
  // and ends the session's right to a token.
  await servidor.rotinas.rodar('tabletsSubstituidos', 'alfa')
  expect(await servidor.banco.ler(perfil)).not.toBeNull()
  await servidor.banco.atualizar(perfil, { substituidoEmMs: Date.now() - 31 * 86_400_000 })
  await servidor.rotinas.rodar('tabletsSubstituidos', 'alfa')
  expect(await servidor.banco.ler(perfil)).toBeNull()
  await expect(primeiro.nuvem.autenticacao.token(true)).rejects.toThrow()
})

test('o tablet da porta que outro substitui ainda entrega quem já tinha entrado por ele', async () => {
  const credenciais = await criarRelogio('porta', { tipo: 'eventos', eventoLocalId: 'casa' })
  const primeiro = await pareada(credenciais)
  // Goes through without substituir: unlike in the test above, the first tablet left no aparelhos
  // record with an old last access.
  await pareada(credenciais)
  await primeiro.recarregar()
  const haPouco = Date.now() - 20 * 60_000
  const escalados = ['ana', 'beto'].map(id => ({ prestadorId: id, nome: id, funcao: 'Segurança' }))
  // The day comes from the entry time, not from now. Run at 00:10, the entry falls at 23:50 of the
  // day before, and the event must be on that same day.
  const noite = { localId: 'casa', localNome: 'Arena', data: diaNoFuso(haPouco), vagas: [], escalados }
  await guardar('orgs/alfa/eventos/noite', noite)
  const entrar = (prestadorId: string, ms: number) =>
    gravarDocumento(em(primeiro, `eventos_presencas/noite__${prestadorId}`), {
      eventoId: 'noite',
      localId: 'casa',
      prestadorId,
      entradaEm: new Date(ms).toISOString(),
    })
  // Both entries are sent after the replacement. Ana's is dated twenty minutes back and passes;
  // Beto's is dated now and doesn't.
  await entrar('ana', haPouco)
  await expect(entrar('beto', Date.now())).rejects.toMatchObject(RECUSADA)
  const batida = { funcionarioId: 'ana', tipo: 'Entrada', metodo: 'facial', nsr: 7, hash: 'A'.repeat(24) }
  const data = new Date(haPouco).toISOString()
  // Dated as early as Ana's entry, so the date can't be what refuses it: a record of type eventos
  // gives no right to punches.
  const bater = gravarDocumento(em(primeiro, 'pontos/inventada'), { ...batida, data, dispositivoId: 'porta' })
  await expect(bater, 'nunca foi relógio de ponto').rejects.toMatchObject(RECUSADA)
})

test('reativar o relógio não devolve nada ao tablet que foi desligado: só um pareamento novo', async () => {
  const credenciais = await criarRelogio('e')
  const roubado = await pareada(credenciais)
  await lerRostos(roubado)
  // Each call waits for the triggers, so the switching off has taken full effect before the clock
  // is switched on again. Otherwise the test could pass or fail by timing.
  await guardar('orgs/alfa/dispositivos/e', { ativo: false })
  await guardar('orgs/alfa/dispositivos/e', { ativo: true })
  await roubado.recarregar()
  await expect(lerRostos(roubado)).rejects.toMatchObject(RECUSADA)
  await lerRostos(await pareada(credenciais))
})

test('outra empresa não toma o ID de um relógio, nem o solta ao apagar o seu', async () => {
  const credenciais = await criarRelogio('f')
  // Beta asks for an ID that alfa already holds. ehDeOutro finds alfa's record still carrying it,
  // so the newcomer is given another one and alfa keeps its own.
  await criarRelogio('intruso', { deviceId: credenciais.deviceId }, 'beta')
  const intruso = await servidor.banco.ler<DispositivoPareado>('orgs/beta/dispositivos/intruso')
  expect(intruso!.deviceId).not.toBe(credenciais.deviceId)
  await servidor.banco.apagar('orgs/beta/dispositivos/intruso')
  await servidor.gatilhos.esperar()
  // Pairing with the original credentials after beta's record is gone proves that the reservation
  // still leads to alfa's clock.
  expect(await pairDevice(await anonima())(credenciais)).toMatchObject({ orgId: 'alfa', dispositivoId: 'f' })
})

test('o código não entra na trilha', () => {
  const autor = { uid: 'u', nome: 'Marta', email: '', role: 'Admin' as const }
  const criacao = montarRegistroDeAuditoria(
    { acao: 'criacao', colecao: 'dispositivos', docId: 'a', antes: null, depois: { nome: 'Doca', codigo: 'SEGREDO9' } },
    autor,
  )
  // Searching the whole serialised entry catches the code at any depth, and finding the name shows
  // that the entry wasn't simply empty.
  expect(JSON.stringify(criacao)).toContain('Doca')
  expect(JSON.stringify(criacao)).not.toContain('SEGREDO9')
})

test('um tablet só fala de si: nem falhas de outro, nem o que é da central', async () => {
  const tablet = await pareada(await criarRelogio('g'))
  const usuarioUid = tablet.nuvem.autenticacao.usuario!.uid
  const horaIndice = indiceDaHora(Date.now())
  const falhas = { dispositivoId: 'g', horaIndice, contagem: { camera: 2 } }
  const gravar = (caminho: string, dados: object) => gravarDocumento(em(tablet, caminho), { ...dados }, { merge: true })
  // These writes must pass first: they set the valid state from which the refusals below depart,
  // mostly by one field.
  await gravar(`relogios_falhas/g_${horaIndice}`, falhas)
  await gravar('aparelhos/t', { usuarioUid, dispositivoPareadoId: 'g', bateria: 40 })
  await gravar('aparelhos_segredos/t', { segredo: 'a'.repeat(64) })
  await guardar('orgs/alfa/aparelhos/t', { atualizar: true, apelido: 'Doca' })
  // The server raised this flag on the line above, and the tablet may lower it. Raising it is
  // among the refusals.
  await gravar('aparelhos/t', { atualizar: false })

  // In the first two rows the document id and the body agree, so what is refused is another
  // clock's id and an hour index of 1 in place of the current one. The next two fail on size: a
  // count of a thousand million and a message of 5,000 characters.
  const recusas: [string, object][] = [
    [`relogios_falhas/a_${horaIndice}`, { ...falhas, dispositivoId: 'a' }],
    ['relogios_falhas/g_1', { ...falhas, horaIndice: 1 }],
    [`relogios_falhas/g_${horaIndice}`, { contagem: { camera: 1e9 } }],
    [`relogios_falhas/g_${horaIndice}`, { ultimaMensagem: 'x'.repeat(5_000) }],
    ['aparelhos/t', { apelido: 'Meu' }],
    ['aparelhos/t', { atualizar: true }],
    ['aparelhos/t', { dispositivoPareadoId: 'a' }],
    ['aparelhos/t', { alertaDeBateria: { pct: 1 } }],
    ['aparelhos_segredos/t', { segredo: 'às claras' }],
    ['aparelhos_segredos/outro', { segredo: 'a'.repeat(64) }],
    ['relogios_saude/g', { situacao: 'normal' }],
    ['config/relogio_aparencia', { padraoId: 'x' }],
  ]
  // One at a time, with the path as the message, so a failure tells which row was let through.
  for (const [caminho, dados] of recusas) await expect(gravar(caminho, dados), caminho).rejects.toMatchObject(RECUSADA)
})

test('a aparência é de quem cuida dos relógios; a escada da bateria, do Admin', async () => {
  const operacional = await pessoa('Operacional')
  const financeiro = await pessoa('Financeiro')
  await gravarDocumento(em(operacional, 'config/relogio_aparencia'), { padraoId: 'a' })
  await expect(gravarDocumento(em(financeiro, 'config/relogio_aparencia'), { padraoId: 'b' })).rejects.toMatchObject(
    RECUSADA,
  )
  // The same account has just saved the appearance, so the two config documents are guarded
  // separately.
  await expect(gravarDocumento(em(operacional, 'config/bateria'), { ativo: false })).rejects.toMatchObject(RECUSADA)
})
