/*
 * Checks what the server accepts and refuses when a supervisor's phone writes a run or its photos,
 * and how it merges what two phones send. Writes under test go through the signed-in page with
 * gravarEmLote, while `banco` prepares and inspects the stored data directly. The tests share one
 * server and one user, so run e1 and route r1 are put back before each of them, and a test that
 * changes the user has to restore it.
 */
import { setTimeout } from 'node:timers/promises'
import { colecaoPorCaminho, consulta, lerConsulta, onde } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { PassagemDaRota } from '../../tiposDaNoite'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
usarNuvem(pagina.nuvem)
const { banco, uids } = servidor
const RAIZ = 'orgs/alfa'
const uid = uids.Operacional!
const perfil = await banco.ler<{ nome: string }>(`${RAIZ}/usuarios/${uid}`)
/**
 * Same fallback as in the write rule, which compares this name on creation and again on each
 * photo.
 */
const supervisorNome = perfil?.nome || 'Supervisão'
const nova = {
  rotaId: 'r1',
  rotaNome: 'Lapa',
  supervisorUid: uid,
  supervisorNome,
  data: '2026-03-14',
  iniciadaEm: '2026-03-15T01:00:00.000Z',
  finalizadaEm: null,
  passagens: ['a', 'b', 'c'].map(
    (localId): PassagemDaRota => ({
      localId,
      chegadaEm: null,
      saidaEm: null,
      tarefas: [{ nome: 'Porta', feitaEm: null, fotoId: null }],
      achados: [],
    }),
  ),
  trilha: [],
}
/**
 * Creating and updating are judged differently: a new run must belong to a route of this person,
 * an existing one may only move forward. Hence the explicit flag.
 */
const gravar = (data: object, criar = false, id = 'e1') =>
  gravarEmLote([
    { name: 'eventos_rotas_execucoes', id, data, semLog: true, ...(criar ? { criar } : { atualizar: true }) },
  ])
/**
 * Changes the first house only and sends the others as they were at the start, since the passages
 * travel as a whole list. With an empty change it therefore asks to go back to the untouched run.
 */
const com = (mudanca: Partial<PassagemDaRota>) => ({
  passagens: nova.passagens.map((p, i) => (i ? p : { ...p, ...mudanca })),
})

beforeEach(async () => {
  // Refusals are expected here, and their errors would only fill the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await banco.gravar(`${RAIZ}/eventos_rotas/r1`, { nome: 'Lapa', supervisorUid: uid })
  // The run has to be deleted and created anew, because an update could not clear an arrival
  // already stored. The route is written before it, as the creation rule looks up who owns it.
  await banco.apagar(`${RAIZ}/eventos_rotas_execucoes/e1`)
  await gravar(nova, true)
})

test('o servidor só deixa a rota andar para a frente, pela mão de quem a faz', async () => {
  const chegadaEm = '2026-03-15T01:10:00.000Z'
  await gravar(com({ chegadaEm }))
  // An arrival that has a value keeps it: neither an earlier hour nor, in the next write, a return
  // to null gets in.
  await expect(gravar(com({ chegadaEm: '2026-03-15T00:10:00.000Z' }))).rejects.toThrow()
  await expect(gravar(com({}))).rejects.toThrow()
  await expect(gravar({ data: '2026-03-13' })).rejects.toThrow()
  const [primeira, ...outras] = com({ chegadaEm }).passagens
  // Without the first house the list goes from three passages to two, and the rule wants the same
  // houses in the same positions.
  await expect(gravar({ passagens: outras })).rejects.toThrow()
  const achado = { texto: 'Portão aberto', fotoId: null, em: chegadaEm }
  await gravar({ passagens: [{ ...primeira!, achados: [achado] }, ...outras] })
  // A note can be added but not taken away: the stored one is compared with whatever sits at its
  // index, which here is nothing.
  await expect(gravar({ passagens: [primeira!, ...outras] })).rejects.toThrow()
  // Nobody sent `locaisIds`; the server derives it from the passages on each write that brings
  // them.
  expect(await banco.ler(`${RAIZ}/eventos_rotas_execucoes/e1`)).toMatchObject({ locaisIds: ['a', 'b', 'c'] })

  await banco.atualizar(`${RAIZ}/eventos_rotas/r1`, { supervisorUid: 'outra' })
  await expect(gravar(nova, true, 'e2')).rejects.toThrow()
  // For a run that exists, what counts is its own supervisorUid. Once that is someone else's, even
  // an empty trail is refused.
  await banco.atualizar(`${RAIZ}/eventos_rotas_execucoes/e1`, { supervisorUid: 'outra' })
  await expect(gravar({ trilha: [] })).rejects.toThrow()
})

test('o que dois telefones da mesma pessoa fizeram sem se verem entra todo, também depois de a rota acabar', async () => {
  const as = (hora: string) => `2025-03-15T${hora}:00.000Z`
  const ponto = (hora: string) => ({ lat: -22.9, lng: -43.2, em: as(hora) })
  const [a, b, c] = nova.passagens as [PassagemDaRota, PassagemDaRota, PassagemDaRota]
  const passou = (passagem: PassagemDaRota, chegada: string, saida: string) => ({
    ...passagem,
    chegadaEm: as(chegada),
    saidaEm: as(saida),
  })
  // The two phones overlap in house a. The stored 01:10 and 01:20 win over the other's 01:11 and
  // 01:25, but the task, still undone in the stored copy, is taken from the second phone.
  const deUm = [passou(a, '01:10', '01:20'), passou(b, '01:30', '01:40'), c]
  const tarefas = [{ nome: 'Porta', feitaEm: as('01:12'), fotoId: 'f' }]
  const achados = [{ texto: 'Portão aberto', fotoId: null, em: as('01:15') }]
  const doOutro = [{ ...passou(a, '01:11', '01:25'), tarefas }, b, passou(c, '01:50', '02:00')]
  // The hour stamps both the trail point and the device, so a send with an earlier hour than the
  // one stored plays the phone whose writes arrive late.
  const enviar = (passagens: PassagemDaRota[], hora: string, aparelho = 'outro') =>
    gravar({
      ...{ passagens, trilha: [ponto(hora)], ultimaPosicao: ponto(hora), porJuntar: true },
      ...{ aparelho, aparelhoEm: as(hora) },
    })

  await enviar(deUm, '02:10', 'este')
  // House c gets its exit at 02:00 from this send. With all three exits known the merge closes the
  // run at that hour, before the note arrives.
  await enviar(doOutro, '01:50')
  // Já acabou, e ainda falta chegar uma anotação.
  await enviar([{ ...doOutro[0]!, achados }, b, c], '01:15')
  const guardada = await banco.ler(`${RAIZ}/eventos_rotas_execucoes/e1`)
  expect(guardada).toMatchObject({
    passagens: [{ ...deUm[0], tarefas, achados }, deUm[1], doOutro[2]],
    finalizadaEm: as('02:00'),
    trilha: [ponto('01:15'), ponto('01:50'), ponto('02:10')],
    ultimaPosicao: ponto('02:10'),
    // O que chega tarde não tira a rota ao telefone com que a pessoa anda agora.
    aparelho: 'este',
    locaisIds: ['a', 'b', 'c'],
  })
  // The flag only asks for the merge, which takes it out before anything is stored.
  expect(guardada).not.toHaveProperty('porJuntar')
})

test('a rota que passou a outro, ou se apagou, ainda entra de quem a fez antes, sem sinal', async () => {
  // Today's date matters: the former owner is recognised by comparing the day of the run with the
  // days on which the route changed hands.
  const sem = { ...nova, data: hoje() }
  await banco.atualizar(`${RAIZ}/eventos_rotas/r1`, { supervisorUid: 'outra' })
  await gravar(sem, true, crypto.randomUUID())
  await banco.gravar(`${RAIZ}/eventos_rotas/r2`, { nome: 'Centro', supervisorUid: uid })
  // Deleting the route also leaves a record of whose it was, and that record is what admits the
  // run below.
  await banco.apagar(`${RAIZ}/eventos_rotas/r2`)
  await gravar({ ...sem, rotaId: 'r2' }, true, crypto.randomUUID())
  // Mudou na véspera, à noite, e o telefone já estava sem sinal.
  const naVespera = { rotaId: 'r4', supervisorUid: uid, ate: somarDias(hoje(), -1) }
  // Ownership ended yesterday and the run is dated today, yet it is still accepted.
  await banco.gravar(`${RAIZ}/eventos_rotas_anteriores/v`, naVespera)
  await gravar({ ...sem, rotaId: 'r4' }, true, crypto.randomUUID())
  // Foi sua só entre estes dias: o que nela se fez antes, fê-lo outro.
  await banco.gravar(`${RAIZ}/eventos_rotas_anteriores/a`, {
    ...naVespera,
    supervisorUid: 'outra',
    rotaId: 'r5',
    ate: somarDias(hoje(), -20),
  })
  // With the other person's period ending twenty days ago and this one ten days ago, a run from
  // fifteen days ago falls in the second period.
  await banco.gravar(`${RAIZ}/eventos_rotas_anteriores/b`, { ...naVespera, rotaId: 'r5', ate: somarDias(hoje(), -10) })
  await gravar({ ...sem, rotaId: 'r5', data: somarDias(hoje(), -15) }, true, crypto.randomUUID())
  // Nem se foi sua só um instante, no mesmo dia em que outro a deixou.
  for (const supervisorUid of ['outra', uid, 'terceira']) {
    await banco.mesclar(`${RAIZ}/eventos_rotas/r6`, { nome: 'Norte', supervisorUid })
    // The pause keeps the handovers at distinct instants, so their order on the same day can be
    // told.
    await setTimeout(2)
  }
  await gravar({ ...sem, rotaId: 'r6' }, true, crypto.randomUUID())
  // In turn: a day before the chain of r6 began, when it was still the first owner's; a route that
  // never was this person's; tomorrow; and for r5 five days before the period and two days after
  // it.
  for (const outra of [
    { rotaId: 'r6', data: somarDias(hoje(), -5) },
    { rotaId: 'r3' },
    { data: somarDias(hoje(), 1) },
    { rotaId: 'r5', data: somarDias(hoje(), -25) },
    { rotaId: 'r5', data: somarDias(hoje(), -8) },
  ])
    await expect(gravar({ ...sem, ...outra }, true, crypto.randomUUID())).rejects.toThrow()
})

test('quem passa a cuidar de outras casas com a rota a meio acaba a que é sua, e não lê a dos outros', async () => {
  const cuidar = async (casasPermitidas: string[]) => {
    await banco.mesclar(`${RAIZ}/usuarios/${uid}`, { permissoes: { casasPermitidas } })
  }
  // Registered before the change, so the user gets the empty list back even if an expectation
  // fails; the other tests use the same user.
  onTestFinished(() => cuidar([]))
  // House z is none of the three in the run, so the user now has no permission for any of them.
  await cuidar(['z'])
  const rotasDe = async (supervisorUid: string) => {
    const todas = colecaoPorCaminho(pagina.banco, `${RAIZ}/eventos_rotas_execucoes`)
    return (await lerConsulta(consulta(todas, onde('supervisorUid', '==', supervisorUid)))).docs.map(({ id }) => id)
  }
  expect(await rotasDe(uid)).toContain('e1')
  // The query itself is denied, instead of coming back empty, while the one for the person's own
  // runs goes through.
  await expect(rotasDe('outra')).rejects.toMatchObject({ code: 'permission-denied' })
  const em = agoraEmISO()
  await gravar(com({ chegadaEm: em }))
  const foto = { execucaoId: 'e1', localId: 'a', dataUrl: 'data:image/jpeg;base64,AAAA', em, porNome: supervisorNome }
  await gravarEmLote([{ name: 'eventos_rota_fotos', id: 'de-fora', data: foto, semLog: true }])
})

test('o servidor guarda as fotos de quem está na rota, e nenhuma muda', async () => {
  const foto = { execucaoId: 'e1', localId: 'a', dataUrl: 'data:image/jpeg;base64,AAAA', em: nova.iniciadaEm }
  const mandar = (data: object, id: string = crypto.randomUUID()) =>
    gravarEmLote([{ name: 'eventos_rota_fotos', id, data: { porNome: supervisorNome, ...data }, semLog: true }])
  await mandar(foto, 'f1')
  // Same id and same content are still refused: a photo can be created once and a second write
  // counts as a change.
  await expect(mandar(foto, 'f1')).rejects.toThrow()
  // Each of these breaks one condition: a house outside the run, a run that does not exist, and
  // content that is not a base64 JPEG.
  await expect(mandar({ ...foto, localId: 'z' })).rejects.toThrow()
  await expect(mandar({ ...foto, execucaoId: 'e9' })).rejects.toThrow()
  await expect(mandar({ ...foto, dataUrl: 'data:text/html,oi' })).rejects.toThrow()
})
